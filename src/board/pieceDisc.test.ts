/*
 * Paints alpha masks with known discs and checks that detection recovers their radius and shift,
 * or returns null.
 */
import { expect, test } from 'vitest'
import { detectPieceDisc } from './pieceDisc'

const SIDE = 96

/** A picture whose alpha is painted by a function of the pixel's centre, from -0.5 to 0.5. */
function picture(alphaAt: (x: number, y: number) => number): Uint8ClampedArray {
  const rgba = new Uint8ClampedArray(SIDE * SIDE * 4)
  for (let i = 0; i < SIDE * SIDE; i++) {
    const x = ((i % SIDE) + 0.5) / SIDE - 0.5
    const y = (Math.floor(i / SIDE) + 0.5) / SIDE - 0.5
    rgba[i * 4 + 3] = alphaAt(x, y)
  }
  return rgba
}

const disc = (x: number, y: number, r: number) => (px: number, py: number) =>
  Math.hypot(px - x, py - y) < r ? 255 : 0

// The shadow's alpha is 85, below the threshold of 0.6 · 255 = 153; the ribbon is fully opaque, so
// the circle fit has to drop it.
test.each([
  ['a plain disc', disc(0.03, -0.02, 0.4)],
  [
    'a disc with a shadow',
    (x: number, y: number) => disc(0.03, -0.02, 0.4)(x, y) || disc(0.07, 0.05, 0.4)(x, y) / 3,
  ],
  [
    'a disc with a ribbon on one side',
    (x: number, y: number) => disc(0.03, -0.02, 0.4)(x, y) || (x > 0.3 && y > -0.1 ? 255 : 0),
  ],
])('finds %s', (_, alphaAt) => {
  const found = detectPieceDisc(picture(alphaAt), SIDE, SIDE)
  // A precision of 1.7 allows an error of about 0.01, roughly one pixel of 96.
  expect(found?.r).toBeCloseTo(0.4, 1.7)
  expect(found?.dx).toBeCloseTo(0.03, 1.7)
  expect(found?.dy).toBeCloseTo(-0.02, 1.7)
})

// Radius 0.1 covers about 3% of the picture, under the required 5%; 0.25 covers enough but is
// below the least radius of 0.3.
test.each([
  ['an empty picture', () => 0],
  ['a few pixels', disc(0, 0, 0.1)],
  ['a disc that is too small', disc(0, 0, 0.25)],
  ['a disc that the picture cuts off', disc(0, 0, 0.7)],
])('finds none in %s', (_, alphaAt) => {
  expect(detectPieceDisc(picture(alphaAt), SIDE, SIDE)).toBeNull()
})
