import { defaultChild } from '@/core/tree/treeWalk'
import type { PlainMoveNode } from '@/core/types'

/**
 * A line of moves that leaves branch `parent` at `step`, as an alternative to that branch's move
 * there. Steps count from the start position; branch 0 is the main line.
 */
export interface Branch {
  parent: number
  step: number
  nodes: PlainMoveNode[]
}

/** A variation as a text names it. Its numbers stay text: they are only compared. */
export interface NamedBranch {
  parent: string
  step: string
  name: string
  moves: string[]
}

/** Comments by branch and step, as in "0_3"; "0_0" is the start position's. */
export type BranchComments = ReadonlyMap<string, string>

/** Cuts a tree into its lines. A branch stands behind its parent, and alternatives keep their order. */
export function treeToBranches(top: PlainMoveNode): Branch[] {
  const branches: Branch[] = []
  const pending: { first: PlainMoveNode; parent: number; step: number }[] = []

  const postponeAlternatives = (node: PlainMoveNode, parent: number, step: number) => {
    const main = defaultChild(node)
    for (const first of node.next.toReversed()) {
      if (first !== main) pending.push({ first, parent, step })
    }
  }

  postponeAlternatives(top, 0, 1)
  const main = defaultChild(top)
  if (main) pending.push({ first: main, parent: 0, step: 1 })

  for (let start = pending.pop(); start; start = pending.pop()) {
    const nodes: PlainMoveNode[] = []
    for (let node: PlainMoveNode | undefined = start.first; node; node = defaultChild(node)) {
      nodes.push(node)
      postponeAlternatives(node, branches.length, start.step + nodes.length)
    }
    branches.push({ parent: start.parent, step: start.step, nodes })
  }
  return branches
}

/**
 * Hangs the lines back together. A variation may stand in front of its parent; one whose parent
 * never comes is left out.
 */
export function branchesToTree(
  fen: string,
  mainLine: string[],
  variations: NamedBranch[],
  comments: BranchComments,
): PlainMoveNode {
  const top: PlainMoveNode = { fen, comment: comments.get('0_0') ?? '', next: [], defaultIndex: 0 }
  const queue = [...variations]
  const waiting = new Map<string, NamedBranch[]>()
  /** The node from which a branch plays its move of a step. */
  const origins = new Map<string, PlainMoveNode>()

  const registerOrigin = (key: string, node: PlainMoveNode) => {
    origins.set(key, node)
    for (const variation of waiting.get(key) ?? []) queue.push(variation)
    waiting.delete(key)
  }

  const hang = (origin: PlainMoveNode, branch: string, firstStep: number, moves: string[]) => {
    let node = origin
    let step = firstStep
    registerOrigin(`${branch}_${step}`, node)
    for (const move of moves) {
      const comment = comments.get(`${branch}_${step}`) ?? ''
      const child: PlainMoveNode = { move, comment, next: [], defaultIndex: 0 }
      node.next.push(child)
      node = child
      step += 1
      registerOrigin(`${branch}_${step}`, node)
    }
  }

  hang(top, '0', 1, mainLine)
  // Grows while it is walked: a parent sets its waiting variations free.
  for (const variation of queue) {
    const key = `${variation.parent}_${variation.step}`
    const origin = origins.get(key)
    if (origin) {
      hang(origin, variation.name, Number(variation.step), variation.moves)
      continue
    }
    const others = waiting.get(key)
    if (others) others.push(variation)
    else waiting.set(key, [variation])
  }
  return top
}
