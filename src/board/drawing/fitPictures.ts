import type { BoardImages } from '../boardImages'
import type { BoardGeometry } from '../geometry'
import { type Picture, pictureSize } from '../imagePixels'
import { halvingSteps } from '../skins/images/sizing'
import { BOARD_ASSET_NAMES } from '../skins/skinAssets'

/**
 * Brings the pieces and marks down to the size at which they are drawn, once and carefully; frames then only copy them.
 * `scale` is the number of canvas pixels for each reference pixel.
 */
export function fitPictures(
  images: BoardImages,
  { pieceWidth, imageScale }: BoardGeometry,
  scale: number,
): BoardImages {
  // No fraction counts that only comes from a division.
  const pixels = (width: number) => Math.ceil(width * scale - 0.001)
  const fit = (name: string, image: Picture) => {
    if (name.startsWith('board')) return image
    return shrink(image, pixels(isMark(name) ? pieceWidth : pieceWidth * imageScale))
  }
  return new Map([...images].map(([name, image]) => [name, fit(name, image)]))
}

function isMark(name: string): boolean {
  return BOARD_ASSET_NAMES.some((mark) => mark === name)
}

/** Pictures come one after the other, and each that comes has all of them fitted anew. */
const fitted = new WeakMap<Picture, Picture>()

function shrink(image: Picture, width: number): Picture {
  const own = pictureSize(image)
  if (width < 1 || width >= own.width) return image
  const known = fitted.get(image)
  if (known?.width === width) return known
  const height = Math.round((own.height * width) / own.width)
  let picture = image
  for (const size of halvingSteps(own.width, own.height, width, height)) {
    const canvas = document.createElement('canvas')
    Object.assign(canvas, size)
    const pen = canvas.getContext('2d')
    if (!pen) return image
    pen.imageSmoothingQuality = 'high'
    pen.drawImage(picture, 0, 0, size.width, size.height)
    picture = canvas
  }
  fitted.set(image, picture)
  return picture
}
