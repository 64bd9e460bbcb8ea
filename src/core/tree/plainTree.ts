import type { PlainMoveNode } from '@/core/types'
import { MoveTreeNode } from './moveTreeNode'

/** The subtree below a node in the form that every record writer takes; analysis stays behind. */
export function moveTreeToPlain(node: MoveTreeNode): PlainMoveNode {
  return node.toPlain()
}

/** The tree of what a record reader delivers. Scores in the comments become analysis. */
export function plainToMoveTree(
  plain: PlainMoveNode,
  parent: MoveTreeNode | null = null,
): MoveTreeNode {
  return MoveTreeNode.fromPlain(plain, parent)
}
