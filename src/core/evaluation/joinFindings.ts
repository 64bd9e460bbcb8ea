import { encodeRows } from './cacheRows'
import { type AnalysedNode, UNANALYSED } from './nodeAnalysis'

/**
 * Adds to a game what the engine found about the same moves elsewhere, and where it looked at a position here and there,
 * keeps the better analysis. What one side has cleared since `before`, when both were the same, is cleared for the
 * other, too. Answers whether the game has changed.
 */
export function joinFindings(
  root: AnalysedNode,
  elsewhere: AnalysedNode,
  before: AnalysedNode | null = null,
): boolean {
  let isChanged = false
  const pending: [AnalysedNode, AnalysedNode, AnalysedNode | null][] = [[root, elsewhere, before]]
  for (let triple = pending.pop(); triple; triple = pending.pop()) {
    const [node, other, old] = triple
    if (wasCleared(node, other, old)) {
      Object.assign(node, UNANALYSED)
      isChanged = true
    } else if (!wasCleared(other, node, old) && joinNode(node, other)) {
      isChanged = true
    }
    for (const child of node.next) {
      const match = sameMove(other, child)
      if (match) pending.push([child, match, old && sameMove(old, child)])
    }
  }
  return isChanged
}

const sameMove = ({ next }: AnalysedNode, { move }: AnalysedNode) =>
  next.find((child) => child.move === move) ?? null

/** Whether the other side has cleared all that is known here. What the engine has found since is new to that side. */
function wasCleared(node: AnalysedNode, other: AnalysedNode, old: AnalysedNode | null): boolean {
  if (!old?.scoreInfo || !node.scoreInfo || other.scoreInfo) return false
  return encodeRows([node]) === encodeRows([old])
}

function joinNode(node: AnalysedNode, other: AnalysedNode): boolean {
  const isBetter = isBetterAnalysed(other, node)
  const [best, rest] = isBetter ? [other, node] : [node, other]
  const { scoreInfo, engineMoves, thoroughDepth, thoroughTruncated } = best
  const beside = {
    specialMoveEvidence: best.specialMoveEvidence ?? rest.specialMoveEvidence,
    pieceBest: best.pieceBest ?? rest.pieceBest,
    analysisParams: best.analysisParams ?? rest.analysisParams,
  }
  const hasMore = !node.specialMoveEvidence && Boolean(beside.specialMoveEvidence)
  // The score and the moves belong together.
  Object.assign(node, { scoreInfo, engineMoves, thoroughDepth, thoroughTruncated, ...beside })
  return isBetter || hasMore
}

/** A thorough analysis took a search for each move, and is worth more than a deep look. */
function isBetterAnalysed(one: AnalysedNode, other: AnalysedNode): boolean {
  if (!one.scoreInfo || !other.scoreInfo) return one.scoreInfo !== null && !other.scoreInfo
  const thoroughly = (one.thoroughDepth ?? 0) - (other.thoroughDepth ?? 0)
  return (thoroughly || one.scoreInfo.depth - other.scoreInfo.depth) > 0
}
