import type { MoveObject } from '@/core/game/moveList'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import type { Side } from '@/core/types'

/** A move of the line that the screen shows. Lists and graph key their rows by it. */
export interface MoveEntry extends MoveObject {
  /** The round, from 1: a move of Red's and the answer to it. */
  id: number
  /** Its place in the line, from 0. */
  index: number
}

/** The id of the start position, which no move leads to. */
export const START_MOVE_ID = 'startpos'

/** The id of a node on the screen. The root has none of its own, so the screen gives it one. */
export function moveIdOf(node: MoveTreeNode): string {
  return node.parent ? node.moveId : START_MOVE_ID
}

/** The number of a move's round, by its place in the line. Black's first move makes a round of its own. */
export function roundNumber(index: number, firstSide: Side | ''): number {
  const missing = firstSide === 'b' ? 1 : 0
  return Math.floor((index + missing) / 2) + 1
}
