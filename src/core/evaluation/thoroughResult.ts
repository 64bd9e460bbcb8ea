import { isFiniteNumber } from '@/core/numbers'
import { canReplaceScoreInfo } from './engineInfo'
import { type CandidateRow, copyWdl, type EngineMove } from './engineMoves'
import type { AnalysedNode } from './nodeAnalysis'
import { ScoreType, scoreSortKey, type ScoreInfo } from './score'
import { clampThoroughDepth, readMaxMoves } from './thoroughLimits'

/** What a thorough analysis of a position should have reached. */
export interface ThoroughGoal {
  depth?: number
  maxMoves?: number
  /** Gives nothing for a position whose legal moves aren't known. */
  countLegalMoves?: (node: AnalysedNode) => number | null | undefined
}

export function isThoroughComplete(
  node: AnalysedNode | null | undefined,
  { depth, maxMoves, countLegalMoves }: ThoroughGoal,
): boolean {
  if (!node?.engineMoves?.length || !isFiniteNumber(node.thoroughDepth)) return false
  const isDeepEnough = node.thoroughDepth >= clampThoroughDepth(depth)
  if (!isDeepEnough && !node.thoroughTruncated) return false

  // A rejected candidate ended the search: no other move is good enough.
  if (node.engineMoves.some(({ accepted }) => accepted === false)) return true
  const accepted = node.engineMoves.length
  if (accepted >= readMaxMoves(maxMoves) || !countLegalMoves) return true
  const legalMoves = countLegalMoves(node)
  return !isFiniteNumber(legalMoves) || accepted >= legalMoves
}

/** The best move with its score, where an earlier search went as deep; it needn't be searched again. */
export function knownThoroughResult(
  { scoreInfo, engineMoves }: Pick<AnalysedNode, 'scoreInfo' | 'engineMoves'>,
  depth: number,
): CandidateRow | null {
  if (depth <= 0 || !scoreInfo || scoreInfo.bound || scoreInfo.depth < depth) return null
  const best = engineMoves?.at(0)
  if (!best?.move) return null
  // A deeper record may stand beside a shallower list, whose best move is another one.
  const { score } = scoreInfo
  if (best.score && scoreSortKey(best.score) !== scoreSortKey(score)) return null
  const wdl = copyWdl(scoreInfo.wdl)
  return { move: best.move, score: { ...score }, wdl, depth: scoreInfo.depth, bound: false }
}

/**
 * Writes the candidates of a thorough analysis to their position, and the first one's score unless a
 * deeper record stands there. Gives the new record.
 */
export function storeThoroughCandidates(
  node: AnalysedNode,
  candidates: readonly EngineMove[],
  depth: number,
  scoreType: ScoreType = ScoreType.ELO,
  { truncated = false }: { truncated?: boolean } = {},
): ScoreInfo | null {
  node.engineMoves = candidates.map(copyCandidate)
  node.thoroughDepth = depth
  node.thoroughTruncated = truncated

  const best = candidates.at(0)
  if (!best?.score || !canReplaceScoreInfo(node.scoreInfo, depth)) return null
  const wdl = copyWdl(best.wdl)
  node.scoreInfo = {
    depth,
    score: { ...best.score },
    scoreType,
    ...(wdl && { wdl }),
    ...(isFiniteNumber(best.winPercent) && { winPercent: best.winPercent }),
  }
  return node.scoreInfo
}

function copyCandidate(candidate: EngineMove): EngineMove {
  const { move, score, depth, accepted, winPercent } = candidate
  const wdl = copyWdl(candidate.wdl)
  return {
    move,
    score,
    depth,
    accepted,
    ...(isFiniteNumber(winPercent) && { winPercent }),
    ...(wdl && { wdl }),
    ...(candidate.bound && { bound: true }),
  }
}
