import { shortFen } from '@/core/board/position'
import { isJsonObject } from '@/core/records/jsonValue'
import type { MoveTreeNode } from './moveTreeNode'
import { walkPreOrder } from './treeWalk'

/** What people write into a game, as it stood at some moment. */
export interface TreeSnapshot {
  move: string
  comment: string
  /** Only on the start position. */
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

/** What became of a game since: nothing, further moves, or work that can't be played again. */
export type TreeChange = 'same' | 'moves' | 'notes'

/**
 * What would be lost by going back to the snapshot. Comments, the order and removal of moves and the
 * start position count as notes; moves that were merely tried out don't.
 */
export function changeSince(snapshot: TreeSnapshot, liveRoot: MoveTreeNode): TreeChange {
  const change = compare(snapshot, liveRoot)
  return change === 'losses' ? 'notes' : change
}

/** Whether all of the snapshot is still there, in the same order: moves and comments were only added. */
export function hasGrownFrom(snapshot: TreeSnapshot, liveRoot: MoveTreeNode): boolean {
  return compare(snapshot, liveRoot) !== 'losses'
}

function compare(snapshot: TreeSnapshot, liveRoot: MoveTreeNode): TreeChange | 'losses' {
  if (shortFen(snapshot.fen) !== shortFen(liveRoot.getFen() ?? '')) return 'losses'
  let change: TreeChange = 'same'
  const pending: [TreeSnapshot, MoveTreeNode][] = [[snapshot, liveRoot]]
  for (let pair = pending.pop(); pair; pair = pending.pop()) {
    const [old, live] = pair
    if (old.move !== live.move || live.next.length < old.next.length) return 'losses'
    if (old.comment && old.comment !== live.comment) return 'losses'
    const added = live.next.slice(old.next.length)
    if (old.comment !== live.comment || added.some(hasComment)) change = 'notes'
    else if (added.length > 0 && change === 'same') change = 'moves'
    old.next.forEach((child, index) => pending.push([child, live.next[index]]))
  }
  return change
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
