import type { AnalysedNode } from './nodeAnalysis'

/**
 * Adds to a game what the engine found about the same moves elsewhere, and where it looked at a position here and there,
 * keeps the better analysis. Answers whether there was anything to add.
 */
export function joinFindings(root: AnalysedNode, elsewhere: AnalysedNode): boolean {
  let hasNew = false
  const pending: [AnalysedNode, AnalysedNode][] = [[root, elsewhere]]
  for (let pair = pending.pop(); pair; pair = pending.pop()) {
    const [node, other] = pair
    if (joinNode(node, other)) hasNew = true
    for (const child of node.next) {
      const match = other.next.find(({ move }) => move === child.move)
      if (match) pending.push([child, match])
    }
  }
  return hasNew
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
