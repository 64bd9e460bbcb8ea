import { shortFen } from '@/core/kestrune/position/position'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'

/** Board and side to move: what makes two positions the same. */
export function positionKey(node: MoveTreeNode): string {
  return shortFen(node.getFen() ?? '')
}

/** The nodes whose position already stood on their own way from the root. */
export function repeatedPositionNodes(root: MoveTreeNode): Set<MoveTreeNode> {
  const repeated = new Set<MoveTreeNode>()
  const timesOnPath = new Map<string, number>()
  const steps: { node: MoveTreeNode; leaving: boolean }[] = [{ node: root, leaving: false }]
  for (let step = steps.pop(); step; step = steps.pop()) {
    const { node, leaving } = step
    const key = positionKey(node)
    const times = timesOnPath.get(key) ?? 0
    timesOnPath.set(key, leaving ? times - 1 : times + 1)
    if (leaving) continue
    if (times > 0) repeated.add(node)
    steps.push({ node, leaving: true })
    for (const child of node.next) steps.push({ node: child, leaving: false })
  }
  return repeated
}
