/*
 * Checks that a position from a game survives the way into a card and back: buildPositionCard
 * makes the fields, and cardFromRecord reads them again. A position without any search gives no
 * card.
 */
import { expect, it } from 'vitest'
import { ScoreType } from '@/core/evaluation/score'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { sampleRecord } from '../../../tests/support/sampleRecord'
import { buildPositionCard } from './positionCard'
import { cardFromRecord } from './studyCard'

const FEN = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w'
const origin = {
  recordId: 'game',
  recordTitle: 'Cup',
  redPlayer: 'Lin',
  blackPlayer: '',
  path: ['h2e2', 'h9g7'],
  titleOf: (side: string, round: number) => `${side}${round}`,
}
const score = (cp: number) => ({ depth: 20, score: { cp }, scoreType: ScoreType.ELO })

it('keeps a position so that practice can judge the answers to it', () => {
  const position = new MoveTreeNode({ fen: `${FEN} - - 0 12` })
  // The move played is not among the candidates below, so its percentage can come only from this
  // child.
  const played = position.addChild(new MoveTreeNode({ move: 'b2b9' }, position))
  position.scoreInfo = score(40)
  // Seen by the opponent, who moves next: 300 for them leaves the player 15.1.
  played.scoreInfo = score(300)
  played.classification = 'blunder'
  // The second candidate loses little enough to be accepted too, the third doesn't.
  position.engineMoves = [
    { move: 'h2e2', score: { cp: 40 } },
    { move: 'b2e2', score: { cp: 20 } },
    { move: 'a3a4', score: { cp: -40 } },
  ]
  const card = buildPositionCard(position, played, origin)
  expect(card).toMatchObject({ title: 'w2', fen: FEN, origin_ply: 2, origin_path: 'h2e2 h9g7' })

  // Passing through JSON leaves only what a stored record could hold.
  const read = cardFromRecord(sampleRecord(JSON.parse(JSON.stringify(card))))
  expect(read).toMatchObject({
    broken: false,
    bestMove: 'h2e2',
    acceptMoves: ['h2e2', 'b2e2'],
    playedMove: 'b2b9',
    classification: 'blunder',
    originTitle: 'Cup',
    winBefore: 55.7,
    wins: { h2e2: 55.7, b2b9: 15.1 },
  })
})

it('makes no card of a position that nobody has judged', () => {
  expect(buildPositionCard(new MoveTreeNode({ fen: FEN }), null, origin)).toBeNull()
})
