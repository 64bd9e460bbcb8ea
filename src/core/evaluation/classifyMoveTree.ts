import { listPostOrder } from '@/core/tree/treeWalk'
import { classifyMove, type MoveClass } from './moveClass'
import type { AnalysedNode, MateDelay } from './nodeAnalysis'
import { assignSpecialReviews } from './specialReview'
import { moveWinPercents } from './winPercent'

/** The longest forced mate, in moves, of which a delay is worth a mark. */
export const MATE_DELAY_MAX = 15

/** Classes every move of a tree from the scores that its positions hold. */
export function classifyMoveTree(root: AnalysedNode): void {
  classifyMoves(listPostOrder(root))
}

/** Classes every move after new searches. */
export function classifySearched(root: AnalysedNode): void {
  const nodes = listPostOrder(root)
  for (const node of nodes) passMatesOn(node)
  classifyMoves(nodes)
}

/** Classes again what a new score of a position bears on: the move to it, the replies, and the answers to those. */
export function classifyAround(scored: AnalysedNode): void {
  if (scored.parent) passMatesOn(scored.parent)
  passMatesOn(scored)
  classifyMoves([scored, ...scored.next, ...scored.next.flatMap(({ next }) => next)])
}

/**
 * A search that mates by a move has proved the mate after it, too. The search of that position may have missed it,
 * and the engine's own move would pass for one that let the mate go.
 */
function passMatesOn({ engineMoves, next }: AnalysedNode): void {
  for (const node of next) {
    const { scoreInfo } = node
    const found = engineMoves?.find(({ move }) => move === node.move)
    const mate = found?.bound ? 0 : (found?.score?.mate ?? 0)
    if (!scoreInfo || mate < 2) continue
    const known = scoreInfo.score.mate ?? -Infinity
    if (known > -mate) continue
    const { depth, nodes, time, scoreType } = scoreInfo
    node.scoreInfo = { depth, nodes, time, score: { mate: 1 - mate }, scoreType, winPercent: 0 }
  }
}

function classifyMoves(nodes: readonly AnalysedNode[]): void {
  const moves = nodes.filter((node) => node.parent !== null)
  for (const node of moves) {
    node.mateDelayed = findMateDelay(node)
    node.classification = classifyNode(node)
  }
  assignSpecialReviews(moves)
}

/** After the fastest mating move one move less is left; two more than that are a delay. */
function findMateDelay(node: AnalysedNode): MateDelay | null {
  const before = node.parent?.scoreInfo?.score.mate
  const mated = node.scoreInfo?.score.mate
  if (before === undefined || mated === undefined) return null
  const isDelay = before >= 1 && before <= MATE_DELAY_MAX && mated < 0 && -mated > before
  return isDelay ? { before, after: -mated } : null
}

function classifyNode(node: AnalysedNode): MoveClass | null {
  const percents = moveWinPercents(node)
  if (!percents) return null
  const hadMate = (node.parent?.scoreInfo?.score.mate ?? 0) > 0
  const stillMates = (node.scoreInfo?.score.mate ?? 1) <= 0
  return classifyMove(percents.before, percents.after, {
    isBestMove: node.parent?.engineMoves?.[0]?.move === node.move,
    mateLost: hadMate && !stillMates,
    afterWinUncapped: percents.afterUncapped,
  })
}
