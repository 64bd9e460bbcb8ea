/*
 * Answers questions about a complete picture and re-encodes it, without cropping. Work that needs
 * a canvas borrows a workbench for one task; reading the size decodes directly and frees the
 * bitmap itself.
 */
import { type Size, readPixels } from '../../imagePixels'
import { DISC_PICTURE_SIDE, type PieceDisc, detectPieceDisc } from '../../pieceDisc'
import type { SkinExt } from '../localSkin'
import { Workbench, decodeImage, encodeImage } from './workbench'

let encodesWebp: Promise<boolean> | undefined

export function canEncodeWebp(): Promise<boolean> {
  // The promise is kept, not its result, so calls made during the first test share it.
  encodesWebp ??= Workbench.use(async (bench) => {
    const pen = bench.pen({ width: 2, height: 2 })
    pen.fillRect(0, 0, 1, 1)
    // Browsers that can't answer with another format.
    return (await encodeImage(pen, 'webp')).type === 'image/webp'
  })
  return encodesWebp
}

export function reencode(blob: Blob, ext: SkinExt): Promise<Blob> {
  return Workbench.use(async (bench) => {
    const picture = await bench.decode(blob)
    // A picture too large for a canvas arrives scaled down, so the result can have fewer pixels
    // than the blob.
    const pen = bench.pen(picture)
    pen.drawImage(picture, 0, 0)
    return encodeImage(pen, ext)
  })
}

export async function imageSize(blob: Blob): Promise<Size> {
  const picture = await decodeImage(blob)
  // Read before closing: a closed bitmap reports 0 by 0.
  const { width, height } = picture
  if ('close' in picture) picture.close()
  return { width, height }
}

export function pieceDiscOfBlob(blob: Blob): Promise<PieceDisc | null> {
  return Workbench.use(async (bench) => {
    const size = { width: DISC_PICTURE_SIDE, height: DISC_PICTURE_SIDE }
    const { data, width, height } = readPixels(await bench.decode(blob), size)
    return detectPieceDisc(data, width, height)
  })
}
