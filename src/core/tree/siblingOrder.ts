import { isJsonObject } from '@/core/records/jsonValue'
import type { MoveTreeNode } from './moveTreeNode'
import { defaultFirst, walkPreOrder } from './treeWalk'

/**
 * The tree's text writes the main line first. Where it doesn't stand first, this holds the moves in their order, by
 * the number that the position has in the text.
 */
export type SiblingOrder = Record<number, string>

/** Null when the text alone tells the order. */
export function writeSiblingOrder(root: MoveTreeNode): SiblingOrder | null {
  const order: SiblingOrder = {}
  let number = 0
  for (const node of walkPreOrder(root, defaultFirst)) {
    if (node.next.indexOf(node.getNext()) > 0) order[number] = listMoves(node).join(' ')
    number += 1
  }
  return Object.keys(order).length > 0 ? order : null
}

/** For a tree that was just read from its text. */
export function restoreSiblingOrder(root: MoveTreeNode, order: unknown): void {
  if (!isJsonObject(order)) return
  const nodes = [...walkPreOrder(root)]
  for (const [number, moves] of Object.entries(order)) {
    const node = nodes[Number(number)]
    if (node && typeof moves === 'string') sortChildren(node, moves.split(' '))
  }
}

/**
 * The text may have been changed by somebody who didn't know of the order. Where the moves are no longer the same,
 * the order of the text stays.
 */
function sortChildren(node: MoveTreeNode, moves: readonly string[]): void {
  if (String(moves.toSorted()) !== String(listMoves(node).toSorted())) return
  const main = node.getNext()
  node.next.sort((one, other) => moves.indexOf(one.move) - moves.indexOf(other.move))
  node.defaultIndex = node.next.indexOf(main)
}

function listMoves({ next }: MoveTreeNode): string[] {
  return next.map(({ move }) => move)
}
