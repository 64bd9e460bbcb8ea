/*
 * Checks that the table's keys are distinct and that a position's key depends on its pieces and
 * side to move alone.
 */
import { expect, test } from 'vitest'
import { defaultFen, fenChangePlayer } from './position'
import { ZobristKey, ZobristTable } from './zobrist'

test('position keys differ by piece, square and side, and nothing else', () => {
  const keys = ZobristTable.flatMap((key) => (key ? [key.join()] : []))
  // Fourteen pieces times 90 squares make 1260 places, of which 692 hold a key.
  expect([keys.length, new Set(keys).size, ZobristTable.length]).toEqual([692, 692, 1260])
  expect(ZobristKey(defaultFen)).not.toBe(ZobristKey(fenChangePlayer(defaultFen)))
  expect(ZobristKey(defaultFen)).toBe(
    ZobristKey(defaultFen.replace(/n/g, 'h').replace(/N/g, 'H').replace(/1$/, '9')),
  )
  expect(() => ZobristKey('4k4/9/9/9/9/9/9/9/P8/4K4 w')).toThrow('P')
})
