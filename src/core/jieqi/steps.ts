import { ChessPieceType } from '@/core/board/pieces'
import { BOARD_POINTS, isOnBoard } from '@/core/board/position'
import { toIndex, toPoint, walkLine } from '@/core/game/steps'
import type { Point } from '@/core/types'

/** Up the board, right, down, left: the order in which everything is walked. */
const DIRECTIONS: readonly Point[] = [
  [0, -1],
  [1, 0],
  [0, 1],
  [-1, 0],
]

const DIAGONALS: readonly Point[] = [
  [-1, -1],
  [1, -1],
  [-1, 1],
  [1, 1],
]

const KNIGHT_OFFSETS: readonly Point[] = [
  [-2, -1],
  [-2, 1],
  [2, -1],
  [2, 1],
  [-1, -2],
  [1, -2],
  [-1, 2],
  [1, 2],
]

/** Where a piece jumps to, and the square beside it that must be empty for that. */
interface Jump {
  offset: Point
  over?: Point
}

const JUMPS: readonly [type: number, jumps: readonly Jump[]][] = [
  [ChessPieceType.KING, DIRECTIONS.map((offset) => ({ offset }))],
  [ChessPieceType.ADVISOR, DIAGONALS.map((offset) => ({ offset }))],
  [ChessPieceType.BISHOP, DIAGONALS.map(([x, y]) => ({ offset: [2 * x, 2 * y], over: [x, y] }))],
  [
    ChessPieceType.KNIGHT,
    KNIGHT_OFFSETS.map(([x, y]) => ({
      offset: [x, y],
      over: [Math.trunc(x / 2), Math.trunc(y / 2)],
    })),
  ],
]

/** One way between two squares; it is closed while a piece stands on `over`. */
export interface Step {
  from: number
  to: number
  over: number | null
}

const SQUARES = Array.from({ length: BOARD_POINTS }, (_, square) => square)

function listSteps(from: number, jumps: readonly Jump[]): Step[] {
  const [x, y] = toPoint(from)
  return jumps
    .filter(({ offset: [dx, dy] }) => isOnBoard(x + dx, y + dy))
    .map(({ offset: [dx, dy], over }) => ({
      from,
      to: toIndex([x + dx, y + dy]),
      over: over ? toIndex([x + over[0], y + over[1]]) : null,
    }))
}

/** For every square the squares up, right, down and left of it, nearest first. */
export const RAYS = SQUARES.map((square) =>
  DIRECTIONS.map((direction) => walkLine(toPoint(square), direction)),
)

/** For every kind that jumps, the steps from every square. */
export const STEPS_FROM: ReadonlyMap<number, readonly Step[][]> = new Map(
  JUMPS.map(([type, jumps]) => [type, SQUARES.map((square) => listSteps(square, jumps))]),
)

/** For every kind that jumps, the steps to every square: attacks are looked up from there. */
export const STEPS_TO: ReadonlyMap<number, readonly Step[][]> = new Map(
  Array.from(STEPS_FROM, ([type, steps]) => {
    const all = steps.flat()
    return [type, SQUARES.map((square) => all.filter(({ to }) => to === square))]
  }),
)
