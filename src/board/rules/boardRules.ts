import { ChessPiece } from '@/core/board/pieces'
import { boardToFen, fenToBoard, fenToTurn } from '@/core/board/position'
import { getValidMoveMap } from '@/core/game/moveMaps'
import type { BoardArray, Point, Side } from '@/core/types'

/** What the board must know of the game that is played on it. */
export interface BoardRules {
  /** Whether pieces can lie face down. */
  covered: boolean
  /** May throw on a text that it can't read. */
  parseFen(fen: string): { board: BoardArray; turn: Side }
  formatFen(board: BoardArray, turn: Side): string
  /** A `MoveType` for every square, seen from the piece on one. */
  moveMap(board: BoardArray, square: Point, turn: Side): BoardArray
  /** Piece codes of the tray, red's row first. */
  trayRows: readonly (readonly number[])[]
  /** The code under which a piece of the board lies in the tray. */
  trayPiece(piece: number): number
  /** What a piece becomes on the square with this index; 0 where it may not stand. */
  pieceForSquare(piece: number, index: number): number
  isTrayPieceExhausted(board: BoardArray, piece: number, limits: TrayLimits): boolean
}

export interface TrayLimits {
  /** A native engine takes no more pieces than a set has. */
  nativeEngine: boolean
}

const SET_LIMITS: Readonly<Record<number, number>> = {
  [ChessPiece.RED_PAWN]: 5,
  [ChessPiece.BLACK_PAWN]: 5,
}
const PAIR = 2

export function countPieceCode(board: BoardArray, code: number): number {
  return board.reduce((count, piece) => (piece === code ? count + 1 : count), 0)
}

export const defaultBoardRules: BoardRules = {
  covered: false,
  parseFen: (fen) => ({ board: fenToBoard(fen), turn: fenToTurn(fen) }),
  formatFen: boardToFen,
  moveMap: getValidMoveMap,
  trayRows: [
    [
      ChessPiece.RED_ROOK,
      ChessPiece.RED_KNIGHT,
      ChessPiece.RED_BISHOP,
      ChessPiece.RED_ADVISOR,
      ChessPiece.RED_KING,
      ChessPiece.RED_CANNON,
      ChessPiece.RED_PAWN,
    ],
    [
      ChessPiece.BLACK_ROOK,
      ChessPiece.BLACK_KNIGHT,
      ChessPiece.BLACK_BISHOP,
      ChessPiece.BLACK_ADVISOR,
      ChessPiece.BLACK_KING,
      ChessPiece.BLACK_CANNON,
      ChessPiece.BLACK_PAWN,
    ],
  ],
  trayPiece: (piece) => piece,
  pieceForSquare: (piece) => piece,
  isTrayPieceExhausted: (board, piece, { nativeEngine }) =>
    piece !== ChessPiece.NONE && countPieceCode(board, piece) >= pieceLimit(piece, nativeEngine),
}

function pieceLimit(piece: number, nativeEngine: boolean): number {
  if (piece === ChessPiece.RED_KING || piece === ChessPiece.BLACK_KING) return 1
  return nativeEngine ? (SET_LIMITS[piece] ?? PAIR) : Infinity
}
