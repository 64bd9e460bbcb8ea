import { roundTo } from '@/core/numbers'
import type { GridEdges } from '@/core/grid/detectBoardGrid'
import type { SkinParams } from '@/services/skinRecord'
import { REFERENCE_BOARD_HEIGHT, REFERENCE_BOARD_WIDTH } from '../../geometry'
import type { Size } from '../../imagePixels'
import { BOARD_IMAGE_MAX } from './sizing'

/** The part of a picture that becomes the board; it may reach outside. */
export interface BoardFrame extends Size {
  x: number
  y: number
  /** The picture ends too close to the lines: pieces on the outer ones need more room. */
  padded: boolean
}

const RATIO = REFERENCE_BOARD_WIDTH / REFERENCE_BOARD_HEIGHT

/** The largest frame in a board's proportions whose middle is that of the lines. */
export function boardFrame(
  { left, right, top, bottom }: GridEdges,
  pictureWidth: number,
  pictureHeight: number,
): BoardFrame {
  const middleX = (left + right) / 2 + 0.5
  const middleY = (top + bottom) / 2 + 0.5
  const roomX = Math.max(0, Math.min(middleX, pictureWidth - middleX))
  const roomY = Math.max(0, Math.min(middleY, pictureHeight - middleY))
  const inside = Math.min(2 * roomX, 2 * roomY * RATIO)
  // Half a square on each side.
  const needed = Math.max(((right - left) * 9) / 8, ((bottom - top) * 10 * RATIO) / 9)
  const width = Math.max(inside, needed)
  const height = width / RATIO
  return {
    x: middleX - width / 2,
    y: middleY - height / 2,
    width,
    height,
    padded: inside < needed,
  }
}

export function boardOutputSize(frameWidth: number, max = BOARD_IMAGE_MAX): Size {
  const width = Math.max(10, Math.floor(Math.min(max, frameWidth) / 10) * 10)
  return { width, height: Math.round(width / RATIO) }
}

/** Where the lines lie on the board that is cut along the frame. */
export function paramsFromGrid(grid: GridEdges, frame: BoardFrame): SkinParams {
  const scale = REFERENCE_BOARD_WIDTH / frame.width
  const corners = {
    left: (grid.left + 0.5 - frame.x) * scale,
    right: (grid.right + 0.5 - frame.x) * scale,
    top: (grid.top + 0.5 - frame.y) * scale,
    bottom: (grid.bottom + 0.5 - frame.y) * scale,
  }
  return paramsFromCorners(corners, { pieceScale: 1 })
}

/** The outermost lines on the reference board. */
export function gridFromParams({
  offsetX,
  offsetY,
  gridWidth,
  gridHeight,
}: Record<'offsetX' | 'offsetY' | 'gridWidth' | 'gridHeight', number>): GridEdges {
  return {
    left: offsetX,
    right: offsetX + 8 * gridWidth,
    top: offsetY,
    bottom: offsetY + 9 * gridHeight,
  }
}

/** Of measures that are rounded to two decimals. A skin's 0 means that it names no place. */
const SMALLEST_OFFSET = 0.01

/** The skin's parameters with its lines moved to these corners; they keep a distance of one pixel at least. */
export function paramsFromCorners(
  { left, right, top, bottom }: GridEdges,
  base: SkinParams = {},
): SkinParams {
  return {
    ...base,
    offsetX: roundTo(left, 2) || SMALLEST_OFFSET,
    offsetY: roundTo(top, 2) || SMALLEST_OFFSET,
    gridWidth: roundTo((Math.max(right, left + 8) - left) / 8, 2),
    gridHeight: roundTo((Math.max(bottom, top + 9) - top) / 9, 2),
  }
}
