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

/** Classes again what a new score of a position bears on: the move to it, the replies, and the answers to those. */
export function classifyAround(scored: AnalysedNode): void {
  classifyMoves([scored, ...scored.next, ...scored.next.flatMap(({ next }) => next)])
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
