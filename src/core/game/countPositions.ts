import { makeMove } from '@/core/board/moves'
import { oppositeSide } from '@/core/board/pieces'
import type { BoardArray, Side } from '@/core/types'
import { getAllPossibleMoveCords, isInCheck } from './rules'

/**
 * How many positions the legal moves lead to at a depth of 1 or more, each counted as often as it is
 * reached. The numbers are known for many positions, so they show whether the rules are right.
 */
export function countPositions(board: BoardArray, side: Side, depth: number): number {
  let count = 0
  for (const move of getAllPossibleMoveCords(board, side)) {
    const after = makeMove(board, move)
    if (isInCheck(after, side)) continue
    count += depth === 1 ? 1 : countPositions(after, oppositeSide(side), depth - 1)
  }
  return count
}
