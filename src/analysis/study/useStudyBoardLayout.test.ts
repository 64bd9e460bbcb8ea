/*
 * Checks where the words go and how high the board may be for typical window sizes.
 */
import { expect, test } from 'vitest'
import { BOARD_ASPECT } from '@/board/boardSize'
import { placeStudyBoard } from './useStudyBoardLayout'

// In the square window the board above the words gets 590 - 232 = 358, more than the least of 220,
// so the words stay below.
test.each([
  ['a desktop', 1440, 856, true, 840],
  ['an upright tablet', 688, 980, false, 739],
  ['an upright phone', 390, 800, false, 411],
  ['a phone held sideways', 667, 331, true, 315],
  ['a small one held sideways', 568, 276, true, 260],
  ['a small window at twice its size', 512, 340, true, 220],
  ['a small square window', 600, 590, false, 358],
])('on %s the board is as large as it can be', (_name, width, height, isBeside, largest) => {
  const place = placeStudyBoard(width, height, BOARD_ASPECT)
  expect(place.isBeside).toBe(isBeside)
  expect(Math.round(place.largest)).toBe(largest)
})
