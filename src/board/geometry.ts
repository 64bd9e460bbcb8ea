import { clamp, isFiniteNumber, readNumber } from '@/core/numbers'
import type { SkinDescriptor, SkinParams } from '@/services/skinRecord'
import { type FractionRect, isUnitRect } from './fractionRect'

/** Every length of a skin is measured on a board of this size, however large it is shown. */
export const REFERENCE_BOARD_WIDTH = 500
export const REFERENCE_BOARD_HEIGHT = 550

/** Used where a skin gives no value. */
export const DEFAULT_BOARD_PARAMS = Object.freeze({
  gridWidth: 54,
  gridHeight: 54,
  offsetX: 33,
  offsetY: 33,
  pieceWidth: 50,
  pieceScale: 1,
})

export const PIECE_IMAGE_OFFSET_MAX = 0.15
export const PIECE_IMAGE_SCALE_MAX = 1.6

/** When a board picture is trimmed, this much room stays around the pieces on the outer lines. */
export const CROP_PIECE_MARGIN = 2
/** A board picture is only trimmed if that makes the board larger by at least this share. */
export const MIN_CROP_GAIN = 0.03

/** Size and place of a piece's picture, in multiples of the piece width. */
export interface PiecePlacement {
  imageScale: number
  imageDx: number
  imageDy: number
}

/** Where lines and pieces stand on the reference board. */
export interface BoardGeometry extends PiecePlacement {
  offsetX: number
  offsetY: number
  gridWidth: number
  gridHeight: number
  pieceWidth: number
  /** The part of the board picture that fills the board; absent when all of it does. */
  imageCrop?: FractionRect
  /** How much larger the trim makes the board. */
  gain?: number
}

/** Opaque part of a board picture. */
export interface BoardContentBox extends FractionRect {
  /** The opaque part together with a half-transparent border line. */
  edges?: FractionRect
}

/** Part of the reference board that is enlarged to fill it. */
export interface CropWindow {
  x: number
  y: number
  w: number
  h: number
  gain: number
}

export interface PieceImageBox {
  x: number
  y: number
  size: number
  cx: number
  cy: number
}

type SkinGeometry = Pick<SkinDescriptor, 'params'> | null | undefined

/** `pieceScaleRate` is the user's piece size in percent. */
export function boardLayout(
  boardSkin: SkinGeometry,
  pieceSkin: SkinGeometry,
  pieceScaleRate: number,
  contentBox: BoardContentBox | null = null,
): BoardGeometry {
  const board = boardSkin?.params ?? {}
  const pieces = pieceSkin?.params ?? {}
  const pieceScale = (lengthOf(board, 'pieceScale') * pieceScaleRate) / 100
  const geometry: BoardGeometry = {
    offsetX: lengthOf(board, 'offsetX'),
    offsetY: lengthOf(board, 'offsetY'),
    gridWidth: lengthOf(board, 'gridWidth'),
    gridHeight: lengthOf(board, 'gridHeight'),
    pieceWidth: lengthOf(pieces, 'pieceWidth') * pieceScale,
    ...normalizePiecePlacement(pieces),
  }
  const crop = zoomCrop(contentBox, geometry)
  return crop ? cropSkinParams(geometry, crop) : geometry
}

/** A 0 in a skin means that the value is missing. */
function lengthOf(params: SkinParams, key: keyof typeof DEFAULT_BOARD_PARAMS): number {
  return readNumber(params[key]) || DEFAULT_BOARD_PARAMS[key]
}

export function normalizePiecePlacement(params: SkinParams | null | undefined): PiecePlacement {
  const { imageScale, imageDx, imageDy } = params ?? {}
  return {
    imageScale: isFiniteNumber(imageScale) ? clamp(imageScale, 1, PIECE_IMAGE_SCALE_MAX) : 1,
    imageDx: normalizeImageOffset(imageDx),
    imageDy: normalizeImageOffset(imageDy),
  }
}

