import { shortFen } from '@/core/board/position'
import type { MoveTreeNode } from './moveTreeNode'
import { walkPreOrder } from './treeWalk'

/** What people write into a game, as it stood at some moment. */
export interface TreeSnapshot {
  move: string
  comment: string
  /** Of the start position only. */
  fen: string
  next: TreeSnapshot[]
}

export function snapshotTree(root: MoveTreeNode): TreeSnapshot {
  const top = { ...snapshotNode(root), fen: root.getFen() ?? '' }
  const pending: [MoveTreeNode, TreeSnapshot][] = [[root, top]]
  for (let pair = pending.pop(); pair; pair = pending.pop()) {
    const [node, snapshot] = pair
    for (const child of node.next) {
      const copy = snapshotNode(child)
      snapshot.next.push(copy)
      pending.push([child, copy])
    }
  }
  return top
}

function snapshotNode({ move, comment }: MoveTreeNode): TreeSnapshot {
  return { move, comment, fen: '', next: [] }
}

/**
 * Whether work would be lost by going back to the snapshot: a comment, the order or removal of moves,
 * the start position. Moves that were merely tried out don't count.
 */
export function treeDiffers(snapshot: TreeSnapshot, liveRoot: MoveTreeNode): boolean {
  if (shortFen(snapshot.fen) !== shortFen(liveRoot.getFen() ?? '')) return true
  const pending: [TreeSnapshot, MoveTreeNode][] = [[snapshot, liveRoot]]
  for (let pair = pending.pop(); pair; pair = pending.pop()) {
    const [old, live] = pair
    if (old.move !== live.move || old.comment !== live.comment) return true
    if (live.next.length < old.next.length) return true
    if (live.next.slice(old.next.length).some(hasComment)) return true
    old.next.forEach((child, index) => pending.push([child, live.next[index]]))
  }
  return false
}

function hasComment(top: MoveTreeNode): boolean {
  for (const { comment } of walkPreOrder(top)) if (comment) return true
  return false
}
