import type { MoveTreeNode } from './moveTreeNode'

/** Makes the way to a node the main line. */
export function promotePath(node: MoveTreeNode): void {
  for (let at = node; at.parent; at = at.parent) at.parent.defaultIndex = at.parent.next.indexOf(at)
}
