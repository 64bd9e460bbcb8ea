import { ChessPieceType, getSide, getType } from '@/core/board/pieces'
import { BOARD_FILES } from '@/core/board/position'
import type { BoardArray, Side } from '@/core/types'
import { BISHOP_STEPS, DIAGONAL_STEPS, KNIGHT_STEPS, LINES } from './steps'

/**
 * The points to which a piece could go from a point, those with own pieces included. Lists instead of
 * maps: mate tests ask for thousands of them, and a small list costs far less than a new board.
 */
export type Reach = (board: BoardArray, side: Side, from: number) => number[]

const reachRook: Reach = (board, _, from) => {
  const targets: number[] = []
  for (const line of LINES[from]) {
    for (const to of line) {
      targets.push(to)
      if (board[to] !== 0) break
    }
  }
  return targets
}

const reachCannon: Reach = (board, _, from) => {
  const targets: number[] = []
  for (const line of LINES[from]) {
    let hasScreen = false
    for (const to of line) {
      const isEmpty = board[to] === 0
      if (isEmpty !== hasScreen) targets.push(to)
      if (isEmpty) continue
      if (hasScreen) break
      hasScreen = true
    }
  }
  return targets
}

const reachKnight: Reach = (board, _, from) => {
  const targets: number[] = []
  for (const { over, to } of KNIGHT_STEPS[from]) {
    if (board[over] === 0) targets.push(to)
  }
  return targets
}

function rowOf(index: number): number {
  return Math.floor(index / BOARD_FILES)
}

function isUpperHalf(index: number): boolean {
  return rowOf(index) <= 4
}

const reachBishop: Reach = (board, _, from) => {
  const targets: number[] = []
  for (const { over, to } of BISHOP_STEPS[from]) {
    if (board[over] === 0 && isUpperHalf(to) === isUpperHalf(from)) targets.push(to)
  }
  return targets
}

/** A piece that an edited position puts outside its palace may go one row from where it stands. */
function staysInPalace(from: number, to: number): boolean {
  const file = to % BOARD_FILES
  if (file < 3 || file > 5) return false
  if (rowOf(from) <= 2) return rowOf(to) <= 2
  return rowOf(from) < 7 || rowOf(to) >= 7
}

const reachAdvisor: Reach = (_board, _side, from) =>
  DIAGONAL_STEPS[from].filter((to) => staysInPalace(from, to))

/** Kings on one open file attack each other. */
const reachKing: Reach = (board, side, from) => {
  const targets: number[] = []
  for (const line of LINES[from]) {
    if (line.length > 0 && staysInPalace(from, line[0])) targets.push(line[0])
  }
  const [, , down, up] = LINES[from]
  for (const line of [down, up]) {
    const first = line.find((to) => board[to] !== 0)
    if (first === undefined || targets.includes(first)) continue
    if (isKing(board[first]) && getSide(board[first]) !== side) targets.push(first)
  }
  return targets
}

export function isKing(piece: number): boolean {
  return getType(piece) === ChessPieceType.KING
}

/** Whose king stands in the palace of the half in which a point lies; empty for nobody's. */
export function findPalaceSide(board: BoardArray, index: number): Side | '' {
  const firstRow = isUpperHalf(index) ? 0 : 7
  for (let file = 3; file <= 5; file++) {
    for (let row = firstRow; row < firstRow + 3; row++) {
      const piece = board[row * BOARD_FILES + file]
      if (isKing(piece)) return getSide(piece)
    }
  }
  return ''
}

/** Which way is forward follows from the kings, so that red may stand at the top as well. */
const reachPawn: Reach = (board, side, from) => {
  const isAtHome = findPalaceSide(board, from) === side
  const [right, left, down, up] = LINES[from]
  const forward = isUpperHalf(from) === isAtHome ? down : up
  const targets = forward.slice(0, 1)
  if (isAtHome) return targets
  if (right.length > 0) targets.push(right[0])
  if (left.length > 0) targets.push(left[0])
  return targets
}

const REACH_BY_TYPE: Readonly<Record<number, Reach>> = {
  [ChessPieceType.KING]: reachKing,
  [ChessPieceType.ROOK]: reachRook,
  [ChessPieceType.KNIGHT]: reachKnight,
  [ChessPieceType.CANNON]: reachCannon,
  [ChessPieceType.BISHOP]: reachBishop,
  [ChessPieceType.ADVISOR]: reachAdvisor,
  [ChessPieceType.PAWN]: reachPawn,
}

/** What a piece of this kind reaches from a point, whatever stands there. */
export function listReach(
  board: BoardArray,
  side: Side,
  from: number,
  type = getType(board[from]),
): number[] {
  return REACH_BY_TYPE[type]?.(board, side, from) ?? []
}