function normalizeImageOffset(value: unknown): number {
  return isFiniteNumber(value) ? clamp(value, -PIECE_IMAGE_OFFSET_MAX, PIECE_IMAGE_OFFSET_MAX) : 0
}

/** The square into which the picture of a piece on (cx, cy) is drawn. */
export function pieceImageBox(
  cx: number,
  cy: number,
  { pieceWidth, imageScale, imageDx, imageDy }: Pick<BoardGeometry, 'pieceWidth'> & PiecePlacement,
): PieceImageBox {
  const size = pieceWidth * imageScale
  const imageCx = cx + imageDx * pieceWidth
  const imageCy = cy + imageDy * pieceWidth
  return { x: imageCx - size / 2, y: imageCy - size / 2, size, cx: imageCx, cy: imageCy }
}

/**
 * The window that holds the picture's content and every piece, in the proportions of the board. It may reach beyond
 * the picture. Null when trimming gains too little.
 */
export function zoomCrop(
  box: FractionRect | null | undefined,
  geometry: BoardGeometry | null | undefined,
): CropWindow | null {
  if (!geometry || !isUnitRect(box)) return null

  const columns = reachOf(geometry.offsetX, geometry.gridWidth * 8, geometry.pieceWidth)
  const rows = reachOf(geometry.offsetY, geometry.gridHeight * 9, geometry.pieceWidth)
  const left = Math.min(
    box.x0 * REFERENCE_BOARD_WIDTH,
    clamp(columns.start, 0, REFERENCE_BOARD_WIDTH),
  )
  const right = Math.max(
    box.x1 * REFERENCE_BOARD_WIDTH,
    clamp(columns.end, 0, REFERENCE_BOARD_WIDTH),
  )
  const top = Math.min(
    box.y0 * REFERENCE_BOARD_HEIGHT,
    clamp(rows.start, 0, REFERENCE_BOARD_HEIGHT),
  )
  const bottom = Math.max(
    box.y1 * REFERENCE_BOARD_HEIGHT,
    clamp(rows.end, 0, REFERENCE_BOARD_HEIGHT),
  )
  const contentWidth = right - left
  const contentHeight = bottom - top
  if (!(contentWidth > 0 && contentHeight > 0)) return null

  const ratio = REFERENCE_BOARD_WIDTH / REFERENCE_BOARD_HEIGHT
  const w = Math.max(contentWidth, contentHeight * ratio)
  const h = Math.max(contentHeight, contentWidth / ratio)
  const gain = REFERENCE_BOARD_WIDTH / w - 1
  if (gain < MIN_CROP_GAIN) return null
  return { x: left - (w - contentWidth) / 2, y: top - (h - contentHeight) / 2, w, h, gain }
}

/** How far pieces on the outer lines reach along one side; a skin may count its lines backwards. */
function reachOf(
  offset: number,
  extent: number,
  pieceWidth: number,
): { start: number; end: number } {
  const margin = pieceWidth / 2 + CROP_PIECE_MARGIN
  return {
    start: Math.min(offset, offset + extent) - margin,
    end: Math.max(offset, offset + extent) + margin,
  }
}

/** The geometry after the crop window has been enlarged to the whole reference board. */
export function cropSkinParams(geometry: BoardGeometry, crop: CropWindow): BoardGeometry {
  const zoom = REFERENCE_BOARD_WIDTH / crop.w
  return {
    ...geometry,
    offsetX: (geometry.offsetX - crop.x) * zoom,
    offsetY: (geometry.offsetY - crop.y) * zoom,
    gridWidth: geometry.gridWidth * zoom,
    gridHeight: geometry.gridHeight * zoom,
    pieceWidth: geometry.pieceWidth * zoom,
    imageCrop: {
      x0: crop.x / REFERENCE_BOARD_WIDTH,
      y0: crop.y / REFERENCE_BOARD_HEIGHT,
      x1: (crop.x + crop.w) / REFERENCE_BOARD_WIDTH,
      y1: (crop.y + crop.h) / REFERENCE_BOARD_HEIGHT,
    },
    gain: crop.gain,
  }
}
