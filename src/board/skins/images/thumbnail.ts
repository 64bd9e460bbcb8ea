import { fitThumbnailSize } from '../contentBox'
import type { ThumbnailOptions } from './skinImageOperations'
import { cutMasked } from './squareImage'
import { Workbench, encodeImage } from './workbench'

const THUMBNAIL_SIDE = 160

export function makeThumbnail(
  blob: Blob,
  { max = THUMBNAIL_SIDE, crop = null, mask = null }: ThumbnailOptions = {},
): Promise<Blob> {
  return Workbench.use(async (bench) => {
    const picture = await bench.decode(blob)
    const part = crop ?? { x: 0, y: 0, w: picture.width, h: picture.height }
    const { canvas } = cutMasked(bench, picture, part, mask)
    const whole = { x: 0, y: 0, w: canvas.width, h: canvas.height }
    return encodeImage(bench.downscale(canvas, whole, fitThumbnailSize(part.w, part.h, max)), 'png')
  })
}
