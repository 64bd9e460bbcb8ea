import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import {
  changeSince,
  hasGrownFrom,
  holdsTree,
  snapshotTree,
  type TreeSnapshot,
} from '@/core/tree/treeSnapshot'

export interface BoardGame {
  /** The game as it was saved here last. */
  saved: TreeSnapshot
  live: MoveTreeNode
  /** Somebody has changed it since. */
  hasWork: boolean
  /** Whoever tries something out on a game of the library keeps it on the board until it is saved or given up. */
  holdsChanges: boolean
}

/**
 * What becomes of a board with something to save when another device has saved a newer state of the same game.
 *
 * - `join`: the board goes on with what is new there, and its next save replaces that state.
 * - `show`: that state has all that was done here, and takes the board.
 * - `conflict`: each has something that the other lacks, and only the user can decide.
 */
export function meetNewerState(
  { saved, live, hasWork, holdsChanges }: BoardGame,
  newer: MoveTreeNode,
): 'join' | 'show' | 'conflict' {
  // The other device only had the engine look at the game, or turned its board.
  if (changeSince(saved, newer) === 'same') return 'join'
  // Nobody works here, so an analysis may go on meanwhile.
  if ((!hasWork || holdsTree(live, newer)) && hasGrownFrom(saved, newer)) return 'join'
  if (!hasWork || changeSince(snapshotTree(newer), live) === 'same') return 'show'
  const isThere = hasGrownFrom(saved, live) && holdsTree(newer, live)
  return isThere && !holdsChanges ? 'show' : 'conflict'
}
