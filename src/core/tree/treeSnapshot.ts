import { shortFen } from '@/core/board/position'
import { isJsonObject } from '@/core/records/jsonValue'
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

/** Whether not even a move was tried out since. */
export function isUntouched(snapshot: TreeSnapshot, liveRoot: MoveTreeNode): boolean {
  const size = [...walkPreOrder(snapshot)].length
  return liveRoot.countNodes() === size && !treeDiffers(snapshot, liveRoot)
}

/** Whether one tree has every move and every comment of another. */
export function holdsTree(whole: MoveTreeNode, part: MoveTreeNode): boolean {
  if (shortFen(whole.getFen() ?? '') !== shortFen(part.getFen() ?? '')) return false
  const pending: [MoveTreeNode, MoveTreeNode][] = [[whole, part]]
  for (let pair = pending.pop(); pair; pair = pending.pop()) {
    const [node, wanted] = pair
    if (wanted.comment && wanted.comment !== node.comment) return false
    for (const child of wanted.next) {
      const match = node.getChildByUciMove(child.move)
      if (!match) return false
      pending.push([match, child])
    }
  }
  return true
}

export function isTreeSnapshot(value: unknown): value is TreeSnapshot {
  const pending = [value]
  while (pending.length > 0) {
    const node = pending.pop()
    if (!isJsonObject(node) || !Array.isArray(node.next)) return false
    if (![node.move, node.comment, node.fen].every((text) => typeof text === 'string')) return false
    for (const child of node.next) pending.push(child)
  }
  return true
}

function hasComment(top: MoveTreeNode): boolean {
  for (const { comment } of walkPreOrder(top)) if (comment) return true
  return false
}
