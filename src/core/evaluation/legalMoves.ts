import { isLegalMove, legalMoveList } from '@/core/kestrune/rules/rules'

/** The legal moves of a position; none for one that can't be read. */
export function listLegalMoves(fen: string): string[] {
  try {
    return legalMoveList(fen)
  } catch {
    return []
  }
}

/**
 * Whether a line or a record can go on with a move; never in a position that can't be read. What may
 * be played on the board is for `judgeMove` to say.
 */
export function canPlay(fen: string, move: string): boolean {
  try {
    return isLegalMove(fen, move)
  } catch {
    return false
  }
}
