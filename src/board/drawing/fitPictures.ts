import type { BoardImages } from '../boardImages'
import { type BoardGeometry, REFERENCE_BOARD_WIDTH } from '../geometry'
import { type Picture, pictureSize } from '../imagePixels'
import { BOARD_ASSET_NAMES } from '../skins/skinAssets'
import { RENDER_SCALE } from './boardStage'

/**
 * Pixels for each reference pixel that pictures need on a board so many pixels of the screen wide. Where a canvas is
 * shown at less than half its size, browsers mix two of its pixels for one of the screen's and skip the others: thin
 * lines survive only in pictures without details as narrow as that gap.
 */
export function pictureScale(boardWidth: number): number {
  const canvasPixels = (REFERENCE_BOARD_WIDTH * RENDER_SCALE) / boardWidth
  const isSkipping = boardWidth > 0 && canvasPixels > 2
  return isSkipping ? RENDER_SCALE / (canvasPixels - 1) : RENDER_SCALE
}

/** Brings the pictures down to the size at which they are drawn, once and carefully; frames then only copy them. */
export function fitPictures(
  images: BoardImages,
  geometry: BoardGeometry,
  scale: number,
): BoardImages {
  const { imageCrop, pieceWidth, imageScale } = geometry
  const visibleShare = imageCrop ? imageCrop.x1 - imageCrop.x0 : 1
  const widthOf = (name: string) => {
    if (name.startsWith('board')) return REFERENCE_BOARD_WIDTH / visibleShare
    return isMark(name) ? pieceWidth : pieceWidth * imageScale
  }
  return new Map(
    [...images].map(([name, image]) => [name, shrink(image, Math.ceil(widthOf(name) * scale))]),
  )
}

function isMark(name: string): boolean {
  return BOARD_ASSET_NAMES.some((mark) => mark === name)
}

/** Pictures come one after the other, and each that comes has all of them fitted anew. */
const fitted = new WeakMap<Picture, HTMLCanvasElement>()

function shrink(image: Picture, width: number): Picture {
  const own = pictureSize(image)
  if (width < 1 || width >= own.width) return image
  const known = fitted.get(image)
  if (known?.width === width) return known
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = Math.round((own.height * width) / own.width)
  const pen = canvas.getContext('2d')
  if (!pen) return image
  pen.imageSmoothingQuality = 'high'
  pen.drawImage(image, 0, 0, canvas.width, canvas.height)
  fitted.set(image, canvas)
  return canvas
}
