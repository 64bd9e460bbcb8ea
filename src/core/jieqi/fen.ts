/*
 * Turns a Jieqi position into text and back: placement, turn and an optional pool of hidden
 * pieces. A covered piece is written as X or x without its kind, which the reader takes from the
 * start board at that square. Malformed text throws instead of giving a partial position.
 */
import { ChessPieceSide, ChessPieceType, CharToPieceMap, PieceToCharMap } from '@/core/board/pieces'
import { BOARD_POINTS, getEmptyBoard } from '@/core/board/position'
import { arrayToFen } from '@/core/kestrune/position/position'
import type { BoardArray } from '@/core/types'
import {
  COVERED_FLAG,
  isCoveredPiece,
  JIEQI_START_BOARD,
  jieqiPieceSide,
  jieqiPieceType,
  type JieqiSide,
} from './pieces'
import type { JieqiPool } from './pool'

/**
 * Covered pieces on the board carry COVERED_FLAG; the pool is indexed by side + type.
 */
export interface JieqiPosition {
  board: BoardArray
  turn: JieqiSide
  /** Null when nobody knows it. */
  pool: JieqiPool | null
}

const { RED, BLACK } = ChessPieceSide
const { KING, ROOK, KNIGHT, CANNON, BISHOP, ADVISOR, PAWN } = ChessPieceType

const POOL_ORDER = [ROOK, ADVISOR, CANNON, PAWN, KNIGHT, BISHOP]

export function formatJieqiFen(
  board: BoardArray,
  turn: JieqiSide,
  pool?: JieqiPool | null,
): string {
  // Covered pieces must be caught first, since their letter shows the side alone.
  const letters = Array.from(board, (piece) => {
    if (isCoveredPiece(piece)) return jieqiPieceSide(piece) === RED ? 'X' : 'x'
    return PieceToCharMap[piece] || '*'
  })
  const position = `${arrayToFen(letters)} ${turn === BLACK ? 'b' : 'w'}`
  return pool ? `${position} ${formatPool(pool)}` : position
}

function formatPool(pool: JieqiPool): string {
  const counts = [RED, BLACK].flatMap((side) =>
    POOL_ORDER.map((type) => {
      // Zero counts are left out; parsePool starts from zeros, so they come back as 0.
      const count = pool[side + type]
      return count > 0 ? PieceToCharMap[side + type] + count : ''
    }),
  )
  return counts.join('') || '-'
}

/** Fails with the reason for a text that is no position of this game. */
export function parseJieqiFen(text: string): JieqiPosition {
  // Two words are enough: the pool then defaults to '-', which gives null. Words after the third
  // are ignored.
  const [placement, side, pool = '-'] = text.trim().split(/\s+/)
  if (!placement || !side) throw new Error('Invalid Jieqi FEN')
  const board = parsePlacement(placement)
  if (side !== 'w' && side !== 'b') throw new Error('Invalid Jieqi FEN turn')
  return { board, turn: side === 'b' ? BLACK : RED, pool: pool === '-' ? null : parsePool(pool) }
}

function parsePlacement(placement: string): BoardArray {
  const board = getEmptyBoard()
  // Slashes don't move this counter. A digit may push it past the end; the check before the next
  // piece or the one after the loop then throws.
  let square = 0
  for (const char of placement) {
    if (char === '/') continue
    if (char >= '1' && char <= '9') {
      square += Number(char)
      continue
    }
    if (square >= BOARD_POINTS) throw new Error('Invalid Jieqi FEN')
    board[square] = parsePiece(char, square)
    square += 1
  }
  if (square !== BOARD_POINTS) throw new Error('Invalid Jieqi FEN')
  return board
}

function parsePiece(char: string, square: number): number {
  if (char === 'X' || char === 'x') return coverPiece(square, char === 'X' ? RED : BLACK)
  const piece = CharToPieceMap[char]
  if (!piece) throw new Error('Invalid Jieqi FEN')
  return piece
}

/** A covered piece is written without its kind: the square tells. */
function coverPiece(square: number, side: JieqiSide): number {
  const piece = JIEQI_START_BOARD[square]
  // Only a square that starts with a piece of this side other than the king can hold a covered
  // one, as the kind has to come from there.
  if (piece === 0 || jieqiPieceType(piece) === KING || jieqiPieceSide(piece) !== side) {
    throw new Error('Invalid covered square in Jieqi FEN')
  }
  return piece | COVERED_FLAG
}

/** A letter without a number stands for none, and the last word on a piece counts. */
function parsePool(text: string): JieqiPool {
  // Kings are no part of a pool, so k is refused along with other letters.
  if (!/^(?:[rncbap]\d*)+$/i.test(text)) throw new Error('Invalid Jieqi pool')
  const pool: JieqiPool = new Uint8Array(16)
  for (const [, letter, count] of text.matchAll(/(\D)(\d*)/g)) {
    // A Uint8Array wraps at 256, so 300 would be stored as 44; the cap makes it 255.
    pool[CharToPieceMap[letter]] = Math.min(Number(count), 255)
  }
  return pool
}
