import { clamp, roundTo } from '@/core/numbers'
import type { Size } from '../../imagePixels'

/** Largest side of a stored piece or mark. */
export const SQUARE_IMAGE_MAX = 256
/** Largest width of a stored board. */
export const BOARD_IMAGE_MAX = 1000

/** Part of a picture in pixels. */
export interface PixelRect {
  x: number
  y: number
  w: number
  h: number
}

export interface SquareBox {
  side: number
  /** Room left of and above the content. */
  dx: number
  dy: number
  bbox: PixelRect
}

/** The square that holds the content in its middle; without a content the whole picture. */
export function squareBox(bbox: PixelRect | null, width: number, height: number): SquareBox {
  const content = bbox ?? { x: 0, y: 0, w: width, h: height }
  const side = Math.max(content.w, content.h, 1)
  return { side, dx: (side - content.w) / 2, dy: (side - content.h) / 2, bbox: content }
}

export function clampSquareSide(side: number, max = SQUARE_IMAGE_MAX): number {
  return clamp(Math.round(side), 1, max)
}

/** Sizes to draw a picture in, one from the other: no step loses detail by skipping pixels. */
export function halvingSteps(
  width: number,
  height: number,
  targetWidth: number,
  targetHeight: number,
): Size[] {
  const steps: Size[] = []
  let size = { width, height }
  while (size.width / 2 > targetWidth && size.height / 2 > targetHeight) {
    size = { width: Math.round(size.width / 2), height: Math.round(size.height / 2) }
    steps.push(size)
  }
  return [...steps, { width: targetWidth, height: targetHeight }]
}

/** `ratio` tells how much of their pictures the pieces fill. */
export function pieceWidthFromRatio(gridWidth: number, ratio: number, reference: number): number {
  return roundTo(gridWidth * Math.min(1, ratio / reference), 2)
}
