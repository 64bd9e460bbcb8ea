/*
 * Checks the finished English sentences for brilliant, great and missed moves. A short game is
 * played from a given position, win percentages are set along the way, and the verdict is put on
 * the node by hand, so no engine has to run. The figures lie on both sides of the limits that part
 * one sentence from another.
 */
import { beforeEach, expect, it } from 'vitest'
import { START_FEN } from '@/core/board/position'
import type { SpecialReview } from '@/core/evaluation/nodeAnalysis'
import { Xiangqi } from '@/core/game/xiangqi'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { applyLocale } from '@/locales'
import { coachTextFor } from './coachText'

/** Red's horse steps aside, and a black rook could take the rook behind it. */
const UNCOVERED_ROOK = {
  fen: '4kab2/4a4/4b4/p4r2p/2r2N1R1/P8/1R6P/4BA3/9/2B1KA3 w',
  move: 'f5d6',
  reply: 'c5h5',
  piece: 'r',
} as const
/** Black's horse takes a pawn and leaves a cannon without protection. */
const LEFT_CANNON = {
  fen: '2bakab2/9/2n1c1c2/p1p1p1R2/3r1n2C/7r1/P3P1P1P/2N1C4/4N4/1RBAKAB2 b',
  move: 'f5e3',
  reply: 'g6g7',
  piece: 'c',
} as const

type Brilliant = Extract<SpecialReview, { kind: 'brilliant' }>

/**
 * What a case gives here replaces the defaults in sacrifice, so it names only what matters to its
 * sentence.
 */
interface Sacrifice extends Partial<Omit<Brilliant, 'kind'>> {
  fen: string
  move: string
  /** How the game went on, and the win percentage that it left to the player who offered the piece. */
  answer?: string
  winAfterAnswer?: number
}

beforeEach(() => applyLocale('en-US'))

function play(fen: string, moves: Record<string, number>, winPercent = 60): Xiangqi {
  const game = new Xiangqi(fen)
  const scoreOf = (percent: number) => ({ depth: 15, score: { cp: 0 }, winPercent: percent })
  game.moveTree.scoreInfo = scoreOf(winPercent)
  // The number belongs to the opponent, who is to move next: 40 leaves 60 to the mover.
  for (const [move, opponent] of Object.entries(moves)) {
    game.makeMoveByString(move)
    game.moveTree.scoreInfo = scoreOf(opponent)
  }
  return game
}

function sacrifice({ fen, move, answer, winAfterAnswer = 60, ...found }: Sacrifice): MoveTreeNode {
  const game = play(fen, { [move]: 40, ...(answer && { [answer]: winAfterAnswer }) })
  // The answer stays in the tree as a child while the sacrifice becomes current again. From that
  // child the message learns whether the piece was taken.
  if (answer) game.undoMove()
  const { moveTree } = game
  moveTree.specialReview = {
    kind: 'brilliant',
    reason: 'sacrificeCompensation',
    forcedMate: false,
    reply: '',
    piece: 'r',
    loss: 9,
    acceptedWin: 60,
    acceptedMate: null,
    line: [],
    regains: false,
    ...found,
  }
  return moveTree
}

// f5d6 goes to an empty square, so there is no trade to tell of, while f5e3 takes a pawn. In the
// third case the answer leaves 95, more than the 80 after taking, so the text explains the offer
// and doesn't praise the refusal.
it.each<[string, Sacrifice, text: string, trade: string]>([
  [
    'a piece that was wisely left alone',
    { ...UNCOVERED_ROOK, acceptedMate: 5, acceptedWin: 100, answer: 'c5c6', winAfterAnswer: 80 },
    "The opponent didn't bite: taking the rook would have turned the game.",
    '',
  ],
  [
    'the same piece taken',
    { ...UNCOVERED_ROOK, acceptedMate: 5, acceptedWin: 100, answer: 'c5h5', winAfterAnswer: 100 },
    'It looks like a free rook, but taking it walks into mate.',
    '',
  ],
  [
    'an answer that was worse than taking it',
    { ...UNCOVERED_ROOK, acceptedWin: 80, answer: 'c5c6', winAfterAnswer: 95 },
    'The rook buys a strong attack. Accepting it still leaves a clear advantage.',
    '',
  ],
  [
    'a piece given for another one',
    { ...LEFT_CANNON, acceptedWin: 76, regains: true, answer: 'g6g7' },
    'The cannon looks like a gift, but the line at least restores the material balance.',
    'This move gives up the cannon for the pawn, losing material on paper.',
  ],
  [
    'the last move of a game',
    LEFT_CANNON,
    'Material is not everything. Even if the cannon is taken, there is enough play to hold.',
    'This move gives up the cannon for the pawn, losing material on paper.',
  ],
])('tells of %s', (_, given, text, trade) => {
  expect(coachTextFor(sacrifice(given))).toMatchObject({ text, trade })
})

it.each([
  [35, 'The only move. Anything else would have been a blunder.'],
  [45, 'Of 44 legal moves, this was the only one that did not go wrong.'],
])('beside another move of %i %, says of the only good one: %s', (second, text) => {
  const { moveTree } = play(START_FEN, { b0c2: 40 })
  moveTree.specialReview = { kind: 'great', reason: 'onlyMoveGreat', legalMoveCount: 44 }
  const rowOf = (move: string, winPercent: number) => ({ move, winPercent, score: { cp: 0 } })
  // The leads are 60 - 35 = 25 and 60 - 45 = 15, and only the first is large enough to call the
  // other moves blunders. Position and move are the same in both cases, so the hash is too.
  if (moveTree.parent) moveTree.parent.engineMoves = [rowOf('b0c2', 60), rowOf('h2e2', second)]
  expect(coachTextFor(moveTree)?.text).toBe(text)
})

it.each([
  [60, 'A fleeting chance: the opponent had just slipped, and there was more to gain here.'],
  [20, 'The opponent had just erred. There was a better move here, worth finding.'],
])('with a chance of %i % missed, says: %s', (winPercent, text) => {
  // The last argument scores the start position, where the chance was: 60 is above the even 50 and
  // allows a bold wording, 20 is not. The 90 after the move has no part in the choice.
  const { moveTree } = play(START_FEN, { b2e2: 90 }, winPercent)
  moveTree.specialReview = { kind: 'miss', reason: 'missedOpportunity', severity: 'mistake' }
  expect(coachTextFor(moveTree)?.text).toBe(text)
})
