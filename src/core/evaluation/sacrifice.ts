/*
 * Finds material that a move leaves to be captured. It plays the move, works out the exchange on
 * every square that the opponent can then reach, and sets what the move itself took against the
 * loss. The greatest loss that reaches the limit is returned with the captures that bring it
 * about, or null if there is none.
 */
import { isMoveText } from '@/core/board/moves'
import { fenToTurn } from '@/core/board/position'
import { fenChangePlayer, fenMovePiece } from '@/core/kestrune/position/position'
import { listLegalMoves } from './legalMoves'
import { exchangeLoss, fenPieceMap, pieceValueAt, sideOfPiece } from './pieceExchange'
import { isSacrificePiece, SPECIAL_REVIEW_LIMITS, type SacrificePiece } from './specialEvidence'

export interface Sacrifice {
  square: string
  piece: SacrificePiece
  loss: number
  /** The opponent's moves that take it. */
  replies: string[]
}

/** The most valuable piece that a move gives up, whether it is the piece that moved or another. */
export function findSacrifice(position: string, move: string): Sacrifice | null {
  if (!isMoveText(move)) return null
  const target = move.slice(2)
  const gain = pieceValueAt(fenPieceMap(position).get(target) ?? '', target)
  const after = fenMovePiece(position, move)
  const pieces = fenPieceMap(after)
  const replies = listLegalMoves(after)

  let greatest: Sacrifice | null = null
  for (const square of new Set(replies.map((reply) => reply.slice(2)))) {
    const letter = pieces.get(square)
    const piece = letter?.toLowerCase()
    if (!letter || !isSacrificePiece(piece) || sideOfPiece(letter) !== fenToTurn(position)) continue

    // A rook (9) that takes a cannon (4) and is lost for nothing gives 9 - 4 = 5.
    const loss = exchangeLoss(after, square) - gain
    if (loss < SPECIAL_REVIEW_LIMITS.sacrificeLoss || loss <= (greatest?.loss ?? 0)) continue
    if (square !== target && wasAlreadyHanging(position, square)) continue
    const captures = replies.filter((reply) => reply.endsWith(square))
    greatest = { square, piece, loss, replies: captures }
  }
  return greatest
}

/**
 * Hands the turn to the opponent before the move is played, to see whether the piece could be won
 * anyway.
 */
function wasAlreadyHanging(position: string, square: string): boolean {
  return exchangeLoss(fenChangePlayer(position), square) >= SPECIAL_REVIEW_LIMITS.sacrificeLoss
}
