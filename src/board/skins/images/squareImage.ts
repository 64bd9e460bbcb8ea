/*
 * Cuts pieces and marks out of pictures and stores each in a square with its visible content in
 * the middle. A sprite sheet is decoded once, then each cell is cut out, masked if it has a mask,
 * and treated like a single picture. On request, a piece is drawn anew so that its disc has a
 * given size and place.
 */
import { luma } from '@/core/luma'
import { type Pen, readPixels } from '../../imagePixels'
import { DISC_PICTURE_SIDE, detectPieceDisc, type PieceDisc } from '../../pieceDisc'
import type { SkinExt } from '../localSkin'
import type { SpriteCell } from '../packs/setIni'
import { type PixelRect, SQUARE_IMAGE_MAX, clampSquareSide, squareBox } from './sizing'
import type { SquareImage } from './skinImageOperations'
import { type Drawable, Workbench, encodeImage } from './workbench'

/** Fainter pixels don't count as part of a piece. */
const FAINT_ALPHA = 8

export function processSquareImage(
  blob: Blob,
  ext: SkinExt,
  max = SQUARE_IMAGE_MAX,
  disc: PieceDisc | null = null,
): Promise<SquareImage> {
  return Workbench.use(async (bench) => cutSquare(bench, await bench.decode(blob), ext, max, disc))
}

export function processSpriteSheet(
  blob: Blob,
  cells: readonly SpriteCell[],
  ext: SkinExt,
): Promise<(SquareImage & { asset: string })[]> {
  return Workbench.use(async (bench) => {
    const sheet = await bench.decode(blob)
    const images: (SquareImage & { asset: string })[] = []
    for (const { asset, mask, ...cell } of cells) {
      const { canvas } = cutMasked(bench, sheet, cell, mask)
      images.push({ asset, ...(await cutSquare(bench, canvas, ext, SQUARE_IMAGE_MAX)) })
    }
    return images
  })
}

/** Cuts a part out of a picture. As opaque as a pixel is, so bright is the mask's at the same place. */
export function cutMasked(
  bench: Workbench,
  picture: Drawable,
  { x, y, w, h }: PixelRect,
  mask: { x: number; y: number } | null,
): Pen {
  const pen = bench.pen({ width: w, height: h })
  pen.drawImage(picture, x, y, w, h, 0, 0, w, h)
  if (!mask) return pen

  const { width, height } = pen.canvas
  const maskPen = bench.pen({ width, height })
  maskPen.drawImage(picture, mask.x, mask.y, w, h, 0, 0, w, h)
  // Both reads cover the same size, so one index means the same place in mask and picture.
  const { data: bright } = maskPen.getImageData(0, 0, width, height)
  const cut = pen.getImageData(0, 0, width, height)
  for (let i = 0; i < bright.length; i += 4) {
    // The mask's brightness replaces the alpha that was there: white gives 255, black 0.
    cut.data[i + 3] = Math.round(luma(bright[i], bright[i + 1], bright[i + 2]))
  }
  pen.putImageData(cut, 0, 0)
  return pen
}

async function cutSquare(
  bench: Workbench,
  picture: Drawable,
  ext: SkinExt,
  max: number,
  disc: PieceDisc | null = null,
): Promise<SquareImage> {
  const { width, height } = picture
  const visible = alphaBoundingBox(readPixels(picture, { width, height }).data, width, height)
  // Content of 300 by 600 gives a side of 600 and `dx` 150. With a limit of 256 it is scaled to
  // 128 by 256 and drawn 64 pixels from the left.
  const { side, dx, dy, bbox } = squareBox(visible, width, height)
  const outputSide = clampSquareSide(side, max)
  const scale = outputSide / side
  // Very thin content could round to 0, which is no size for a canvas to draw from.
  const contentSize = {
    width: Math.max(1, Math.round(bbox.w * scale)),
    height: Math.max(1, Math.round(bbox.h * scale)),
  }
  const content = bench.downscale(picture, contentSize, bbox)
  const pen = bench.pen({ width: outputSide, height: outputSide })
  pen.drawImage(content.canvas, Math.round(dx * scale), Math.round(dy * scale))
  return {
    blob: await encodeImage(disc ? placeOn(disc, bench, pen) : pen, ext),
    trimmedSide: side,
    originalSide: Math.max(width, height),
  }
}

/** What fills its picture has no disc to find, and is as wide as that. */
const FULL_DISC: PieceDisc = { r: 0.5, dx: 0, dy: 0 }

/** Draws the piece of a square picture with another disc. */
function placeOn(disc: PieceDisc, bench: Workbench, { canvas }: Pen): Pen {
  // The disc is searched in a copy of fixed size. Its radius and centre are fractions of the side,
  // so they hold for the full canvas too.
  const probe = { width: DISC_PICTURE_SIDE, height: DISC_PICTURE_SIDE }
  const { data, width, height } = readPixels(canvas, probe)
  const own = detectPieceDisc(data, width, height) ?? FULL_DISC
  const scale = disc.r / own.r
  const side = canvas.width
  // Puts the piece's own centre, once scaled, on the wanted one. For a wanted radius of 0.4 and an
  // own one of 0.5, both centred, on a side of 200, the scale is 0.8: drawing starts at 20 and is
  // 160 wide.
  const startOf = (center: number, ownCenter: number) =>
    (0.5 + center - (0.5 + ownCenter) * scale) * side
  const pen = bench.pen(canvas)
  const [x, y] = [startOf(disc.dx, own.dx), startOf(disc.dy, own.dy)]
  pen.drawImage(canvas, x, y, side * scale, side * scale)
  return pen
}

/** Null when nothing is visible. */
export function alphaBoundingBox(
  rgba: Uint8ClampedArray,
  width: number,
  height: number,
): PixelRect | null {
  // Starts inside out, so the first visible pixel sets all four edges; `right` stays -1 if there
  // is none.
  let [left, right, top, bottom] = [width, -1, height, -1]
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      if (rgba[(y * width + x) * 4 + 3] <= FAINT_ALPHA) continue
      left = Math.min(left, x)
      right = Math.max(right, x)
      top = Math.min(top, y)
      // Rows are visited downwards, so the latest visible one is the lowest without a comparison.
      bottom = y
    }
  }
  // Both edges belong to the content, hence the 1: columns 3 to 7 are 5 wide.
  return right < 0 ? null : { x: left, y: top, w: right - left + 1, h: bottom - top + 1 }
}
