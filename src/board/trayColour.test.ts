/*
 * Paints a synthetic board and checks that sampling finds its ground colour, that sample
 * rectangles follow a crop, and that an unshowable colour keeps its lightness.
 */
import { expect, test } from 'vitest'
import { boardLayout } from './geometry'
import { oklabToRgb, rgbToOklab } from './oklab'
import { medianBoardLab, traySampleRects } from './trayColour'

const WIDTH = 100
const HEIGHT = 110

test('the colour is that of the ground between the lines, not of lines or margins', () => {
  const geometry = boardLayout(null, null, 100)
  const rgba = new Uint8ClampedArray(WIDTH * HEIGHT * 4)
  for (let i = 0; i < WIDTH * HEIGHT; i++) {
    // Each pixel stands for 5 reference pixels; x and y count cells from the first line, so whole
    // numbers are lines.
    const x = ((i % WIDTH) * 5 - geometry.offsetX) / geometry.gridWidth
    const y = (Math.floor(i / WIDTH) * 5 - geometry.offsetY) / geometry.gridHeight
    // Black reaches a tenth of a cell from each line, while samples begin at 0.2.
    const isGround = Math.abs(x - Math.round(x)) > 0.1 && Math.abs(y - Math.round(y)) > 0.1
    rgba.set(isGround && x > 0 && x < 8 ? [200, 160, 110, 255] : [0, 0, 0, 255], i * 4)
  }
  const rects = traySampleRects(geometry)
  const colour = medianBoardLab(rgba, WIDTH, HEIGHT, rects)
  expect(colour && oklabToRgb(colour)).toEqual([200, 160, 110])
  // Zeroed pixels have alpha 0, so none is sampled.
  expect(medianBoardLab(rgba.fill(0), WIDTH, HEIGHT, rects)).toBeNull()
})

test('the samples follow the trimmed part of the picture', () => {
  const geometry = boardLayout(null, null, 100)
  const [whole] = traySampleRects(geometry)
  const [trimmed] = traySampleRects(geometry, { x0: 0.5, y0: 0.5, x1: 1, y1: 1 })
  expect(trimmed.x0).toBeCloseTo(0.5 + whole.x0 / 2)
  expect(traySampleRects({ ...geometry, gridWidth: Number.NaN })).toEqual([])
})

test('a colour that no screen shows keeps its lightness', () => {
  const wanted = { L: 0.7, a: 0.4, b: 0.1 }
  const shown = rgbToOklab(oklabToRgb(wanted))
  expect(shown.L).toBeCloseTo(0.7, 2)
  // The ratio 0.1 / 0.4 stands for the hue.
  expect(shown.b / shown.a).toBeCloseTo(0.25, 1)
})
