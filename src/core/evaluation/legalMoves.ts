import { legalMoveList } from '@/core/kestrune/rules'

/** The legal moves of a position; none for one that can't be read. */
export function listLegalMoves(fen: string): string[] {
  try {
    return legalMoveList(fen)
  } catch {
    return []
  }
}
