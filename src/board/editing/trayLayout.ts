import { clamp } from '@/core/numbers'
import { EDIT_IMAGE_HEIGHT } from '../boardSize'
import type { FractionRect } from '../fractionRect'
import { type BoardGeometry, REFERENCE_BOARD_HEIGHT, REFERENCE_BOARD_WIDTH } from '../geometry'
import type { Spot } from '../squares'

export type TraySlot = [column: number, row: number]

/** Places in the tray, in reference pixels. */
export interface TrayLayout {
  x0: number
  x1: number
  top: number
  bottom: number
  width: number
  height: number
  /** Its width as a share of the whole board's. */
  scale: number
  padX: number
  /** Room beside the slots. */
  sideWidth: number
  slotWidth: number
  cols: number
  /** Red above black. */
  rowCenterY: readonly [number, number]
  /** Size of its pieces as a share of those on the board. */
  pieceScale: number
}

const SIDE_WIDTH = 116
const PAD_X = 8
const ROW_DISTANCE = 58

/** Fits the tray to the part of the picture that shows board. */
export function trayLayoutOf(
  visibleBoard: FractionRect,
  geometry: BoardGeometry,
  cols: number,
): TrayLayout {
  const { x0, x1 } = traySides(visibleBoard)
  const top = trayTop(visibleBoard, geometry)
  const width = x1 - x0
  const scale = width / REFERENCE_BOARD_WIDTH
  const sideWidth = SIDE_WIDTH * scale
  const slotWidth = (width - sideWidth - 2 * PAD_X) / cols
  const middle = (top + EDIT_IMAGE_HEIGHT) / 2
  return {
    x0,
    x1,
    top,
    bottom: EDIT_IMAGE_HEIGHT,
    width,
    height: EDIT_IMAGE_HEIGHT - top,
    scale,
    padX: PAD_X,
    sideWidth,
    slotWidth,
    cols,
    rowCenterY: [middle - ROW_DISTANCE / 2, middle + ROW_DISTANCE / 2],
    pieceScale: Math.min(1, slotWidth / geometry.pieceWidth),
  }
}

function traySides({ x0, x1 }: FractionRect): { x0: number; x1: number } {
  if (x1 - x0 < 0.5) return { x0: 0, x1: REFERENCE_BOARD_WIDTH }
  return {
    x0: clamp(x0, 0, 1) * REFERENCE_BOARD_WIDTH,
    x1: clamp(x1, 0, 1) * REFERENCE_BOARD_WIDTH,
  }
}

/** Under a picture that ends early, but never over the pieces of the last line. */
function trayTop({ y1 }: FractionRect, geometry: BoardGeometry): number {
  if (y1 <= 0.5 || y1 >= 1) return REFERENCE_BOARD_HEIGHT
  const lastPieces = geometry.offsetY + 9 * geometry.gridHeight + geometry.pieceWidth / 2
  return Math.min(REFERENCE_BOARD_HEIGHT, Math.max(y1 * REFERENCE_BOARD_HEIGHT, lastPieces))
}

export function traySlotCenter([column, row]: TraySlot, layout: TrayLayout): Spot {
  return {
    x: layout.x0 + layout.padX + layout.slotWidth * (column + 0.5),
    y: layout.rowCenterY[row],
  }
}

export function hitTraySlot({ x, y }: Spot, layout: TrayLayout): TraySlot | null {
  const column = Math.floor((x - layout.x0 - layout.padX) / layout.slotWidth)
  if (y < layout.top || y > layout.bottom || column < 0 || column >= layout.cols) return null
  const [redY, blackY] = layout.rowCenterY
  return [column, y < (redY + blackY) / 2 ? 0 : 1]
}
