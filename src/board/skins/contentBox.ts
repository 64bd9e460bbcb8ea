import type { Size } from '../imagePixels'
import { type FractionRect, isUnitRect, roundFraction } from '../fractionRect'

/** Where the opaque part of a board picture lies, read from the alpha of its pixels. */

export const OPAQUE_ALPHA_MIN = 230
/** A smaller opaque part is no board. */
export const MIN_CONTENT_FRACTION = 0.6
/** A board with more holes than this has no clear outline. */
export const MAX_HOLE_FRACTION = 0.2
/** From this alpha on a half-transparent line beside the content counts as its border. */
export const EDGE_ALPHA_MIN = 128

const THUMBNAIL_SIDE = 128

/** Pixel columns and rows, both ends included. */
interface PixelBox {
  left: number
  top: number
  right: number
  bottom: number
}

type AlphaAt = (x: number, y: number) => number

/** Scales down to the longest side, never up. */
export function fitThumbnailSize(width: number, height: number, max = THUMBNAIL_SIDE): Size {
  const scale = Math.min(1, max / Math.max(width, height, 1))
  return {
    width: Math.max(1, Math.round(width * scale)),
    height: Math.max(1, Math.round(height * scale)),
  }
}

/** Takes RGBA pixels or one alpha byte per pixel. Null when the picture has no clear opaque part. */
export function detectOpaqueBox(
  pixels: ArrayLike<number>,
  width: number,
  height: number,
): FractionRect | null {
  const alphaAt = alphaReader(pixels, width, height)
  const box = alphaAt && opaqueBounds(alphaAt, width, height)
  if (!box) return null

  const area = (box.right - box.left + 1) * (box.bottom - box.top + 1)
  if (area < MIN_CONTENT_FRACTION * width * height) return null
  if (countHoles(alphaAt, box) > MAX_HOLE_FRACTION * area) return null
  return asFractions(box, width, height)
}

/** The box with the half-transparent border lines that run along it. */
export function widenBoxEdges(
  pixels: ArrayLike<number>,
  width: number,
  height: number,
  box: FractionRect,
): FractionRect | null {
  const alphaAt = alphaReader(pixels, width, height)
  if (!alphaAt || !isUnitRect(box)) return null

  const left = Math.round(box.x0 * width)
  const right = Math.round(box.x1 * width) - 1
  const top = Math.round(box.y0 * height)
  const bottom = Math.round(box.y1 * height) - 1
  const isBorderColumn = (x: number) =>
    x >= 0 && x < width && isBorder(top, bottom, (y) => alphaAt(x, y))
  const isBorderRow = (y: number) =>
    y >= 0 && y < height && isBorder(left, right, (x) => alphaAt(x, y))
  return asFractions(
    {
      left: isBorderColumn(left - 1) ? left - 1 : left,
      top: isBorderRow(top - 1) ? top - 1 : top,
      right: isBorderColumn(right + 1) ? right + 1 : right,
      bottom: isBorderRow(bottom + 1) ? bottom + 1 : bottom,
    },
    width,
    height,
  )
}

function alphaReader(pixels: ArrayLike<number>, width: number, height: number): AlphaAt | null {
  const count = width * height
  if (!(count > 0)) return null
  if (pixels.length === count) return (x, y) => pixels[y * width + x]
  if (pixels.length === count * 4) return (x, y) => pixels[(y * width + x) * 4 + 3]
  return null
}

function opaqueBounds(alphaAt: AlphaAt, width: number, height: number): PixelBox | null {
  const box = { left: width, top: height, right: -1, bottom: -1 }
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      if (alphaAt(x, y) < OPAQUE_ALPHA_MIN) continue
      box.left = Math.min(box.left, x)
      box.right = Math.max(box.right, x)
      box.top = Math.min(box.top, y)
      box.bottom = y
    }
  }
  return box.right < 0 ? null : box
}

function countHoles(alphaAt: AlphaAt, { left, top, right, bottom }: PixelBox): number {
  let holes = 0
  for (let y = top; y <= bottom; y++) {
    for (let x = left; x <= right; x++) {
      if (alphaAt(x, y) < OPAQUE_ALPHA_MIN) holes++
    }
  }
  return holes
}

/** A border line is opaque enough along more than half of its length. */
function isBorder(first: number, last: number, alphaAlong: (position: number) => number): boolean {
  let solid = 0
  for (let position = first; position <= last; position++) {
    if (alphaAlong(position) >= EDGE_ALPHA_MIN) solid++
  }
  return solid > (last - first + 1) / 2
}

function asFractions(box: PixelBox, width: number, height: number): FractionRect {
  return {
    x0: roundFraction(box.left / width),
    y0: roundFraction(box.top / height),
    x1: roundFraction((box.right + 1) / width),
    y1: roundFraction((box.bottom + 1) / height),
  }
}
