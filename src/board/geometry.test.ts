/*
 * Checks how skin values become a layout, how a crop window is chosen and applied, and where a
 * piece's picture lands. The crop cases get their geometry from boardLayout, since the window
 * depends on the reach of the outer pieces as well as on the content box. A trim changes both the
 * geometry and the visible part of the picture, so places are compared on the picture itself.
 */
import { expect, test } from 'vitest'
import { type BoardGeometry, boardLayout, pieceImageBox, zoomCrop } from './geometry'

const board = { params: { gridWidth: 53.7, gridHeight: 53.7, offsetX: 33, offsetY: 33 } }
const pieces = { params: { pieceWidth: 50 } }

// Each row lists just the fields it is about. For larger pieces the width is 50 × 1.2 × 150 / 100
// = 90.
test.each([
  ['nothing', null, null, 100, { offsetX: 33, gridWidth: 54, pieceWidth: 50 }],
  ['a skin that gives 0', { params: { gridWidth: 0 } }, pieces, 100, { gridWidth: 54 }],
  ['larger pieces', { params: { pieceScale: 1.2 } }, pieces, 150, { pieceWidth: 90 }],
  ['larger pieces on a skin without parameters', null, null, 150, { pieceWidth: 75 }],
  [
    'a placement out of bounds',
    board,
    { params: { imageScale: 2, imageDx: -0.3, imageDy: Number.NaN } },
    100,
    { gridWidth: 53.7, imageScale: 1.6, imageDx: -0.15, imageDy: 0 },
  ],
])('lays out a board from %s', (_, boardSkin, pieceSkin, rate, expected) => {
  expect(boardLayout(boardSkin, pieceSkin, rate)).toMatchObject(expected)
})

/** Where on the board's picture a piece stands, whatever part of the picture is shown. */
function placeOnPicture({ imageCrop, ...geometry }: BoardGeometry, file: number, rank: number) {
  const { x0, y0, x1, y1 } = imageCrop ?? { x0: 0, y0: 0, x1: 1, y1: 1 }
  const x = (geometry.offsetX + file * geometry.gridWidth) / 500
  const y = (geometry.offsetY + rank * geometry.gridHeight) / 550
  return [x0 + x * (x1 - x0), y0 + y * (y1 - y0)]
}

test('a trimmed board keeps every piece on its point of the picture', () => {
  const wide = { params: { gridWidth: 40, gridHeight: 40, offsetX: 90, offsetY: 95 } }
  const whole = boardLayout(wide, pieces, 100)
  // Content and pieces span 374 × 440, which widens to 400 × 440 for the proportions, so the gain
  // is 500 / 400 - 1 = 0.25.
  const trimmed = boardLayout(wide, pieces, 100, { x0: 0.15, y0: 0.1, x1: 0.85, y1: 0.9 })

  expect(trimmed.gain).toBeGreaterThan(0.1)
  expect(trimmed.pieceWidth / trimmed.gridWidth).toBeCloseTo(whole.pieceWidth / whole.gridWidth)
  for (const [file, rank] of [
    [0, 0],
    [8, 9],
    [3, 5],
  ]) {
    const [x, y] = placeOnPicture(whole, file, rank)
    expect(placeOnPicture(trimmed, file, rank)).toEqual([expect.closeTo(x), expect.closeTo(y)])
  }
})

test('a window that is too wide grows upwards and downwards, beyond the picture if need be', () => {
  const low = { params: { gridWidth: 44, gridHeight: 30, offsetX: 74, offsetY: 30 } }
  // The content is 410 × 341. The height grows to 410 × 1.1 = 451, half of it on either side, so y
  // is -55.
  const crop = zoomCrop({ x0: 0.09, y0: 0, x1: 0.91, y1: 0.62 }, boardLayout(low, pieces, 100))
  expect(crop?.y).toBeLessThan(0)
  expect((crop?.w ?? 0) / (crop?.h ?? 1)).toBeCloseTo(500 / 550)
})

test('a picture that pieces fill already is not trimmed', () => {
  const geometry = boardLayout(null, null, 100)
  // The window is the full 500 wide, so the gain is 0.
  expect(zoomCrop({ x0: 0, y0: 0, x1: 1, y1: 1 }, geometry)).toBeNull()
  // A box without width is refused before anything is measured.
  expect(zoomCrop({ x0: 0.4, y0: 0, x1: 0.4, y1: 1 }, geometry)).toBeNull()
})

test('a piece picture is moved and enlarged about its point', () => {
  // Offsets count in piece widths, not picture sizes: 0.1 × 50 moves the centre by 5, and the size
  // is 50 × 1.2 = 60.
  const geometry = { pieceWidth: 50, imageScale: 1.2, imageDx: 0.1, imageDy: -0.1 }
  expect(pieceImageBox(100, 200, geometry)).toEqual({ x: 75, y: 165, size: 60, cx: 105, cy: 195 })
})
