/*
 * Checks a position that was set up and lists everything that keeps it from being played. Each
 * square is checked alone, then the kings, then each side's hidden pieces if the position has a
 * pool. The checks don't stop at the first problem; most answer null when they find none, and the
 * set that gathers the answers merges repeats.
 */
import { ChessPieceSide, ChessPieceType } from '@/core/board/pieces'
import type { BoardArray } from '@/core/types'
import type { JieqiPosition } from './fen'
import {
  COVERED_TYPES,
  coveredPieceCount,
  isCoveredPiece,
  JIEQI_START_BOARD,
  jieqiPieceSide,
  jieqiPieceType,
  otherSide,
  type JieqiSide,
} from './pieces'
import { countTurnedPieces, type JieqiPool } from './pool'
import { isInPalace, jieqiInCheck } from './rules'

export type JieqiProblem =
  | 'turn'
  | 'coveredOnKing'
  | 'coveredSquare'
  | 'kingPlacement'
  | 'kingCount'
  | 'opponentInCheck'
  | 'poolTooSmall'
  | 'poolExceedsMaterial'
  | 'pieceExceedsMaterial'

const { KING } = ChessPieceType
const SIDES = [ChessPieceSide.RED, ChessPieceSide.BLACK]
/**
 * Each kind once, so that a sum over the pool doesn't add the entry of kind 7 five times.
 */
const HIDDEN_TYPES = [...new Set(COVERED_TYPES)]

/** What keeps a position that somebody set up from being played, each problem once. */
export function validateJieqiSetup({ board, turn, pool }: JieqiPosition): JieqiProblem[] {
  const problems = new Set<JieqiProblem | null>()
  if (!SIDES.includes(turn)) problems.add('turn')
  for (const [square, piece] of board.entries()) problems.add(checkPiece(piece, square))
  problems.add(checkKings(board, turn))
  if (pool) {
    for (const side of SIDES) {
      for (const problem of checkPool(board, pool, side)) problems.add(problem)
    }
  }
  return [...problems].filter((problem) => problem !== null)
}

function checkPiece(piece: number, square: number): JieqiProblem | null {
  if (piece === 0) return null
  const side = jieqiPieceSide(piece)
  if (isCoveredPiece(piece)) {
    const start = JIEQI_START_BOARD[square]
    // Has to come first: a covered piece with the king's own kind would match its start square
    // below and pass.
    if (start === side + KING) return 'coveredOnKing'
    return start === side + jieqiPieceType(piece) ? null : 'coveredSquare'
  }
  const isMisplacedKing = piece === side + KING && !isInPalace(square, side)
  return isMisplacedKing ? 'kingPlacement' : null
}

function checkKings(board: BoardArray, turn: JieqiSide): JieqiProblem | null {
  const turned = countTurnedPieces(board)
  // Counted before the check test, since jieqiInCheck reports a side without a king as in check.
  if (SIDES.some((side) => turned[side + KING] !== 1)) return 'kingCount'
  // The side to move could otherwise take the king at once.
  return jieqiInCheck(board, otherSide(turn)) ? 'opponentInCheck' : null
}

/** The pool must have an identity for every covered piece, and no more than the side's material. */
function checkPool(board: BoardArray, pool: JieqiPool, side: JieqiSide): JieqiProblem[] {
  const problems: JieqiProblem[] = []
  // Covered pieces on a wrong square are left out, as checkPiece already reports them; they don't
  // also make the pool too small.
  const covered = board.filter(
    (piece, square) =>
      isCoveredPiece(piece) && jieqiPieceSide(piece) === side && !checkPiece(piece, square),
  )
  const hidden = HIDDEN_TYPES.reduce((sum, type) => sum + pool[side + type], 0)
  if (hidden < covered.length) problems.push('poolTooSmall')
  // A king is never hidden, so even one in the pool is too many.
  if (pool[side + KING] > 0) problems.push('poolExceedsMaterial')

  const turned = countTurnedPieces(board)
  for (const type of HIDDEN_TYPES) {
    const material = coveredPieceCount(type)
    // For kind 7 the material is 5: six turned pieces are too many by themselves, while four
    // turned and two in the pool blame the pool.
    if (turned[side + type] > material) problems.push('pieceExceedsMaterial')
    else if (turned[side + type] + pool[side + type] > material)
      problems.push('poolExceedsMaterial')
  }
  return problems
}
