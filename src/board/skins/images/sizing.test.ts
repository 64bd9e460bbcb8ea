/*
 * Checks the steps in which pictures are scaled down, and the width of pieces.
 */
import { expect, test } from 'vitest'
import { median } from '@/core/numbers'
import { halvingSteps, pieceWidthFromRatio } from './sizing'

test('scales down in halves, and the last step to the size itself', () => {
  expect(halvingSteps(1000, 900, 100, 90)).toEqual([
    { width: 500, height: 450 },
    { width: 250, height: 225 },
    { width: 125, height: 113 },
    { width: 100, height: 90 },
  ])
  expect(halvingSteps(50, 50, 100, 100)).toEqual([{ width: 100, height: 100 }])
})

test('sizes pieces by how much of their pictures they fill', () => {
  // NaN is left out, so the median of the other four is 0.825, and 54 * 0.825 = 44.55.
  expect(pieceWidthFromRatio(54, median([0.9, 0.8, Number.NaN, 0.7, 0.85]), 1)).toBe(44.55)
  expect(pieceWidthFromRatio(54, 1.2, 1)).toBe(54)
})
