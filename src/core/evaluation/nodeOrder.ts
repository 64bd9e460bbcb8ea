import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { defaultChild } from '@/core/tree/treeWalk'

/** All nodes, a node before its children; these in order, or with the main line first. */
export function collectNodesPreOrder(
  root: MoveTreeNode,
  { defaultFirst = false }: { defaultFirst?: boolean } = {},
): MoveTreeNode[] {
  const nodes: MoveTreeNode[] = []
  const pending = [root]
  for (let node = pending.pop(); node; node = pending.pop()) {
    nodes.push(node)
    const first = defaultFirst ? defaultChild(node) : node.next[0]
    for (const child of node.next.toReversed()) if (child !== first) pending.push(child)
    if (first) pending.push(first)
  }
  return nodes
}
