/*
 * Copies a game tree with its files mirrored, working from a stack of node pairs instead of
 * recursion, so that a long game can't exhaust the call stack.
 */
import type { PlainMoveNode } from '@/core/types'
import { turnFen, turnMove } from './mirror'

/** A copy of a game with its files mirrored. */
export function mirrorTree(root: PlainMoveNode): PlainMoveNode {
  const top: PlainMoveNode = { ...root, fen: turnFen(root.fen ?? ''), next: [] }
  const pending: [PlainMoveNode, PlainMoveNode][] = [[root, top]]
  for (let pair = pending.pop(); pair; pair = pending.pop()) {
    const [node, copy] = pair
    copy.next = node.next.map((child) => {
      // An empty or absent move is kept as it is, not mirrored.
      const childCopy = { ...child, move: child.move && turnMove(child.move), next: [] }
      pending.push([child, childCopy])
      return childCopy
    })
  }
  return top
}
