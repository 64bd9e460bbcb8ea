/*
 * Checks how settlePosition turns chances per square into one position that the game allows.
 * Boards are drawn as rows of letters, chancesOf turns them into what the networks would answer,
 * and the reading is compared. The cases cover both viewing sides, likeliest pieces that break a
 * rule, and a position that can't be.
 */
import { expect, it } from 'vitest'
import { KINDS } from './pieceNetwork'
import { settlePosition } from './settlePosition'

/**
 * Squares count from the top left, nine to a row, so K stands on 9 * 9 + 4 = 85.
 */
const ENDGAME = [
  '...k.....',
  '....a....',
  '.........',
  '..p......',
  '.........',
  '.........',
  '......P..',
  '.........',
  '....A....',
  '....KR...',
]

/** Squares on which the networks are sure, but for those that are named with other chances. */
function chancesOf(rows: string[], doubts: Record<number, Record<string, number>> = {}) {
  return [...rows.join('')].map((piece, square) => {
    const chances = doubts[square] ?? { [piece]: 1 }
    return Float32Array.from(KINDS, (kind) => chances[kind] ?? 0)
  })
}

it('reads a board from both sides, with Red below', () => {
  const fen = '3k5/4a4/9/2p6/9/9/6P2/9/4A4/4KR3 w'
  const fromBlack = ENDGAME.toReversed().map((row) => [...row].toReversed().join(''))
  const certainty = expect.closeTo(1)
  expect(settlePosition(chancesOf(ENDGAME))).toMatchObject({ fen, perspective: 'w', certainty })
  expect(settlePosition(chancesOf(fromBlack))).toMatchObject({ fen, perspective: 'b', certainty })
})

// Doubts are keyed by square. In the last case one R is left for 81 and 82: N on 81 gives 0.2 *
// 0.5 = 0.1, N on 82 only 0.5 * 0.01 = 0.005.
it.each([
  ['a second red king', { 84: { K: 0.6, A: 0.4 } }, '3k5/4a4/9/2p6/9/9/6P2/9/4A4/3AKR3 w'],
  [
    'an advisor outside its palace',
    { 71: { A: 0.9, B: 0.1 } },
    '3k5/4a4/9/2p6/9/9/6P2/8B/4A4/4KR3 w',
  ],
  [
    'a pawn on its own first row',
    { 81: { P: 0.7, N: 0.3 } },
    '3k5/4a4/9/2p6/9/9/6P2/9/4A4/N3KR3 w',
  ],
  [
    'a third rook',
    { 81: { R: 0.9, N: 0.1 }, 89: { R: 0.8, N: 0.2 } },
    '3k5/4a4/9/2p6/9/9/6P2/9/4A4/R3KR2N w',
  ],
  [
    'a third rook or cannon, whichever square can best do without',
    {
      63: { C: 1 },
      65: { C: 1 },
      81: { R: 0.5, C: 0.3, N: 0.2 },
      82: { R: 0.5, C: 0.49, N: 0.01 },
    },
    '3k5/4a4/9/2p6/9/9/6P2/C1C6/4A4/NR2KR3 w',
  ],
])('takes the next likely reading instead of %s', (_, doubts, fen) => {
  const reading = settlePosition(chancesOf(ENDGAME, doubts))
  expect(reading.fen).toBe(fen)
  expect(reading.certainty).toBeLessThan(0.5)
})

// Each square alone has chance 1, but the position as a whole fails checkFen, which sets the
// certainty to 0.
it('is never sure of a position in which the kings face each other', () => {
  const open = ENDGAME.with(1, '.........').with(0, '....k....').with(8, '.........')
  expect(settlePosition(chancesOf(open)).certainty).toBe(0)
})
