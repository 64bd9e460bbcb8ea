import { clamp, isFiniteNumber } from '@/core/numbers'
import type { FractionRect } from '@/board/fractionRect'

/** Width of the bar as a share of the board's. */
export const EVAL_BAR_WIDTH = 0.025

const WHOLE_PICTURE: FractionRect = { x0: 0, y0: 0, x1: 1, y1: 1 }

/** Where the bar stands beside the board; all in shares of the board's picture. */
export interface EvalBarReservation {
  /** The picture's own empty edge has room for the bar. */
  inside: boolean
  /** What must be kept free beside the picture. */
  reserve: number
  left: number
  top: number
  height: number
}

export function evalBarReserve(
  box: FractionRect | null,
  pieceLeft: number | undefined,
): EvalBarReservation {
  const { x0, y0, y1 } = box && isDrawn(box) ? box : WHOLE_PICTURE
  const boardLeft = clamp(x0, 0, 1)
  const contentLeft = isFiniteNumber(pieceLeft)
    ? Math.min(boardLeft, Math.max(0, pieceLeft))
    : boardLeft
  const inside = contentLeft >= EVAL_BAR_WIDTH
  const top = Math.max(0, y0)
  return {
    inside,
    reserve: inside ? 0 : EVAL_BAR_WIDTH - contentLeft,
    left: contentLeft - EVAL_BAR_WIDTH,
    top,
    height: Math.min(1, y1) - top,
  }
}

function isDrawn({ x0, y0, x1, y1 }: FractionRect): boolean {
  return [x0, y0, x1, y1].every(isFiniteNumber) && x1 > x0 && y1 > y0
}
