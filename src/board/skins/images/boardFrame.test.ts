/*
 * Checks the geometry that turns board lines found in a picture into a frame, an output size and
 * skin parameters, and back again.
 */
import { expect, test } from 'vitest'
import { boardLayout } from '../../geometry'
import {
  boardFrame,
  boardOutputSize,
  gridFromParams,
  paramsFromCorners,
  paramsFromGrid,
} from './boardFrame'

test('cuts a board around its lines, as large as the picture allows', () => {
  // Edges are pixel indices, so half a pixel is added: the middle is at 500 and 650. The nearer
  // side leaves 500 pixels, which gives a width of 1000, a height of 1100 and a top at 650 - 550 =
  // 100.
  const grid = { left: 99.5, right: 899.5, top: 199.5, bottom: 1099.5 }
  const frame = boardFrame(grid, 1100, 1500)
  expect(frame).toMatchObject({ x: 0, width: 1000, height: 1100, padded: false })
  expect(frame.y).toBeCloseTo(100)
  expect(paramsFromGrid(grid, frame)).toEqual({
    offsetX: 50,
    offsetY: 50,
    gridWidth: 50,
    gridHeight: 50,
    pieceScale: 1,
  })
})

test('makes room for half a square where the picture ends at the outer lines', () => {
  // Only 800 pixels are there, but half a square around the lines takes about 909, so the frame
  // starts at 400 - 454.5 = -54.5.
  const frame = boardFrame({ left: -0.5, right: 799.5, top: -0.5, bottom: 899.5 }, 800, 900)
  expect(frame).toMatchObject({ padded: true, x: expect.closeTo(-54.5, 0) })
  expect(frame.height).toBeCloseTo(1000)
})

test('stores a board in whole tens of pixels', () => {
  expect(boardOutputSize(1234)).toEqual({ width: 1000, height: 1100 })
  expect(boardOutputSize(57)).toEqual({ width: 50, height: 55 })
})

test('tells lines on the very edge of a board from missing ones', () => {
  const params = paramsFromCorners({ left: 0, right: 400, top: 0, bottom: 450 })
  const { offsetX, offsetY } = boardLayout({ params }, null, 100)
  expect([offsetX, offsetY]).toEqual([expect.closeTo(0, 1), expect.closeTo(0, 1)])
})

test('keeps the lines apart, and what else the skin says, when corners are moved', () => {
  const params = { offsetX: 33, offsetY: 33, gridWidth: 54, gridHeight: 54, pieceScale: 1.1 }
  const grid = gridFromParams(params)
  expect(paramsFromCorners(grid, params)).toEqual(params)
  // Both corners lie too close or on the wrong side: right is raised to left + 8 and bottom to 33
  // + 9 = 42, which makes squares of one pixel.
  expect(paramsFromCorners({ ...grid, right: 0, bottom: 40 }, params)).toEqual({
    ...params,
    gridWidth: 1,
    gridHeight: 1,
  })
})
