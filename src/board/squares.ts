import { BOARD_FILES, BOARD_ROWS, isOnBoard } from '@/core/board/position'
import type { BoardView } from '@/core/game/storedGame'
import type { Point } from '@/core/types'
import type { BoardGeometry } from './geometry'

/** A place in pixels of the reference board, unlike a `Point`, which is a square. */
export interface Spot {
  x: number
  y: number
}

/** Where a square is shown; the same turn leads back. A piece on its way stands between squares. */
export function getFlippedPos([x, y]: Point, { flipBoard, flipHorizontal }: BoardView): Point {
  const isMirrored = flipBoard !== flipHorizontal
  return [isMirrored ? BOARD_FILES - 1 - x : x, flipBoard ? BOARD_ROWS - 1 - y : y]
}

export function squareCenter(square: Point, geometry: BoardGeometry, view: BoardView): Spot {
  const [x, y] = getFlippedPos(square, view)
  return {
    x: x * geometry.gridWidth + geometry.offsetX,
    y: y * geometry.gridHeight + geometry.offsetY,
  }
}

/**
 * The displayed square under a spot. A cell begins half a piece before its lines, whatever piece size the user
 * chose: else a tap beside the middle of a large piece would take its neighbour.
 */
export function hitDisplayedSquare(
  { x, y }: Spot,
  geometry: BoardGeometry,
  pieceScaleRate: number,
): Point | null {
  const reach = (geometry.pieceWidth / pieceScaleRate) * 50
  const file = Math.floor((x - geometry.offsetX + reach) / geometry.gridWidth)
  const row = Math.floor((y - geometry.offsetY + reach) / geometry.gridHeight)
  return isOnBoard(file, row) ? [file, row] : null
}

export function isSameSquare(a: Point | null, b: Point | null): boolean {
  if (!a || !b) return a === b
  return a[0] === b[0] && a[1] === b[1]
}
