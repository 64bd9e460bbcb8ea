/*
 * Checks the forced-win search, the position keys and the naming of openings against small tables
 * of positions and move lists.
 */
import { describe, expect, it, test } from 'vitest'
import { WXF2ECCO } from '../notation/ecco'
import { defaultFen, fenChangePlayer } from '../position/position'
import { ZobristKey, ZobristTable } from '../position/zobrist'
import { findKill } from './findKill'

describe('the search for a forced win', () => {
  const twoRooks = '4k4/9/9/9/9/9/9/R8/1R7/3K5 w - - 0 1'

  it.each([
    [
      'a move that leaves no reply',
      '3k5/9/4P4/9/9/9/9/9/9/4K4 w - - 0 1',
      2,
      { move: 'e7e8', score: 31_999 },
    ],
    ['a check and what ends it', twoRooks, 4, { move: 'a2e2', score: 31_997 }],
    ['nothing where it may not look', twoRooks, 2, null],
    ['nothing without a threat', defaultFen, undefined, null],
  ])('finds %s', (_, fen, depth, found) => {
    expect(findKill(fen, depth)).toEqual(found)
  })
})

test('position keys differ by piece, square and side, and nothing else', () => {
  // Fourteen pieces on 90 squares make 1260 places, but a key exists only where the piece may
  // stand: 540 for rooks, knights and cannons, 110 for pawns, 18 for kings, 14 for bishops, 10 for
  // advisors.
  const keys = ZobristTable.flatMap((key) => (key ? [key.join()] : []))
  expect([keys.length, new Set(keys).size, ZobristTable.length]).toEqual([692, 692, 1260])
  expect(ZobristKey(defaultFen)).not.toBe(ZobristKey(fenChangePlayer(defaultFen)))
  // The letters h and H mean the same knight as n and N, and the move number stays out of the key.
  expect(ZobristKey(defaultFen)).toBe(
    ZobristKey(defaultFen.replace(/n/g, 'h').replace(/N/g, 'H').replace(/1$/, '9')),
  )
  // A red pawn can't get to a1, so there is no key for it and the call throws.
  expect(() => ZobristKey('4k4/9/9/9/9/9/9/9/P8/4K4 w')).toThrow('P')
})

// C8.5 and C2.5 bring a cannon to the centre from opposite wings; a leading position is accepted
// too.
test.each([
  ['A00', '残局', ['4k4/9/9/9/9/9/9/9/9/4K4 w', 'K5+1']],
  ['A00', '其他开局', []],
  ['A10', '飞相局', ['B7+5']],
  ['C00', '中炮对屏风马', ['C8.5', 'N2+3', 'N8+7', 'N8+7']],
  ['B30', '中炮对反宫马', ['C2.5', 'N2+3', 'N2+3', 'C8.6', 'R1.2', 'N8+7']],
  ['B20', '中炮对左三步虎', ['C8.5', 'N2+3', 'N8+7', 'R1.2', 'R9.8', 'C2.1']],
  ['D50', '中炮对列炮', ['C2.5', 'C2.5']],
  ['B00', '中炮局', ['C2.5', 'P7+1']],
  ['E10', '仙人指路对卒底炮', [defaultFen, 'P7+1', 'C2.3']],
])('%s, %s, is recognised from either side of the board', (ecco, opening, moves) => {
  expect(WXF2ECCO(moves)).toEqual({ ecco, opening, variation: '' })
})
