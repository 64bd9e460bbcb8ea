import { type Size, readPixels } from '../../imagePixels'
import { DISC_PICTURE_SIDE, type PieceDisc, detectPieceDisc } from '../../pieceDisc'
import type { SkinExt } from '../localSkin'
import { addPieceShadow } from './bakedShadow'
import { processBoardImage } from './boardImage'
import type { OperationArguments, OperationName, OperationResult } from './skinImageOperations'
import { processSpriteSheet, processSquareImage } from './squareImage'
import { makeThumbnail } from './thumbnail'
import { Workbench, decodeImage, encodeImage } from './workbench'

/** Runs in a worker as well as on the page. */

const operations: {
  [Name in OperationName]: (...args: OperationArguments<Name>) => Promise<OperationResult<Name>>
} = {
  canEncodeWebp,
  processSquareImage,
  processSpriteSheet,
  processBoardImage,
  makeThumbnail,
  reencode,
  imageSize,
  pieceDiscOfBlob,
  addPieceShadow,
}

export async function runOperation<Name extends OperationName>(
  name: Name,
  args: OperationArguments<Name>,
): Promise<OperationResult<Name>> {
  if (!Object.hasOwn(operations, name)) throw new Error(`unknown op ${name}`)
  return operations[name](...args)
}

let encodesWebp: Promise<boolean> | undefined

function canEncodeWebp(): Promise<boolean> {
  encodesWebp ??= Workbench.use(async (bench) => {
    const pen = bench.pen({ width: 2, height: 2 })
    pen.fillRect(0, 0, 1, 1)
    // Browsers that can't answer with another format.
    return (await encodeImage(pen, 'webp')).type === 'image/webp'
  })
  return encodesWebp
}

function reencode(blob: Blob, ext: SkinExt): Promise<Blob> {
  return Workbench.use(async (bench) => {
    const picture = await bench.decode(blob)
    const pen = bench.pen(picture)
    pen.drawImage(picture, 0, 0)
    return encodeImage(pen, ext)
  })
}

async function imageSize(blob: Blob): Promise<Size> {
  const picture = await decodeImage(blob)
  const { width, height } = picture
  if ('close' in picture) picture.close()
  return { width, height }
}

function pieceDiscOfBlob(blob: Blob): Promise<PieceDisc | null> {
  return Workbench.use(async (bench) => {
    const size = { width: DISC_PICTURE_SIDE, height: DISC_PICTURE_SIDE }
    const { data, width, height } = readPixels(await bench.decode(blob), size)
    return detectPieceDisc(data, width, height)
  })
}
