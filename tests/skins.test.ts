/*
 * Draws the board and piece pictures of the listed skins, and of a fallback, in a real browser and
 * measures their pixels. For boards, one row and one column of pixels are compared with the places
 * that boardLayout computes. For pieces, detectPieceDisc must find a body that the layout's image
 * offsets bring back to the point. The pixels travel from the page to the test as flat RGBA bytes,
 * four for a pixel, and the measuring functions count on that order.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { boardLayout } from '@/board/geometry'
import { detectPieceDisc } from '@/board/pieceDisc'
import type { SkinDescriptor, SkinType } from '@/services/skinRecord'
import { openPage } from './support/app'

/** Holds the pictures of the skins to what the board takes for granted. */

type Pictures = Pick<SkinDescriptor, 'base' | 'ext' | 'params'>

/** A part of a picture that was scaled to a size. */
interface Area {
  /**
   * The size the whole picture is drawn at; the other four fields cut their part out of that
   * drawing, in its pixels.
   */
  of: { width: number; height: number }
  x: number
  y: number
  width: number
  height: number
}

const FALLBACK: Pictures = { base: '/skins/default-v3/', ext: 'png', params: null }
const BOARD = { width: 1000, height: 1100 }
const SCALE = 2
const DISC_SIDE = 96

test('the lines of boards lie where the pieces stand, in the middle of an opaque slab', async () => {
  const page = await openPage()
  for (const skin of [...(await skinsOf(page, 'board')), FALLBACK]) {
    const url = `${skin.base}board.${skin.ext}`
    const { offsetX, offsetY, gridWidth, gridHeight } = boardLayout(skin, null, 100)
    const files = Array.from({ length: 9 }, (_, i) => (offsetX + i * gridWidth) * SCALE)
    const ranks = Array.from({ length: 10 }, (_, i) => (offsetY + i * gridHeight) * SCALE)
    // Through the middle of the outermost cells, which no other line crosses.
    const x = Math.round((files[0] + files[1]) / 2)
    const y = Math.round((ranks[0] + ranks[1]) / 2)
    const across = await pixelsOf(page, url, { of: BOARD, x: 0, y, width: BOARD.width, height: 1 })
    const down = await pixelsOf(page, url, { of: BOARD, x, y: 0, width: 1, height: BOARD.height })

    // Equal margins left and right make the slab as wide as the first and the last line's places
    // added up: lines at 66 and 925 ask for 991 opaque pixels.
    expect(Math.abs(opaqueLength(across) - (files[0] + files[8])), url).toBeLessThanOrEqual(1)
    expect(opaqueLength(down), url).toBe(BOARD.height)
    expect(farthestFromLines(across, files), url).toBeLessThanOrEqual(1)
    expect(farthestFromLines(down, ranks), url).toBeLessThanOrEqual(1)
  }
})

test('the round bodies of both sides are found, and stand on their points', async () => {
  const page = await openPage()
  for (const skin of [...(await skinsOf(page, 'piece')), FALLBACK]) {
    const { imageDx, imageDy } = boardLayout(null, skin, 100)
    for (const piece of ['wk', 'bk']) {
      const url = `${skin.base}${piece}.${skin.ext}`
      const size = { width: DISC_SIDE, height: DISC_SIDE }
      const pixels = await pixelsOf(page, url, { of: size, x: 0, y: 0, ...size })
      const disc = detectPieceDisc(pixels, DISC_SIDE, DISC_SIDE)
      expect(disc?.r, url).toBeCloseTo(0.446, 2)
      // The picture's shift has to cancel the disc's: a body 0.03 too far right needs an imageDx
      // of -0.03. A disc that isn't found counts as 1 off and fails.
      expect(Math.hypot((disc?.dx ?? 1) + imageDx, (disc?.dy ?? 1) + imageDy), url).toBeLessThan(
        0.01,
      )
    }
  }
})

async function skinsOf(page: Page, type: SkinType): Promise<Pictures[]> {
  const reply = await page.request.get(`/api/skins/list?type=${type}&page_size=100`)
  return (await reply.json()).data.items
}

async function pixelsOf(page: Page, url: string, area: Area): Promise<Uint8ClampedArray> {
  const bytes = await page.evaluate(
    async ([source, { of, x, y, width, height }]) => {
      const image = new Image()
      image.src = source
      // Without this wait the picture could be drawn before it has loaded, and the canvas would
      // stay empty.
      await image.decode()
      const canvas = new OffscreenCanvas(of.width, of.height)
      const pen = canvas.getContext('2d')
      pen?.drawImage(image, 0, 0, of.width, of.height)
      return [...(pen?.getImageData(x, y, width, height).data ?? [])]
    },
    [url, area] as const,
  )
  return Uint8ClampedArray.from(bytes)
}

/** From the first pixel on. */
function opaqueLength(rgba: Uint8ClampedArray): number {
  // Alpha is the last of a pixel's four bytes. A first translucent value at index 403 means (403 -
  // 3) / 4 = 100 opaque pixels before it.
  const end = rgba.findIndex((value, i) => i % 4 === 3 && value < 255)
  return end < 0 ? rgba.length / 4 : (end - 3) / 4
}

/** How many pixels the worst line is off, looking for each where the picture changes most. */
function farthestFromLines(rgba: Uint8ClampedArray, expected: number[]): number {
  const light = Array.from({ length: rgba.length / 4 }, (_, i) => rgba[i * 4] + rgba[i * 4 + 1])
  // The median brightness stands for the ground, since lines cover far fewer pixels than what lies
  // between them.
  const ground = light.toSorted((a, b) => a - b)[light.length >> 1]
  const offsets = expected.map((position) => {
    const near = light
      .map((value, i) => ({ contrast: Math.abs(value - ground), distance: i + 0.5 - position }))
      .filter(({ distance }) => Math.abs(distance) < 8)
    const strongest = Math.max(...near.map(({ contrast }) => contrast))
    // Averages the strong pixels' distances, so a thick line counts by its middle: pixels 65 and
    // 66 lie -0.5 and 0.5 from position 66, which gives 0. Where nothing contrasts, 0 / 0 gives
    // NaN, and the expectation fails.
    const line = near.filter(({ contrast }) => contrast > strongest / 2)
    return line.reduce((sum, { distance }) => sum + distance, 0) / line.length
  })
  return Math.max(...offsets.map(Math.abs))
}
