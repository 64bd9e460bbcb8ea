/*
 * Decodes blobs, draws and shrinks them on canvases and encodes the result. A task passed to
 * Workbench.use gets a bench that notes the bitmaps and canvases it hands out, and frees them when
 * the task settles. Nothing drawable may therefore leave the task: encode it or read its pixels
 * first.
 */
import { type Pen, type Size, createPen, releaseCanvas } from '../../imagePixels'
import { loadImage } from '../../loadImage'
import type { SkinExt } from '../localSkin'
import { type PixelRect, halvingSteps } from './sizing'

/** What can be drawn, and knows its size. */
export type Drawable = ImageBitmap | HTMLImageElement | HTMLCanvasElement | OffscreenCanvas

const WEBP_QUALITY = 0.92
/** Phones make no larger canvas, but take larger photos. */
const MAX_CANVAS_PIXELS = 4096 * 4096

/** Lends decoded pictures and canvases for one task, and frees their memory after it. */
export class Workbench {
  private readonly bitmaps: ImageBitmap[] = []
  private readonly pens: Pen[] = []

  static async use<Result>(task: (bench: Workbench) => Promise<Result>): Promise<Result> {
    const bench = new Workbench()
    try {
      // Without await the finally block would run while the task is still drawing.
      return await task(bench)
    } finally {
      for (const bitmap of bench.bitmaps) bitmap.close()
      for (const pen of bench.pens) releaseCanvas(pen.canvas)
    }
  }

  /** A picture that fits on a canvas. */
  async decode(blob: Blob): Promise<Drawable> {
    const picture = await decodeImage(blob)
    if ('close' in picture) this.bitmaps.push(picture)
    const { width, height } = picture
    // Both sides shrink by the root of the pixel ratio, which keeps the proportions. 8000 by 6000
    // gives about 0.591, so 4729 by 3547; rounding down keeps the product under the limit.
    const scale = Math.sqrt(MAX_CANVAS_PIXELS / (width * height))
    if (scale >= 1) return picture
    const pen = this.pen({ width: Math.floor(width * scale), height: Math.floor(height * scale) })
    pen.drawImage(picture, 0, 0, pen.canvas.width, pen.canvas.height)
    return pen.canvas
  }

  /** Draws on a new canvas; it has one pixel at least. */
  pen({ width, height }: Size): Pen {
    const pen = createPen({
      width: Math.max(1, Math.round(width)),
      height: Math.max(1, Math.round(height)),
    })
    pen.imageSmoothingQuality = 'high'
    this.pens.push(pen)
    return pen
  }

  /** Scales a picture, or a part of it, down. */
  downscale(picture: Drawable, { width, height }: Size, part = wholeOf(picture)): Pen {
    const { x, y, w, h } = part
    const [first, ...smaller] = halvingSteps(w, h, width, height)
    let pen = this.pen(first)
    pen.drawImage(picture, x, y, w, h, 0, 0, pen.canvas.width, pen.canvas.height)
    // Each round draws from the canvas before it, not from the source, so a strong reduction is
    // spread over several steps. The canvases in between stay on the bench until the task ends.
    for (const size of smaller) {
      const next = this.pen(size)
      next.drawImage(pen.canvas, 0, 0, next.canvas.width, next.canvas.height)
      pen = next
    }
    return pen
  }
}

export function wholeOf({ width, height }: Size): PixelRect {
  return { x: 0, y: 0, w: width, h: height }
}

export async function decodeImage(blob: Blob): Promise<ImageBitmap | HTMLImageElement> {
  try {
    return 'createImageBitmap' in globalThis
      ? await createImageBitmap(blob)
      : await loadFromBlob(blob)
  } catch (cause) {
    throw new Error('图片解码失败', { cause })
  }
}

export async function loadFromBlob(blob: Blob): Promise<HTMLImageElement> {
  const url = URL.createObjectURL(blob)
  try {
    return await loadImage(url)
  } finally {
    // Revoked on failure too; the await above keeps the address valid until loading settles.
    URL.revokeObjectURL(url)
  }
}

export async function encodeImage(
  { canvas }: Pen,
  ext: SkinExt,
  quality = WEBP_QUALITY,
): Promise<Blob> {
  // A browser that can't encode this type answers with PNG instead of failing, so the blob's own
  // type tells what came out.
  const type = `image/${ext}`
  const blob =
    'convertToBlob' in canvas
      ? await canvas.convertToBlob({ type, quality })
      : await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, quality))
  if (!blob) throw new Error('toBlob 失败')
  return blob
}
