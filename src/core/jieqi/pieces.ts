import { ChessPieceSide, COVERED_BIT, getType } from '@/core/board/pieces'
import { fenToBoard, START_FEN } from '@/core/board/position'

/**
 * On top of side and kind while a piece lies face down. The kind is then that of the square: it tells
 * how the piece moves, not what it is.
 */
export const COVERED_FLAG = COVERED_BIT

export type JieqiSide = (typeof ChessPieceSide)[keyof typeof ChessPieceSide]

/** A covered piece moves as the one that starts here. */
export const JIEQI_START_BOARD = fenToBoard(START_FEN)

/** Plies without a capture or a reveal after which the game is drawn. */
export const JIEQI_QUIET_LIMIT = 120

/** What a side has face down at the start. */
export const COVERED_TYPES: readonly number[] = [2, 2, 3, 3, 4, 4, 5, 5, 6, 6, 7, 7, 7, 7, 7]

/** How many pieces of a kind start covered, which is also the most that a side can have. */
export function coveredPieceCount(type: number): number {
  return COVERED_TYPES.filter((covered) => covered === type).length
}

export function isCoveredPiece(piece: number): boolean {
  return (piece & COVERED_FLAG) !== 0
}

export function jieqiPieceSide(piece: number): JieqiSide {
  return piece & ChessPieceSide.BLACK ? ChessPieceSide.BLACK : ChessPieceSide.RED
}

export const jieqiPieceType = getType

export function otherSide(side: JieqiSide): JieqiSide {
  return side === ChessPieceSide.RED ? ChessPieceSide.BLACK : ChessPieceSide.RED
}
