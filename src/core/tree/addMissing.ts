import type { MoveTreeNode } from './moveTreeNode'

/** Adds the moves and notes that only another tree has. Don't use that one afterwards: it gives its nodes away. */
export function addMissing(tree: MoveTreeNode, other: MoveTreeNode): void {
  const pending: [MoveTreeNode, MoveTreeNode][] = [[tree, other]]
  for (let pair = pending.pop(); pair; pair = pending.pop()) {
    const [node, { comment, next }] = pair
    if (comment.includes(node.comment)) node.comment = comment
    else if (!node.comment.includes(comment)) node.comment += `\n${comment}`
    for (const child of next) {
      const known = node.getChildByUciMove(child.move)
      if (known) pending.push([known, child])
      else node.addChild(child)
    }
  }
}
