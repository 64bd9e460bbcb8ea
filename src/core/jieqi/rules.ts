import { ChessPieceSide, ChessPieceType } from '@/core/board/pieces'
import { BOARD_FILES, getEmptyBoard } from '@/core/board/position'
import type { BoardArray } from '@/core/types'
import {
  COVERED_FLAG,
  isCoveredPiece,
  jieqiPieceSide,
  jieqiPieceType,
  otherSide,
  type JieqiSide,
} from './pieces'
import { RAYS, STEPS_FROM, STEPS_TO, type Step } from './steps'

const { KING, ROOK, CANNON, BISHOP, ADVISOR, PAWN } = ChessPieceType
const { RED } = ChessPieceSide

/** A side with a legal move plays on. A side without one has lost. */
export type JieqiStatus =
  | { kind: 'playing' | 'check'; winner: null }
  | { kind: 'checkmate' | 'stalemate'; winner: JieqiSide }

export function isInPalace(square: number, side: JieqiSide): boolean {
  const file = square % BOARD_FILES
  const row = Math.floor(square / BOARD_FILES)
  return file >= 3 && file <= 5 && (side === RED ? row >= 7 : row <= 2)
}

function isAcrossRiver(square: number, side: JieqiSide): boolean {
  return square < 45 === (side === RED)
}

/** Once turned, advisors leave the palace and bishops cross the river. */
function mayStandOn(piece: number, square: number): boolean {
  const side = jieqiPieceSide(piece)
  const type = jieqiPieceType(piece)
  if (type === KING) return isInPalace(square, side)
  if (!isCoveredPiece(piece)) return true
  if (type === ADVISOR) return isInPalace(square, side)
  return type !== BISHOP || !isAcrossRiver(square, side)
}

function isPieceOf(piece: number, side: JieqiSide, type: number): boolean {
  return (piece & ~COVERED_FLAG) === side + type
}

function isOpen(board: BoardArray, { over }: Step): boolean {
  return over === null || board[over] === 0
}

/** Where the piece on a square can go by its way of moving, its own king's safety aside. */
function listTargets(board: BoardArray, square: number): number[] {
  const side = jieqiPieceSide(board[square])
  return listReach(board, square).filter(
    (target) => board[target] === 0 || jieqiPieceSide(board[target]) !== side,
  )
}

function listReach(board: BoardArray, square: number): number[] {
  const piece = board[square]
  const type = jieqiPieceType(piece)
  if (type === PAWN) return listPawnSteps(square, jieqiPieceSide(piece))
  if (type === ROOK) return RAYS[square].flatMap((ray) => reachRook(board, ray))
  if (type === CANNON) return RAYS[square].flatMap((ray) => reachCannon(board, ray))
  const steps = STEPS_FROM.get(type)?.[square] ?? []
  return steps
    .filter((step) => isOpen(board, step) && mayStandOn(piece, step.to))
    .map(({ to }) => to)
}

function reachRook(board: BoardArray, ray: readonly number[]): readonly number[] {
  const first = ray.findIndex((square) => board[square] !== 0)
  return first < 0 ? ray : ray.slice(0, first + 1)
}

function reachCannon(board: BoardArray, ray: readonly number[]): readonly number[] {
  const screen = ray.findIndex((square) => board[square] !== 0)
  if (screen < 0) return ray
  const target = ray.slice(screen + 1).find((square) => board[square] !== 0)
  return target === undefined ? ray.slice(0, screen) : [...ray.slice(0, screen), target]
}

function listPawnSteps(square: number, side: JieqiSide): number[] {
  const [up, right, down, left] = RAYS[square]
  const forward = side === RED ? up : down
  const ways = isAcrossRiver(square, side) ? [forward, right, left] : [forward]
  return ways.flatMap((ray) => ray.slice(0, 1))
}

/** Looks outwards from the square, which is far cheaper than to list the attacker's moves. */
function jieqiSquareAttacked(board: BoardArray, square: number, attacker: JieqiSide): boolean {
  return (
    RAYS[square].some((ray, direction) =>
      isAttackedAlong(board, ray, direction % 2 === 0, attacker),
    ) ||
    isAttackedByJump(board, square, attacker) ||
    isAttackedByPawn(board, square, attacker)
  )
}

/** By a rook, by a cannon over a screen, and on a file by the other king. */
function isAttackedAlong(
  board: BoardArray,
  ray: readonly number[],
  isFile: boolean,
  attacker: JieqiSide,
): boolean {
  let isBehindScreen = false
  for (const square of ray) {
    const piece = board[square]
    if (piece === 0) continue
    if (isBehindScreen) return isPieceOf(piece, attacker, CANNON)
    if (isPieceOf(piece, attacker, ROOK) || (isFile && isPieceOf(piece, attacker, KING)))
      return true
    isBehindScreen = true
  }
  return false
}

function isAttackedByJump(board: BoardArray, square: number, attacker: JieqiSide): boolean {
  for (const [type, steps] of STEPS_TO) {
    for (const step of steps[square]) {
      const piece = board[step.from]
      if (isPieceOf(piece, attacker, type) && isOpen(board, step) && mayStandOn(piece, square)) {
        return true
      }
    }
  }
  return false
}

function isAttackedByPawn(board: BoardArray, square: number, attacker: JieqiSide): boolean {
  const [up, right, down, left] = RAYS[square]
  const behind = attacker === RED ? down : up
  const origins = isAcrossRiver(square, attacker) ? [behind, right, left] : [behind]
  return origins.some((ray) => ray.length > 0 && isPieceOf(board[ray[0]], attacker, PAWN))
}

/** Whether a king is attacked. A side without one counts as in check. */
export function jieqiInCheck(
  board: BoardArray,
  side: JieqiSide,
  kingSquare = board.indexOf(side + KING),
): boolean {
  return kingSquare < 0 || jieqiSquareAttacked(board, kingSquare, otherSide(side))
}

/** Where a piece may go. The board changes while moves are tried and is as before when it returns. */
export function jieqiLegalTargets(board: BoardArray, square: number, side: JieqiSide): number[] {
  const piece = board[square]
  if (piece === 0 || jieqiPieceSide(piece) !== side) return []
  const king = board.indexOf(side + KING)
  return listTargets(board, square).filter((target) => {
    const captured = board[target]
    if (jieqiPieceType(captured) === KING) return false
    board[target] = piece
    board[square] = 0
    const isSafe = !jieqiInCheck(board, side, square === king ? target : king)
    board[square] = piece
    board[target] = captured
    return isSafe
  })
}

/** The legal targets on a board of their own: 1 for a quiet move, 2 for a capture. */
export function jieqiTargetMap(board: BoardArray, square: number, side: JieqiSide): BoardArray {
  const map = getEmptyBoard()
  for (const target of jieqiLegalTargets(board, square, side)) map[target] = board[target] ? 2 : 1
  return map
}

export function jieqiStatus(board: BoardArray, side: JieqiSide): JieqiStatus {
  const isChecked = jieqiInCheck(board, side)
  if (board.some((_, square) => jieqiLegalTargets(board, square, side).length > 0)) {
    return { kind: isChecked ? 'check' : 'playing', winner: null }
  }
  return { kind: isChecked ? 'checkmate' : 'stalemate', winner: otherSide(side) }
}
