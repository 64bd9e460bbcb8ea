import type { BoardArray, Side } from '@/core/types'
import { FigureNames } from './moveNames'
import { ChessPieceType, getSide, getType, PieceToCharMap } from './pieces'
import { BOARD_FILES, BOARD_ROWS } from './position'

export type EngineSupportProblem =
  | { code: 'pieceOffSquare'; side: Side; piece: string }
  | { code: 'redKingCount' | 'blackKingCount' | 'tooManyPieces' }

/** What the engine's position tables have room for, counted in the weights below. */
const MAX_WEIGHT = 512

const WEIGHTS: Readonly<Record<number, number>> = {
  [ChessPieceType.KING]: 4,
  [ChessPieceType.ROOK]: 17,
  [ChessPieceType.KNIGHT]: 8,
  [ChessPieceType.CANNON]: 17,
  [ChessPieceType.BISHOP]: 4,
  [ChessPieceType.ADVISOR]: 4,
  [ChessPieceType.PAWN]: 3,
}

/** Points as "file,row" seen from red; black's are the same mirrored top to bottom. */
const ADVISOR_POINTS = new Set(['3,9', '5,9', '4,8', '3,7', '5,7'])
const BISHOP_POINTS = new Set(['2,9', '6,9', '0,7', '4,7', '8,7', '2,5', '6,5'])

/** Whether the rules ever let the piece reach the point. Red must stand at the bottom. */
export function mayStandOn(piece: number, x: number, y: number): boolean {
  const row = getSide(piece) === 'w' ? y : BOARD_ROWS - 1 - y
  switch (getType(piece)) {
    case ChessPieceType.KING:
      return x >= 3 && x <= 5 && row >= 7
    case ChessPieceType.ADVISOR:
      return ADVISOR_POINTS.has(`${x},${row}`)
    case ChessPieceType.BISHOP:
      return BISHOP_POINTS.has(`${x},${row}`)
    case ChessPieceType.PAWN:
      return row <= 4 || (row <= 6 && x % 2 === 0)
    default:
      return true
  }
}

/** Why the engine can't take this position, or null when it can. Red must stand at the bottom. */
export function checkEngineSupport(board: BoardArray): EngineSupportProblem | null {
  const kings = { w: 0, b: 0 }
  let weight = 0
  for (const [index, piece] of board.entries()) {
    if (piece === 0) continue
    const side = getSide(piece)
    if (!mayStandOn(piece, index % BOARD_FILES, Math.floor(index / BOARD_FILES))) {
      return { code: 'pieceOffSquare', side, piece: FigureNames[PieceToCharMap[piece]] }
    }
    if (getType(piece) === ChessPieceType.KING) kings[side] += 1
    weight += WEIGHTS[getType(piece)]
  }
  if (kings.w !== 1) return { code: 'redKingCount' }
  if (kings.b !== 1) return { code: 'blackKingCount' }
  return weight > MAX_WEIGHT ? { code: 'tooManyPieces' } : null
}
