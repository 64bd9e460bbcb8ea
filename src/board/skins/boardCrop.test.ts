/*
 * Tests the geometry of cropped board pictures with worked numbers, and the choice between
 * cropping a skin's picture and keeping it whole.
 */
import { expect, test } from 'vitest'
import { computed, reactive } from 'vue'
import { boardCropMode, cropDrawRects, visibleBoardBox } from './boardCrop'

test('a window that reaches above the picture leaves its top empty', () => {
  // The window spans 400 pixels of height, from -100 to 300, drawn at twice the size. The missing
  // 100 become the 200 empty pixels at the top, and the remaining 300 fill 600.
  expect(cropDrawRects({ x0: 0.1, y0: -0.25, x1: 0.9, y1: 0.75 }, 1000, 400, 800, 800)).toEqual({
    sx: 100,
    sy: 0,
    sw: 800,
    sh: 300,
    dx: 0,
    dy: 200,
    dw: 800,
    dh: 600,
  })
  // This window begins beyond the right border, so there is nothing to draw.
  expect(cropDrawRects({ x0: 1.1, y0: 0, x1: 1.5, y1: 1 }, 1000, 400, 800, 800)).toBeNull()
})

test('the visible board follows the trim and the mirror, and snaps to close borders', () => {
  const box = {
    x0: 0.2,
    y0: 0.01,
    x1: 0.7,
    y1: 0.99,
    edges: { x0: 0.2, y0: 0.01, x1: 0.8, y1: 0.99 },
  }
  // The right side comes from the wider `edges`, 0.8 instead of 0.7. Heights within 0.01 of a
  // border snap to it.
  expect(visibleBoardBox(box)).toEqual({ x0: 0.2, y0: 0, x1: 0.8, y1: 1 })
  const crop = { x0: 0.1, y0: 0, x1: 0.9, y1: 1 }
  // Within the crop, 0.2 and 0.7 become 0.125 and 0.75; the mirror turns them into 1 - 0.75 and 1
  // - 0.125.
  expect(visibleBoardBox({ ...box, edges: undefined }, crop, true)).toEqual({
    x0: 0.25,
    y0: 0,
    x1: 0.875,
    y1: 1,
  })
  expect(visibleBoardBox(null)).toEqual({ x0: 0, y0: 0, x1: 1, y1: 1 })
})

test('only a skin that is named in the record keeps its picture whole', () => {
  expect(boardCropMode({ oak: 'original' }, { name: 'oak' })).toBe('original')
  expect(boardCropMode({ oak: 'original' }, { name: 'constructor' })).toBe('crop')
  expect(boardCropMode({ '': 'original' }, {})).toBe('crop')

  // The record starts without the key, so the computed mode must also react when an entry is added
  // later.
  const chosen = reactive<Record<string, string>>({})
  const mode = computed(() => boardCropMode(chosen, { name: 'oak' }))
  expect(mode.value).toBe('crop')
  chosen.oak = 'original'
  expect(mode.value).toBe('original')
})
