import { isFiniteNumber } from '@/core/numbers'
import type { CandidateInput, EngineMove } from './engineMoves'
import { normalizeScore, type ScoreType } from './score'
import { SPECIAL_REVIEW_LIMITS } from './specialEvidence'
import { capWinPercent, countMaterial, scoreToWinPercent } from './winPercent'

export interface CandidateList {
  fen: string
  candidates: readonly EngineMove[] | null | undefined
  /** The depth that every candidate reached. */
  depth: number | null | undefined
  scoreType?: ScoreType
}

type Candidate = CandidateInput & { winPercent?: number | null }

/** A candidate's capped win percentage; a bound has none. */
function rowWinPercent(
  row: Candidate | null | undefined,
  fen: string,
  scoreType?: ScoreType,
): number | null {
  if (!row?.move || row.bound) return null
  if (isFiniteNumber(row.winPercent)) return capWinPercent(row.winPercent)
  const options = { scoreType, material: countMaterial(fen) }
  return capWinPercent(scoreToWinPercent(normalizeScore(row.score), row.wdl, options))
}

/** The win percentages of a list in its order, or nothing unless all of it was searched deep enough. */
export function candidateWinPercents({
  fen,
  candidates,
  depth,
  scoreType,
}: CandidateList): number[] | null {
  if (!isFiniteNumber(depth) || depth < SPECIAL_REVIEW_LIMITS.minDepth) return null
  const wins = (candidates ?? []).map((row) => rowWinPercent(row, fen, scoreType))
  const known = wins.filter((win) => win !== null)
  return known.length >= 2 && known.length === wins.length ? known : null
}

/** How far the first row leads the second. */
export function topTwoCandidateGap(
  rows: readonly (Candidate | null | undefined)[],
  fen: string,
  scoreType?: ScoreType,
): number | null {
  const first = rowWinPercent(rows.at(0), fen, scoreType)
  const second = rowWinPercent(rows.at(1), fen, scoreType)
  return first === null || second === null ? null : first - second
}

export function isCriticalGap(gap: number): boolean {
  return gap >= SPECIAL_REVIEW_LIMITS.criticalGap
}
