/*
 * Checks that a palette made from a frame keeps the fixed colours in front and has a near match
 * for each shade of wood.
 */
import { expect, it } from 'vitest'
import { createNearestColor, GIF_PALETTE, paletteFor } from './gifPalette'

it('has a colour close to each of a board’s wood', () => {
  const wood = Array.from({ length: 400 }, (_, place) => {
    // Runs from -10 to 9, so the 400 pixels show 20 shades.
    const shade = (place % 20) - 10
    return [216 + shade, 176 + shade, 128 + shade, 255]
  })
  const palette = paletteFor(new Uint8ClampedArray(wood.flat()))
  expect(palette.slice(0, GIF_PALETTE.length)).toEqual(GIF_PALETTE)
  expect(palette.length).toBeLessThanOrEqual(128)
  const nearestColor = createNearestColor(palette)
  const distances = wood.map(([red, green, blue]) => {
    const color = palette[nearestColor(red, green, blue)]
    return Math.hypot(color[0] - red, color[1] - green, color[2] - blue)
  })
  expect(Math.max(...distances)).toBeLessThan(16)
})
