import type { MoveTreeNode } from './moveTreeNode'

/** Gives the moves of a game that was read anew the ids that they had before. */
export function keepMoveIds(tree: MoveTreeNode, before: MoveTreeNode): void {
  const pending: [MoveTreeNode, MoveTreeNode][] = [[tree, before]]
  for (let pair = pending.pop(); pair; pair = pending.pop()) {
    const [node, old] = pair
    node.moveId = old.moveId
    for (const child of node.next) {
      const known = old.getChildByUciMove(child.move)
      if (known) pending.push([child, known])
    }
  }
}
