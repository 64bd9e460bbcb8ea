import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { findRoot } from '@/core/tree/treeWalk'
import { candidateWinPercents, isCriticalGap } from './candidateWins'
import { listLegalMoves } from './legalMoves'
import { repeatedPositionNodes } from './repeatedPositions'
import type { MoveClass } from './moveClass'
import { SPECIAL_REVIEW_LIMITS, type BrilliantEvidence } from './specialEvidence'
import { moveWinPercents } from './winPercent'

/** A special verdict on a move, apart from its class. */
export type SpecialReview =
  | ({
      kind: 'brilliant'
      reason: 'sacrificeMate' | 'sacrificeRegain' | 'sacrificeCompensation'
      forcedMate: boolean
    } & Omit<BrilliantEvidence, 'depth'>)
  | { kind: 'great'; reason: 'onlyMoveGreat'; legalMoveCount: number }
  | { kind: 'miss'; reason: 'missedOpportunity'; severity: 'mistake' | 'blunder' }

type IsRepeated = (node: MoveTreeNode) => boolean

/** Gives classified moves their special verdicts, from the evidence that their positions hold. */
export function assignSpecialReviews(nodes: readonly MoveTreeNode[]): void {
  let repeated: Set<MoveTreeNode> | null = null
  const isRepeated = (node: MoveTreeNode) => {
    repeated ??= repeatedPositionNodes(findRoot(node))
    return repeated.has(node)
  }
  for (const node of nodes) node.specialReview = nodeSpecialReview(node, isRepeated)
}

function nodeSpecialReview(node: MoveTreeNode, isRepeated: IsRepeated): SpecialReview | null {
  const { parent, classification } = node
  const percents = moveWinPercents(node)
  if (!parent || !percents) return null
  if (classification === 'best' || classification === 'excellent') {
    return specialVerdict(node, parent, percents.after, isRepeated)
  }
  return missVerdict(classification, parent)
}

/** The opponent had erred, and the answer let it pass. */
function missVerdict(severity: MoveClass | null, parent: MoveTreeNode): SpecialReview | null {
  if (severity !== 'mistake' && severity !== 'blunder') return null
  const isAnswerToMistake = parent.parent !== null && isMistake(parent.classification)
  return isAnswerToMistake ? { kind: 'miss', reason: 'missedOpportunity', severity } : null
}

function isMistake(moveClass: MoveClass | null): boolean {
  return moveClass === 'mistake' || moveClass === 'blunder' || moveClass === 'missed_win'
}

/** Only a thorough candidate list for the very same position text can bear a verdict. */
function specialVerdict(
  node: MoveTreeNode,
  parent: MoveTreeNode,
  winAfter: number,
  isRepeated: IsRepeated,
): SpecialReview | null {
  const evidence = parent.specialMoveEvidence
  if (!evidence || evidence.fen !== parent.getFen()) return null
  const { fen, moves } = evidence
  const { brilliant, great } = moves[node.move] ?? {}
  const candidates = parent.engineMoves ?? []
  const wins = candidateWinPercents({ fen, candidates, depth: parent.thoroughDepth })
  const index = candidates.findIndex(({ move }) => move === node.move)
  if (!wins || index < 0) return null

  const isNearBest = wins[0] - wins[index] <= SPECIAL_REVIEW_LIMITS.nearBest
  if (brilliant && isNearBest && winAfter >= SPECIAL_REVIEW_LIMITS.holding) {
    return brilliantVerdict(brilliant, (candidates[index].score?.mate ?? 0) > 0)
  }
  if (!great || index > 0 || !isCriticalGap(wins[0] - wins[1])) return null
  const legalMoveCount = listLegalMoves(fen).length
  if (legalMoveCount < 2 || isRepeated(parent) || isRepeated(node)) return null
  return { kind: 'great', reason: 'onlyMoveGreat', legalMoveCount }
}

function brilliantVerdict(evidence: BrilliantEvidence, forcedMate: boolean): SpecialReview {
  const { reply, piece, loss, acceptedWin, acceptedMate, line, regains } = evidence
  const found = { forcedMate, reply, piece, loss, acceptedWin, acceptedMate, line, regains }
  if (forcedMate || acceptedMate !== null) {
    return { kind: 'brilliant', reason: 'sacrificeMate', ...found }
  }
  const reason = regains ? 'sacrificeRegain' : 'sacrificeCompensation'
  return { kind: 'brilliant', reason, ...found }
}
