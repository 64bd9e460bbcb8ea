import { isMoveText } from '@/core/board/moves'
import { checkMoveCount } from '@/core/tree/gameSize'
import type { PlainMoveNode } from '@/core/types'
import { i2b } from '../position/geometry'
import { arrayToFen } from '../position/position'

/**
 * A node as binary formats store it: behind it stand its first continuation with everything that
 * follows from there, then its siblings.
 */
export interface StoredNode {
  move: string
  comment: string
  hasNext: boolean
  hasSibling: boolean
}

/** Stands where a file ends although more should follow. */
export const CUT = Symbol('cut')

interface StoredPosition {
  /** 90 letters in reading order. */
  board: readonly string[]
  isBlack: boolean
  moveNumber: number
}

/** Builds a game as far as its stored nodes go; the first one is the start position. */
export function readStoredGame(
  position: StoredPosition,
  stored: Iterable<StoredNode | typeof CUT>,
): PlainMoveNode {
  const root: PlainMoveNode = { fen: '', comment: '', next: [], defaultIndex: 0 }
  const nodes = noteCut(root, stored)
  const start = nodes.next().value
  root.comment = start?.comment ?? ''
  if (start?.hasNext) growTree(root, nodes)
  root.fen = startFen(position, root.next.at(0)?.move)
  return root
}

function* noteCut(
  root: PlainMoveNode,
  stored: Iterable<StoredNode | typeof CUT>,
): Generator<StoredNode, void> {
  for (const part of stored) {
    if (part === CUT) root.isCut = true
    else yield part
  }
}

function growTree(root: PlainMoveNode, stored: Iterable<StoredNode>): void {
  const forks: PlainMoveNode[] = []
  let parent = root
  let count = 0
  for (const { move, comment, hasNext, hasSibling } of stored) {
    count += 1
    checkMoveCount(count)
    const node = { move, comment, next: [], defaultIndex: 0 }
    // What names no move stays out of the tree, and its continuations with it.
    if (isMoveText(move)) addChild(parent, node)
    if (hasNext) {
      if (hasSibling) forks.push(parent)
      parent = node
    } else if (!hasSibling) {
      const fork = forks.pop()
      if (!fork) return
      parent = fork
    }
  }
}

/** Most nodes have one child, and a list that grows by `push` keeps room for sixteen more. */
export function addChild(parent: PlainMoveNode, child: PlainMoveNode): void {
  if (parent.next.length === 0) parent.next = [child]
  else parent.next.push(child)
}

/** The first move tells the side to move better than the field that programs forget to set. */
function startFen({ board, isBlack, moveNumber }: StoredPosition, firstMove = ''): string {
  const mover = board[i2b[firstMove.slice(0, 2)] ?? -1] ?? '*'
  const blackMoves = mover === '*' ? isBlack : mover === mover.toLowerCase()
  return `${arrayToFen(board)} ${blackMoves ? 'b' : 'w'} - - 0 ${moveNumber}`
}

/** A node on its way into a file. */
interface PlacedNode {
  node: PlainMoveNode
  hasSibling: boolean
}

/** The nodes of a subtree in the order in which binary formats store them. */
export function* listPlacedNodes(
  top: PlainMoveNode,
  hasSibling = false,
  childrenOf = (node: PlainMoveNode): readonly PlainMoveNode[] => node.next,
): Generator<PlacedNode, void> {
  const pending: PlacedNode[] = [{ node: top, hasSibling }]
  for (let placed = pending.pop(); placed; placed = pending.pop()) {
    yield placed
    const children = childrenOf(placed.node)
    for (let index = children.length - 1; index >= 0; index--) {
      pending.push({ node: children[index], hasSibling: index < children.length - 1 })
    }
  }
}

const results = ['*', '1-0', '0-1', '1/2-1/2']

/** The result of a game from the number under which XQF and CBR keep it. */
export function readResult(code: number): string {
  return results[code] ?? '*'
}

export function resultCode(result = '*'): number {
  return Math.max(0, results.indexOf(result))
}
