/*
 * Plays a move on a `Xiangqi` board, puts a verdict or search results on the tree by hand, and
 * checks what `buildMoveReview` says of the piece that moved. No engine runs here.
 */
import { expect, it } from 'vitest'
import { Xiangqi } from '@/core/game/xiangqi'
import { buildMoveReview } from './moveReview'

// In the second row the rook on e9 checks the king on e0, and e2 is the one square where the
// cannon can block.
it.each([
  ['a pawn that is named by its file', '4k4/9/9/P1P6/P1P6/9/9/9/9/3K5 w', 'c6c7', '兵', false],
  ['a cannon that only can stop a check', '3kr4/9/9/9/9/9/9/1C7/9/4K4 w', 'b2e2', '炮', true],
  ['a horse of two on a file', '4k4/9/2n6/9/2n6/9/9/9/9/3K5 b', 'c7e6', '马', false],
])('offers other moves of %s', (_, fen, move, pieceLabel, pieceOnlyMove) => {
  const game = new Xiangqi(fen)
  game.makeMoveByString(move)
  game.moveTree.classification = 'blunder'
  const context = { language: 'zh-CN', pieceLoading: false, engineReady: true }
  const review = buildMoveReview(game.moveTree, { ...context, segment: 'piece' })
  expect(review).toMatchObject({ pieceLabel, pieceOnlyMove })
})

it('names the best move of all for its piece, whatever an older search of that piece found', () => {
  const game = new Xiangqi()
  game.makeMoveByString('h2h4')
  const { moveTree } = game
  Object.assign(moveTree, { classification: 'mistake', pieceBest: { move: 'h2f2', score: null } })
  const context = { language: 'zh-CN', pieceLoading: false, engineReady: true }
  const nameBest = () =>
    buildMoveReview(moveTree, { ...context, segment: 'piece' })?.recommended?.move
  expect(nameBest()).toBe('h2f2')
  // Both moves start on h2, so the root's first engine move now goes before the stored
  // `pieceBest`.
  Object.assign(moveTree.getRoot(), { engineMoves: [{ move: 'h2e2', score: { cp: 40 } }] })
  expect(nameBest()).toBe('h2e2')
})
