import { BOARD_FILES, BOARD_POINTS, isOnBoard } from '@/core/board/position'
import type { Point } from '@/core/types'

const ORTHOGONALS: readonly Point[] = [
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
]

const DIAGONALS: readonly Point[] = [
  [1, 1],
  [1, -1],
  [-1, 1],
  [-1, -1],
]

/** A target, and the point on the way there that must be empty. */
export interface JumpStep {
  over: number
  to: number
}

export function toIndex([x, y]: Point): number {
  return y * BOARD_FILES + x
}

export function toPoint(index: number): Point {
  return [index % BOARD_FILES, Math.floor(index / BOARD_FILES)]
}

function forEveryPoint<Steps>(listSteps: (point: Point) => Steps): readonly Steps[] {
  return Array.from({ length: BOARD_POINTS }, (_, index) => listSteps(toPoint(index)))
}

export function walkLine([x, y]: Point, [dx, dy]: Point, length = Infinity): number[] {
  const line: number[] = []
  for (let step = 1; step <= length && isOnBoard(x + dx * step, y + dy * step); step++) {
    line.push(toIndex([x + dx * step, y + dy * step]))
  }
  return line
}

/** For every point the lines to the right, to the left, down and up, nearest point first. */
export const LINES = forEveryPoint((point) => ORTHOGONALS.map((step) => walkLine(point, step)))

/** For every point its diagonal neighbours. */
export const DIAGONAL_STEPS = forEveryPoint((point) =>
  DIAGONALS.flatMap((step) => walkLine(point, step, 1)),
)

/** For every point the second points on its diagonals, over the first ones. */
export const BISHOP_STEPS = forEveryPoint((point) =>
  DIAGONALS.map((step) => walkLine(point, step, 2))
    .filter((line) => line.length > 1)
    .map(([over, to]): JumpStep => ({ over, to })),
)

/** For every point the knight's targets, over the neighbour that can hobble it. */
export const KNIGHT_STEPS = forEveryPoint(([x, y]) =>
  ORTHOGONALS.flatMap(([dx, dy]) =>
    [1, -1]
      .map((side): Point => [x + 2 * dx + side * dy, y + 2 * dy + side * dx])
      .filter((target) => isOnBoard(...target))
      .map((target): JumpStep => ({ over: toIndex([x + dx, y + dy]), to: toIndex(target) })),
  ),
)
