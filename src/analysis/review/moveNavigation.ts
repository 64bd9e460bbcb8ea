import { START_MOVE_ID } from '@/analysis/moveEntry'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { lineThroughNode } from '@/core/tree/treeWalk'

/** Where the panel leads from the move that it shows. */
export interface MoveNavigation {
  /** All moves of the line, or only the remarkable ones. */
  scope: 'all' | 'problems' | 'highlights'
  /** Counts from 1; 0 at the start position. */
  index: number
  total: number
  /** Null at either end. */
  previous: string | null
  next: string | null
}

/** The remarkable moves among which a review was opened, in the order of the game. */
export interface ReviewedMoves {
  scope: 'problems' | 'highlights'
  moveIds: readonly string[]
}

export function navigateLine(node: MoveTreeNode): MoveNavigation {
  const line = lineThroughNode(node)
  const index = line.indexOf(node)
  const idAt = (place: number) => (place === 0 ? START_MOVE_ID : (line.at(place)?.moveId ?? null))
  return {
    scope: 'all',
    index,
    total: line.length - 1,
    previous: index > 0 ? idAt(index - 1) : null,
    next: idAt(index + 1),
  }
}

/** Null for a move that isn't among them. */
export function navigateReviewed(
  { moveId }: MoveTreeNode,
  { scope, moveIds }: ReviewedMoves,
): MoveNavigation | null {
  const place = moveIds.indexOf(moveId)
  if (place < 0) return null
  return {
    scope,
    index: place + 1,
    total: moveIds.length,
    previous: moveIds[place - 1] ?? null,
    next: moveIds[place + 1] ?? null,
  }
}
