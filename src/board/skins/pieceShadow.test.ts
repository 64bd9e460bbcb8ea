/*
 * Checks the arithmetic that places the pictures of pieces and paints their shadows. It works on
 * plain numbers and on a pixel array built by hand, so no picture has to be loaded.
 */
import { expect, test } from 'vitest'
import { applyPlacementPatch, centringOffset, nudgeOffset, offsetSteps } from './piecePlacement'
import {
  SHADOW_PRESETS,
  applyShadowToParams,
  bakedShadowCanvas,
  hasBakedShadow,
  normalizeShadow,
  shadowCssFilter,
  shadowFromPolar,
  shadowPresetOf,
  shadowScore,
  shadowToPolar,
} from './pieceShadow'

const { soft, strong } = SHADOW_PRESETS

test('a placement keeps only what differs from the default', () => {
  const params = { pieceWidth: 50, imageDx: 0.1, imageScale: 1.2 }
  // The string '2' isn't a number, so the scale falls back on its default and its key is removed,
  // as is the shift of 0. The other shift is rounded to three places.
  const patched = applyPlacementPatch(params, { imageDx: 0, imageDy: 0.12345, imageScale: '2' })
  expect(patched).toEqual({ pieceWidth: 50, imageDy: 0.123 })
})

test.each([
  [
    { dx: 0.004, dy: -0.006 },
    { imageDx: 0, imageDy: 0 },
  ],
  [
    { dx: -0.0312, dy: 0.2 },
    { imageDx: 0.03, imageDy: -0.15 },
  ],
  [{ dx: Number.NaN, dy: 0 }, null],
  [null, null],
])('centres a piece with its body at %o', (disc, offset) => {
  expect(centringOffset(disc)).toEqual(offset)
})

test('moves pieces in whole steps', () => {
  expect(nudgeOffset(0.145, 1)).toBe(0.15)
  expect(offsetSteps(-0.034, -0.001)).toEqual({ x: -3, y: 0 })
})

// Values out of range are clamped. An opacity of 0.004 rounds to 0 at two places, which leaves no
// visible shadow.
test.each([
  [
    { dx: 0.2, dy: 0, blur: 0.5, opacity: 1 },
    { dx: 0.1, dy: 0, blur: 0.1, opacity: 0.8 },
  ],
  [{ ...soft, opacity: 0.004 }, null],
  [{ ...soft, dx: '1' }, null],
  ['soft', null],
])('reads the shadow %o', (stored, shadow) => {
  expect(normalizeShadow(stored)).toEqual(shadow)
})

test('a shadow keeps its look when its direction is edited', () => {
  // The distance is the root of 0.045² + 0.05², about 0.0673, rounded to 0.067. The way back gives
  // 0.0448 and 0.0498, which round to the preset again.
  const polar = shadowToPolar(soft)
  expect(polar).toMatchObject({ angle: 138, distance: 0.067 })
  expect(shadowFromPolar(polar)).toEqual({ ...soft })
  expect(shadowPresetOf({ ...soft, opacity: 0.51 })).toBe('custom')
})

test('pieces keep their drawn size when their shadow changes', () => {
  const plain = { pieceWidth: 50, imageScale: 1.1 }
  // The margin is 0.05 + 1.5 * 0.024 = 0.086 on each side, so the canvas grows by 1.172 and the
  // scale becomes 1.1 * 1.172 = 1.289.
  const shadowed = applyShadowToParams(plain, soft)
  expect(shadowed).toMatchObject({ imageScale: 1.289, shadow: { baseScale: 1.1 } })
  // The second shadow starts from the stored 1.1 and not from 1.289, so the scale doesn't grow
  // with every change.
  expect(applyShadowToParams(shadowed, strong)).toMatchObject({ shadow: { baseScale: 1.1 } })
  expect(applyShadowToParams(shadowed, null)).toEqual(plain)
  expect(bakedShadowCanvas(100, soft)).toMatchObject({ size: 117, scale: 1.172 })
  expect(shadowCssFilter(soft, 100)).toBe('drop-shadow(4.5px 5px 2.4px rgba(0, 0, 0, 0.5))')
})

test('tells a painted shadow from an even halo', () => {
  const side = 60
  // The radius is 0.35 * 60 = 21 pixels, that of the opaque circle below. The fringe reaches out
  // to 27, and its alpha of 100 / 255, about 0.39, lies in the range that the score counts.
  const disc = { r: 0.35, dx: 0, dy: 0 }
  const withFringe = (isFringe: (x: number, y: number) => boolean) => {
    const rgba = new Uint8ClampedArray(side * side * 4)
    for (let i = 0; i < side * side; i++) {
      const x = (i % side) + 0.5 - side / 2
      const y = Math.floor(i / side) + 0.5 - side / 2
      const distance = Math.hypot(x, y)
      if (distance < 21) rgba[i * 4 + 3] = 255
      else if (distance < 27 && isFringe(x, y)) rgba[i * 4 + 3] = 100
    }
    return shadowScore(rgba, side, side, disc)
  }
  // On one side the pulls add up; all around, opposite pixels cancel each other.
  expect(hasBakedShadow(withFringe((x, y) => x + y > 0))).toBe(true)
  expect(hasBakedShadow(withFringe(() => true))).toBe(false)
})
