/*
 * Holds the accuracy formulas to fixed numbers, first for one move and then for whole games, where
 * all scores are red's and black gains when they fall.
 */
import { expect, it } from 'vitest'
import { moveAccuracy, sideAccuracy } from './accuracy'

it.each([
  [60, 60, 100],
  [50, 70, 100],
  [60, 50, 64.57982845372067],
  [90, 40, 9.527819],
  [97, 3, 0],
])('a move from %d to %d is %d accurate', (before, after, expected) => {
  expect(moveAccuracy(before, after)).toBeCloseTo(expected, 5)
})

/**
 * 45 scores between 39 and 61 give windows of floor(44 / 10) = 4.
 */
const long = Array.from({ length: 45 }, (_, index) => 39 + ((index * 37) % 23))
/**
 * The null costs two moves, the one into it and the one out of it.
 */
const gap = [50, 45, 55, 40, 60, null, 30]

it.each([
  ['no move', [50], 'w', null, null],
  ['one move', [50, 60], 'w', 100, null],
  ['a missing score', gap, 'w', 60.88506776362998, 49.52026725938171],
  ['black starting', gap, 'b', 100, 100],
  ['a long game', long, 'w', 80.20526666025893, 76.53079311865883],
] as const)('both sides are measured over %s', (_, series, first, w, b) => {
  const accuracy = sideAccuracy(series, first)
  // Null passes through; rounding hides differences in the last digits.
  const rounded = (value: number | null) => value && Number(value.toFixed(9))
  expect([accuracy.w, accuracy.b].map(rounded)).toEqual([w, b].map(rounded))
})
