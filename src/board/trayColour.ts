/*
 * Finds the colour of a board picture's plain ground and derives a palette from such a colour. The
 * picture is read at a reduced size, rectangles are laid in the middles of its plain cells, and
 * the median of their opaque pixels is taken in Oklab. A placeholder, a failed reading or too few
 * samples lead to the default colour instead of an error.
 */
import { luma } from '@/core/luma'
import { clamp, median } from '@/core/numbers'
import type { FractionRect } from './fractionRect'
import { type BoardGeometry, REFERENCE_BOARD_HEIGHT, REFERENCE_BOARD_WIDTH } from './geometry'
import { type Picture, pictureSize, readPixels } from './imagePixels'
import { type Oklab, type Rgb, oklabToRgb, rgbToOklab } from './oklab'

/** The tray of the position editor takes the colour of the board's plain wood between the lines. */

const DEFAULT_TRAY_RGB: Readonly<Rgb> = Object.freeze<Rgb>([208, 162, 116])

export interface TrayPalette {
  base: Rgb
  top: Rgb
  bottom: Rgb
  inset: Rgb
  shade: Rgb
}

interface SampleOptions {
  /** Samples taken in each rectangle, about. */
  perRect?: number
  minAlpha?: number
  /** With fewer, the board shows too little of itself to speak for it. */
  minSamples?: number
}

/**
 * Wider pictures are scaled down before reading, smaller ones are never enlarged: 2000 pixels give
 * a scale of 0.25, 300 give 1.
 */
const MAX_SAMPLED_WIDTH = 500
const RIVER_ROW = 4
/** Part of a cell, from its centre, that no line touches. */
const CELL_REACH = 0.3

/**
 * The default is returned as a new array each time, so a caller that changes its result can't
 * alter the frozen constant.
 */
export function sampleTrayRgb(board: Picture | null | undefined, geometry: BoardGeometry): Rgb {
  const size = board && pictureSize(board)
  // A placeholder has one pixel.
  if (!size || size.width <= 1 || size.height <= 1) return [...DEFAULT_TRAY_RGB]
  try {
    const scale = Math.min(1, MAX_SAMPLED_WIDTH / size.width)
    const { data, width, height } = readPixels(board, {
      width: Math.max(1, Math.round(size.width * scale)),
      height: Math.max(1, Math.round(size.height * scale)),
    })
    // The geometry measures the trimmed board but the pixels are those of the whole picture, so
    // the crop has to go along.
    const rects = traySampleRects(geometry, geometry.imageCrop)
    const colour = medianBoardLab(data, width, height, rects)
    return colour ? oklabToRgb(colour) : [...DEFAULT_TRAY_RGB]
  } catch (error) {
    console.warn('[ChessBoard] The colour of the board could not be read', error)
    return [...DEFAULT_TRAY_RGB]
  }
}

/** Whatever is written on it has to be light. */
export function isDarkWood([red, green, blue]: Rgb): boolean {
  // A luma of exactly 140 still counts as light.
  return luma(red, green, blue) < 140
}

/**
 * Moves only the lightness, so the shades stay related in hue. A base with L 0.7 gives 0.712,
 * 0.68, 0.66 and 0.266; the last is a product, which can't fall below zero for a dark base.
 */
export function trayPalette(base: Rgb): TrayPalette {
  const { L, a, b } = rgbToOklab(base)
  return {
    base,
    top: oklabToRgb({ L: L + 0.012, a, b }),
    bottom: oklabToRgb({ L: L - 0.02, a, b }),
    inset: oklabToRgb({ L: L - 0.04, a, b }),
    shade: oklabToRgb({ L: L * 0.38, a, b }),
  }
}

