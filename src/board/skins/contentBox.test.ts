/*
 * Draws tiny pictures as text and checks which box is found in them, with 9 giving alpha 255 and 5
 * about 142, which lies between the thresholds of 128 and 230.
 */
import { expect, test } from 'vitest'
import { detectOpaqueBox, widenBoxEdges } from './contentBox'

/** One digit a pixel: 9 is opaque, 5 half transparent, a blank empty. */
function alphas(...rows: string[]): [number[], number, number] {
  const values = rows.join('').replaceAll(' ', '0')
  return [[...values].map((digit) => (Number(digit) * 255) / 9), rows[0].length, rows.length]
}

test('the box holds what is opaque, grown by the half-transparent line along it', () => {
  const [pixels, width, height] = alphas(
    '          ',
    ' 99999995 ',
    ' 99999995 ',
    ' 99999995 ',
    ' 99999995 ',
    ' 99999995 ',
    ' 99999995 ',
    ' 99999995 ',
    ' 99999995 ',
    ' 99999995 ',
  )
  const box = detectOpaqueBox(pixels, width, height)
  expect(box).toEqual({ x0: 0.1, y0: 0.1, x1: 0.8, y1: 1 })
  const rgba = pixels.flatMap((alpha) => [1, 2, 3, alpha])
  expect(detectOpaqueBox(rgba, width, height)).toEqual(box)
  // Column 8 is half transparent along all nine rows of the box, so the right edge moves from 7 to
  // 8. Row 10 is outside the picture, so y1 stays 1.
  expect(box && widenBoxEdges(pixels, width, height, box)).toEqual({ ...box, x1: 0.9 })
})

test.each([
  ['covers too little', alphas('999 ', '999 ', '    ', '    ')],
  ['has a large hole', alphas('9999', '9  9', '9  9', '9999')],
  ['is nowhere opaque', alphas('5555', '5555')],
  ['is empty', [[], 0, 0] as [number[], number, number]],
  ['has pixels of an unknown form', [[255, 255, 255], 2, 2] as [number[], number, number]],
])('there is no box when the picture %s', (_, [pixels, width, height]) => {
  expect(detectOpaqueBox(pixels, width, height)).toBeNull()
})
