/*
 * Pins down what findKill answers, score included, for wins within the depth limit, beyond it and
 * absent.
 */
import { describe, expect, it } from 'vitest'
import { defaultFen } from '../position/position'
import { findKill } from './findKill'

describe('the search for a forced win', () => {
  const twoRooks = '4k4/9/9/9/9/9/9/R8/1R7/3K5 w - - 0 1'

  // The depth counts positions from 1 at the start, so the mate after a2e2 stands at 4; two plies
  // back, 31_999 has become 31_997.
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
