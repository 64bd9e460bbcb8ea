import type { BoardArray } from '@/core/types'
import { coveredPieceCount, isCoveredPiece, jieqiPieceType } from './pieces'

/** How many hidden identities of each piece are left, by its code. */
export type JieqiPool = Uint8Array

/** How many pieces of each code lie turned on the board. */
export function countTurnedPieces(board: BoardArray): Uint8Array {
  const counts = new Uint8Array(16)
  for (const piece of board) if (piece !== 0 && !isCoveredPiece(piece)) counts[piece] += 1
  return counts
}

/** Everything that the turned pieces leave of the material. */
export function jieqiPoolFromBoard(board: BoardArray): JieqiPool {
  return countTurnedPieces(board).map((turned, piece) =>
    Math.max(0, coveredPieceCount(jieqiPieceType(piece)) - turned),
  )
}
