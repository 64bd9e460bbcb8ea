/*
 * Makes a PNG preview of a picture on one workbench: decode, cut, scale down, encode.
 */
import { fitThumbnailSize } from '../contentBox'
import type { ThumbnailOptions } from './skinImageOperations'
import { cutMasked } from './squareImage'
import { Workbench, encodeImage, wholeOf } from './workbench'

const THUMBNAIL_SIDE = 160

export function makeThumbnail(
  blob: Blob,
  { max = THUMBNAIL_SIDE, crop = null, mask = null }: ThumbnailOptions = {},
): Promise<Blob> {
  return Workbench.use(async (bench) => {
    const picture = await bench.decode(blob)
    const part = crop ?? wholeOf(picture)
    const { canvas } = cutMasked(bench, picture, part, mask)
    // The size follows the cut part, not the whole picture. Encoding belongs inside the task, as
    // its canvases are released afterwards.
    return encodeImage(bench.downscale(canvas, fitThumbnailSize(part.w, part.h, max)), 'png')
  })
}
