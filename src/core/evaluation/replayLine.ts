/*
 * Plays moves one after another, so that the returned position is the one after the returned line,
 * even when that line is empty.
 */
import { fenMovePiece } from '@/core/kestrune/position/position'
import { canPlay } from './legalMoves'
import { SPECIAL_REVIEW_LIMITS } from './specialEvidence'

/** Plays a line up to its first illegal move. */
export function replayLine(
  start: string,
  moves: readonly string[],
  max: number = SPECIAL_REVIEW_LIMITS.maxLine,
): { line: string[]; position: string } {
  const line: string[] = []
  let position = start
  for (const move of moves.slice(0, max)) {
    // Later moves build on this one, so the rest is dropped.
    if (!canPlay(position, move)) break
    position = fenMovePiece(position, move)
    line.push(move)
  }
  return { line, position }
}
