/*
 * Checks the arithmetic of dragging a row on plain boxes without a DOM: where it lands, how the
 * rows shift and how fast the list scrolls near its edges.
 */
import { expect, it } from 'vitest'
import { dropTarget, rowShifts, scrollStep } from './rowPlacement'

const HEIGHTS = [40, 40, 60, 40, 40]
const BOXES = HEIGHTS.map((height, index) => {
  const top = HEIGHTS.slice(0, index).reduce((sum, each) => sum + each, 100)
  return { top, bottom: top + height }
})

// In the last case the dragged centre is 120 + 15 = 135. Scrolled by 80, the other centres are 80,
// 130, 180 and 220; two lie above, so it lands at 2.
it.each([
  { from: 2, distance: 10, scrolled: 0, to: 2, shifts: [0, 0, 0, 0, 0] },
  { from: 2, distance: 95, scrolled: 0, to: 4, shifts: [0, 0, 80, -60, -60] },
  { from: 2, distance: -95, scrolled: 0, to: 0, shifts: [60, 60, -80, 0, 0] },
  { from: 0, distance: 15, scrolled: 80, to: 2, shifts: [100, -40, -40, 0, 0] },
])(
  'row $from, moved by $distance over a list scrolled by $scrolled, lands at $to',
  ({ from, distance, scrolled, to, shifts }) => {
    expect(dropTarget(BOXES, from, distance, scrolled)).toBe(to)
    expect(rowShifts(BOXES, from, to).map((shift) => shift + 0)).toEqual(shifts)
  },
)

// At 120 the pointer is 20 deep in the edge of 40, which gives half of the 12 pixels; at 50,
// outside the list, the depth is capped.
it.each([
  [200, 0],
  [140, 0],
  [120, -6],
  [50, -12],
  [299, 12],
])('a pointer at %i scrolls a list between 100 and 300 by %i', (y, step) => {
  expect(scrollStep({ top: 100, bottom: 300 }, y)).toBe(step)
})
