import type { SkinDescriptor } from '@/services/skinRecord'
import { type FractionRect, isUnitRect, roundFraction } from '../fractionRect'
import { type BoardContentBox, type BoardGeometry, REFERENCE_BOARD_WIDTH } from '../geometry'

export { sanitizeBoardCrop as normalizeBoardCropMap } from '@/stores/settings/boardCrop'

/** A visible edge this close to the border lies on it. */
const EDGE_SNAP = 0.02

const WHOLE: Readonly<FractionRect> = Object.freeze({ x0: 0, y0: 0, x1: 1, y1: 1 })

/** Whether a board's picture is trimmed and enlarged or shown as it is. */
export type BoardCropMode = 'crop' | 'original'

/** Arguments of a canvas's `drawImage`: a part of the picture and where it goes. */
export interface DrawRects {
  sx: number
  sy: number
  sw: number
  sh: number
  dx: number
  dy: number
  dw: number
  dh: number
}

export function boardCropMode(
  boardCrop: Readonly<Record<string, string>> | null | undefined,
  skin: Partial<Pick<SkinDescriptor, 'name'>> | null | undefined,
): BoardCropMode {
  const name = String(skin?.name ?? '')
  return name && boardCrop?.[name] === 'original' ? 'original' : 'crop'
}

/** The window's parts beyond the picture stay empty; null when nothing of the picture is left. */
export function cropDrawRects(
  imageCrop: FractionRect,
  imageWidth: number,
  imageHeight: number,
  width: number,
  height: number,
): DrawRects | null {
  const columns = cropSpan(imageCrop.x0, imageCrop.x1, imageWidth, width)
  const rows = cropSpan(imageCrop.y0, imageCrop.y1, imageHeight, height)
  if (!columns || !rows) return null
  return {
    sx: columns.source,
    sy: rows.source,
    sw: columns.sourceSize,
    sh: rows.sourceSize,
    dx: columns.target,
    dy: rows.target,
    dw: columns.targetSize,
    dh: rows.targetSize,
  }
}

function cropSpan(start: number, end: number, imageSize: number, size: number) {
  const first = start * imageSize
  const last = end * imageSize
  if (!(last > first)) return null

  const scale = size / (last - first)
  const source = Math.max(0, first)
  const sourceSize = Math.min(last, imageSize) - source
  if (!(sourceSize > 0)) return null
  return {
    source,
    sourceSize,
    target: (source - first) * scale,
    targetSize: sourceSize * scale,
  }
}

/** Places a whole picture in a clipping frame so that only the window shows. */
export function cropImageStyle({ x0, y0, x1, y1 }: FractionRect) {
  return {
    left: `${(-x0 / (x1 - x0)) * 100}%`,
    top: `${(-y0 / (y1 - y0)) * 100}%`,
    width: `${100 / (x1 - x0)}%`,
    height: `${100 / (y1 - y0)}%`,
    right: 'auto',
    bottom: 'auto',
  }
}

/** The part of the drawn board that shows the picture's content. */
export function visibleBoardBox(
  box: BoardContentBox | null | undefined,
  imageCrop: FractionRect | null = null,
  mirror = false,
): FractionRect {
  if (!isUnitRect(box)) return { ...WHOLE }

  const visible = boardOutline(box, imageCrop)
  const x0 = snapStart(mirror ? 1 - visible.x1 : visible.x0)
  const x1 = snapEnd(mirror ? 1 - visible.x0 : visible.x1)
  const y0 = snapStart(visible.y0)
  const y1 = snapEnd(visible.y1)
  return x0 < x1 && y0 < y1 ? { x0, y0, x1, y1 } : { ...WHOLE }
}

/** Where the board ends in its picture, to the pixel, for what has to join it. */
export function boardOutline(
  { edges, ...box }: BoardContentBox,
  imageCrop: FractionRect | null = null,
): FractionRect {
  return withinCrop(isUnitRect(edges) ? edges : box, imageCrop)
}

function withinCrop(box: FractionRect, crop: FractionRect | null): FractionRect {
  const width = crop ? crop.x1 - crop.x0 : 0
  const height = crop ? crop.y1 - crop.y0 : 0
  if (!crop || !(width > 0 && height > 0)) return box
  return {
    x0: (box.x0 - crop.x0) / width,
    y0: (box.y0 - crop.y0) / height,
    x1: (box.x1 - crop.x0) / width,
    y1: (box.y1 - crop.y0) / height,
  }
}

function snapStart(position: number): number {
  return position < EDGE_SNAP ? 0 : Math.min(1, roundFraction(position))
}

function snapEnd(position: number): number {
  return position > 1 - EDGE_SNAP ? 1 : Math.max(0, roundFraction(position))
}

/** Where the pieces on the leftmost line begin, as a fraction of the board's width. */
export function pieceLeftFraction(geometry: BoardGeometry | null | undefined): number {
  if (!geometry) return 0
  const { offsetX, gridWidth, pieceWidth } = geometry
  const left = Math.min(offsetX, offsetX + 8 * gridWidth) - pieceWidth / 2
  return Number.isFinite(left) ? roundFraction(left / REFERENCE_BOARD_WIDTH) : 0
}
