/*
 * Checks label places on a small canvas through distances between centres, mostly as bounds,
 * because spots are tried in steps of 4 from the middle of the arrow.
 */
import { describe, expect, it } from 'vitest'
import { type ArrowEnd, placeArrowLabels } from './arrowLabelPlacement'

const canvas = { width: 500, height: 550 }
const digit = { halfWidth: 8, radius: 8 }
const piece = { halfWidth: 24, radius: 24 }

function label(from: ArrowEnd, to: ArrowEnd) {
  return { from, to, ...digit }
}

describe('placing the labels of arrows', () => {
  it('takes the middle of an arrow', () => {
    const [placed] = placeArrowLabels([label([33, 100], [194, 100])], canvas)
    expect(placed).toMatchObject({ x: 113.5, y: 100 })
  })

  it('slides along the arrow when labels would meet, and leaves the first where it was', () => {
    const arrows = [label([100, 100], [100, 300]), label([0, 200], [200, 200])]
    const [first, second] = placeArrowLabels(arrows, canvas)
    expect(first).toMatchObject({ x: 100, y: 200 })
    expect(second.y).toBe(200)
    // Two radii of 8 make 16, where the discs just touch; the cost itself vanishes only at 17.5,
    // with the gap.
    expect(Math.abs(second.x - first.x)).toBeGreaterThanOrEqual(16)
  })

  it('keeps labels of equal arrows apart', () => {
    // One object given three times isn't its own fellow, so no shared stretch is counted; the cost
    // of labels already placed separates them.
    const same = label([100, 100], [154, 100])
    const [first, second, third] = placeArrowLabels([same, same, same], canvas)
    expect(new Set([first.x, second.x, third.x]).size).toBe(3)
  })

  it('leaves the piece in the middle of a cannon shot readable', () => {
    const pieces = [100, 154, 208].map((x) => ({ x, y: 100, ...piece }))
    const [placed] = placeArrowLabels([label([100, 100], [208, 100])], canvas, pieces)
    // Between pieces at 100 and 154 only 6 units are free, too few for a label 16 wide. Squared
    // overlaps are least half way, at 127, and the tolerance is one step.
    expect(Math.abs(placed.x - 127)).toBeLessThan(4)
  })

  it('leaves the heads of two arrows on one file free', () => {
    const pieces = [{ x: 100, y: 400, ...piece }]
    const arrows = [label([100, 400], [100, 292]), label([100, 400], [100, 346])]
    for (const { y } of placeArrowLabels(arrows, canvas, pieces)) {
      // Both arrows point to smaller y, so their heads lie on the greater side of the tip and need
      // more room there.
      for (const tip of [292, 346]) expect(y < tip - 8 || y > tip + 20, `${y}`).toBe(true)
    }
  })

  it('keeps a wide label wholly on the canvas', () => {
    const wide = { ...label([6, 100], [6, 546]), halfWidth: 30 }
    const [placed] = placeArrowLabels([wide], canvas)
    expect(placed.x - 30).toBeGreaterThan(0)
  })

  it('keeps a number off the stretch that two arrows share', () => {
    const pieces = [{ x: 100, y: 100, ...piece }]
    const arrows = [label([100, 100], [370, 100]), label([100, 100], [208, 100])]
    // The short arrow lies wholly on the long one, so sharing costs it the same everywhere and the
    // other costs decide.
    const [long, short] = placeArrowLabels(arrows, canvas, pieces)
    expect(long.x).toBeGreaterThan(208 + 8)
    expect(short.x).toBeLessThan(208 - 20)
  })

  it('leaves arrows without a label when a damaged game has thousands', () => {
    const crowd = Array.from({ length: 4000 }, () => label([100, 100], [100, 300]))
    expect(placeArrowLabels(crowd, canvas)).toHaveLength(100)
  })
})
