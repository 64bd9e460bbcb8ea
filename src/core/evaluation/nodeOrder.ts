import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { defaultFirst, walkPreOrder } from '@/core/tree/treeWalk'

/** All nodes, a node before its children; these in order, or with the main line first. */
export function collectNodesPreOrder(
  root: MoveTreeNode,
  options: { defaultFirst?: boolean } = {},
): MoveTreeNode[] {
  return [...walkPreOrder(root, options.defaultFirst ? defaultFirst<MoveTreeNode> : undefined)]
}
