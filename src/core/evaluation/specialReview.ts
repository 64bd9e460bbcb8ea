/*
 * Turns the evidence stored at a position into the special verdict of a move played from it:
 * brilliant, great or miss. The move must already be classified, and win percentages must be known
 * before and after it. Best and excellent moves are held against the parent's evidence and
 * candidate list; the others can at most be a miss. A great move also needs positions that are new
 * on their path, which a walk of the whole tree finds out.
 */
import { shortFen } from '@/core/board/position'
import { findRoot } from '@/core/tree/treeWalk'
import { candidateWinPercents, isCriticalGap } from './candidateWins'
import { listLegalMoves } from './legalMoves'
import type { MoveClass } from './moveClass'
import type { AnalysedNode, BrilliantEvidence, SpecialReview } from './nodeAnalysis'
import { SPECIAL_REVIEW_LIMITS } from './specialEvidence'
import { moveWinPercents } from './winPercent'

type IsRepeated = (node: AnalysedNode) => boolean

/** Gives classified moves their special verdicts, from the evidence that their positions hold. */
export function assignSpecialReviews(nodes: readonly AnalysedNode[]): void {
  // Filled at the first question and then reused, so a call that never asks pays for no tree walk.
  // It is built from that node's root, so the nodes passed in must belong to one tree.
  let repeated: Set<AnalysedNode> | null = null
  const isRepeated = (node: AnalysedNode) => {
    repeated ??= repeatedPositionNodes(findRoot(node))
    return repeated.has(node)
  }
  for (const node of nodes) node.specialReview = nodeSpecialReview(node, isRepeated)
}

function nodeSpecialReview(node: AnalysedNode, isRepeated: IsRepeated): SpecialReview | null {
  const { parent, classification } = node
  const percents = moveWinPercents(node)
  if (!parent || !percents) return null
  if (classification === 'best' || classification === 'excellent') {
    return specialVerdict(node, parent, percents.after, isRepeated)
  }
  return missVerdict(classification, parent)
}

/** The opponent had erred, and the answer let it pass. */
function missVerdict(severity: MoveClass | null, parent: AnalysedNode): SpecialReview | null {
  if (severity !== 'mistake' && severity !== 'blunder') return null
  // The parent must itself be a move, so the first move of a tree is no answer. A missed win
  // counts as the opponent's error here, though not as a severity of the answer.
  const isAnswerToMistake = parent.parent !== null && isMistake(parent.classification)
  return isAnswerToMistake ? { kind: 'miss', reason: 'missedOpportunity', severity } : null
}

function isMistake(moveClass: MoveClass | null): boolean {
  return moveClass === 'mistake' || moveClass === 'blunder' || moveClass === 'missed_win'
}

/** Only a thorough candidate list for the very same position text can bear a verdict. */
function specialVerdict(
  node: AnalysedNode,
  parent: AnalysedNode,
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
  // A sacrifice that fails these tests can still turn out great below.
  if (brilliant && isNearBest && winAfter >= SPECIAL_REVIEW_LIMITS.holding) {
    return brilliantVerdict(brilliant, (candidates[index].score?.mate ?? 0) > 0)
  }
  if (!great || index > 0 || !isCriticalGap(wins[0] - wins[1])) return null
  const legalMoveCount = listLegalMoves(fen).length
  // A single legal move is forced, not great. The repetition tests come last because the first of
  // them may walk the whole tree.
  if (legalMoveCount < 2 || isRepeated(parent) || isRepeated(node)) return null
  return { kind: 'great', reason: 'onlyMoveGreat', legalMoveCount }
}

function brilliantVerdict(evidence: BrilliantEvidence, forcedMate: boolean): SpecialReview {
  const { reply, piece, loss, acceptedWin, acceptedMate, line, regains } = evidence
  const found = { forcedMate, reply, piece, loss, acceptedWin, acceptedMate, line, regains }
  // Mate outranks regained material as the reason, whether the move itself forces it or only the
  // capture runs into it.
  if (forcedMate || acceptedMate !== null) {
    return { kind: 'brilliant', reason: 'sacrificeMate', ...found }
  }
  const reason = regains ? 'sacrificeRegain' : 'sacrificeCompensation'
  return { kind: 'brilliant', reason, ...found }
}

/** Board and side to move: what makes two positions the same. */
export function positionKey(node: AnalysedNode): string {
  return shortFen(node.getFen() ?? '')
}

/** The nodes whose position already stood on their own way from the root. */
export function repeatedPositionNodes(root: AnalysedNode): Set<AnalysedNode> {
  const repeated = new Set<AnalysedNode>()
  const timesOnPath = new Map<string, number>()
  const steps: { node: AnalysedNode; leaving: boolean }[] = [{ node: root, leaving: false }]
  for (let step = steps.pop(); step; step = steps.pop()) {
    const { node, leaving } = step
    const key = positionKey(node)
    const times = timesOnPath.get(key) ?? 0
    timesOnPath.set(key, leaving ? times - 1 : times + 1)
    if (leaving) continue
    if (times > 0) repeated.add(node)
    // Lies under the children on the stack, so the count drops only after the whole subtree.
    // Otherwise the same position in a sibling variation would pass for a repetition. On a path A,
    // B, A the second A finds a count of 1 and is added.
    steps.push({ node, leaving: true })
    for (const child of node.next) steps.push({ node: child, leaving: false })
  }
  return repeated
}
