// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { coveredPieceImage } from './coveredPieceImage'
import type { Pixels } from './imagePixels'

/**
 * Vitest moves `vi.mock` above the imports, so the mock function has to be hoisted too. `SIDE` is
 * read only when `pictureSize` is called, after it has its value.
 */
const { readPixels } = vi.hoisted(() => ({ readPixels: vi.fn() }))
vi.mock('./imagePixels', () => ({ readPixels, pictureSize: () => ({ width: SIDE, height: SIDE }) }))

const SIDE = 100
const FACE = [230, 200, 150, 255]
const INK = [180, 20, 20, 255]

/** A disc with a cross on it, and half of its shadow. */
function king(): Pixels {
  const data = new Uint8ClampedArray(SIDE * SIDE * 4)
  for (let i = 0; i < SIDE * SIDE; i++) {
    const x = (i % SIDE) + 0.5 - SIDE / 2
    const y = Math.floor(i / SIDE) + 0.5 - SIDE / 2
    // The strokes end at 30, short of 0.7 · 44 = 30.8, where the measuring of the face begins.
    const isInk = Math.min(Math.abs(x), Math.abs(y)) < 4 && Math.hypot(x, y) < 30
    if (Math.hypot(x, y) < 44) data.set(isInk ? INK : FACE, i * 4)
    else if (Math.hypot(x, y - 4) < 44) data.set([0, 0, 0, 80], i * 4)
  }
  return { width: SIDE, height: SIDE, data }
}

const picture = (src: string) => Object.assign(new Image(), { src })

test('the character gives way to the face and a ring, and the picture is made once', () => {
  const pixels = king()
  // Given once only: a second reading would get undefined and end in a drawn disc, so the
  // comparison below fails unless the first picture is kept.
  readPixels.mockReturnValueOnce(pixels)
  const kingImage = picture('/wk.webp')
  expect(coveredPieceImage('w', kingImage)).toBe(coveredPieceImage('w', kingImage))

  // The painting happens in the array that was read, so the result shows here without a working
  // canvas.
  const colourAt = (x: number, y: number) => [
    ...pixels.data.subarray((y * SIDE + x) * 4).subarray(0, 4),
  ]
  expect(colourAt(50, 50)).toEqual(FACE)
  expect(colourAt(50, 30)).toEqual(FACE)
  // The ring's radius is 0.62 · 44, rounded to 27, which puts this pixel in row 23.
  const [red, green] = colourAt(50, 50 - Math.round(0.62 * 44))
  expect(red).toBeLessThan(FACE[0])
  expect(green).toBeLessThan(FACE[1] / 2)
  // It lies 46.5 from the centre, outside the disc but within the shadow, and must stay as it was.
  expect(colourAt(50, 96)).toEqual([0, 0, 0, 80])
})

test('without a face the king itself serves, without readable pixels a drawn disc', () => {
  const empty = picture('/empty.webp')
  // With every pixel transparent, no colour can be measured for the face.
  readPixels.mockReturnValueOnce({ ...king(), data: new Uint8ClampedArray(SIDE * SIDE * 4) })
  expect(coveredPieceImage('b', empty)).toBe(empty)

  // This is how a browser refuses the pixels of a picture from another origin.
  readPixels.mockImplementationOnce(() => {
    throw new DOMException('tainted', 'SecurityError')
  })
  expect(coveredPieceImage('b', picture('/foreign.webp'))).toBeInstanceOf(HTMLCanvasElement)
})
