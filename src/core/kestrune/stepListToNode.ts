import type { PlainMoveNode } from '@/core/types'
import { defaultFen } from './positionText'

/**
 * Makes a tree of one line; whoever calls answers for the moves. The first comment belongs to the
 * start position.
 */
export function stepListToNode(
  fen: string,
  moves: readonly string[],
  comments: readonly string[] = [],
): PlainMoveNode {
  const root: PlainMoveNode = {
    fen: fen || defaultFen,
    comment: comments[0] ?? '',
    next: [],
    defaultIndex: 0,
  }
  let last = root
  for (const [index, move] of moves.entries()) {
    const node = { move, comment: comments[index + 1] ?? '', next: [], defaultIndex: 0 }
    last.next.push(node)
    last = node
  }
  return root
}