/** The middles of the cells that neither the river's words nor a palace's diagonals cross, as parts of the picture. */
export function traySampleRects(
  { offsetX, offsetY, gridWidth, gridHeight }: BoardGeometry,
  imageCrop: FractionRect = { x0: 0, y0: 0, x1: 1, y1: 1 },
  boardWidth = REFERENCE_BOARD_WIDTH,
  boardHeight = REFERENCE_BOARD_HEIGHT,
): FractionRect[] {
  const isUsable = [offsetX, offsetY, gridWidth, gridHeight].every(Number.isFinite)
  // An empty list leaves the median without samples, and so leads to the default colour.
  if (!isUsable || gridWidth <= 0 || gridHeight <= 0) return []

  // With a crop from 0.5 to 1, the middle of the board lands at 0.5 + 0.5 * 0.5 = 0.75 of the
  // picture.
  const inPictureX = (x: number) => imageCrop.x0 + (x / boardWidth) * (imageCrop.x1 - imageCrop.x0)
  const inPictureY = (y: number) => imageCrop.y0 + (y / boardHeight) * (imageCrop.y1 - imageCrop.y0)
  // Rectangles wholly outside the picture drop out before clamping, which would otherwise leave
  // them as empty strips at its edge.
  return plainCells()
    .map(([column, row]) => ({
      x0: inPictureX(offsetX + (column + 0.5 - CELL_REACH) * gridWidth),
      y0: inPictureY(offsetY + (row + 0.5 - CELL_REACH) * gridHeight),
      x1: inPictureX(offsetX + (column + 0.5 + CELL_REACH) * gridWidth),
      y1: inPictureY(offsetY + (row + 0.5 + CELL_REACH) * gridHeight),
    }))
    .filter(({ x0, y0, x1, y1 }) => x1 > 0 && x0 < 1 && y1 > 0 && y0 < 1)
    .map(({ x0, y0, x1, y1 }) => ({
      x0: clamp(x0, 0, 1),
      y0: clamp(y0, 0, 1),
      x1: clamp(x1, 0, 1),
      y1: clamp(y1, 0, 1),
    }))
}

/**
 * Of 9 * 8 = 72 cells, 8 in the river and 8 in the palaces fall away, which leaves 56.
 */
function plainCells(): [column: number, row: number][] {
  const cells: [number, number][] = []
  for (let row = 0; row < 9; row++) {
    for (let column = 0; column < 8; column++) {
      const inPalace = (column === 3 || column === 4) && (row < 2 || row > 6)
      if (row !== RIVER_ROW && !inPalace) cells.push([column, row])
    }
  }
  return cells
}

/**
 * Each channel has its own median, so the result may be a colour that no single pixel has, but a
 * few stray dark or bright pixels hardly shift it.
 */
export function medianBoardLab(
  rgba: Uint8ClampedArray,
  width: number,
  height: number,
  rects: readonly FractionRect[],
  { perRect = 64, minAlpha = 200, minSamples = 24 }: SampleOptions = {},
): Oklab | null {
  const samples: Oklab[] = []
  for (const rect of rects) {
    const left = Math.max(0, Math.floor(rect.x0 * width))
    const right = Math.min(width, Math.ceil(rect.x1 * width))
    const top = Math.max(0, Math.floor(rect.y0 * height))
    const bottom = Math.min(height, Math.ceil(rect.y1 * height))
    // A rectangle of 40 by 40 pixels gives a step of 5 and 8 * 8 = 64 samples; one with fewer than
    // 64 pixels is read whole.
    const step = Math.max(1, Math.floor(Math.sqrt(((right - left) * (bottom - top)) / perRect)))
    for (let y = top; y < bottom; y += step) {
      for (let x = left; x < right; x += step) {
        const pixel = (y * width + x) * 4
        if (rgba[pixel + 3] < minAlpha) continue
        samples.push(rgbToOklab([rgba[pixel], rgba[pixel + 1], rgba[pixel + 2]]))
      }
    }
  }
  if (samples.length < minSamples) return null
  return {
    L: median(samples.map(({ L }) => L)),
    a: median(samples.map(({ a }) => a)),
    b: median(samples.map(({ b }) => b)),
  }
}
