import { isFiniteNumber } from '@/core/numbers'
import { normalizeScore, scoreSortKey, type EngineScore, type LooseScore, type Wdl } from './score'

/** The engine's answer for a position that has no legal move, or that it doesn't take. */
export const NO_MOVE = '(none)'

/** One candidate move of a position. A node keeps them best first. */
export interface EngineMove {
  move: string
  score: EngineScore | null
  depth?: number | null
  /** Set by a thorough analysis. `false` means that the move isn't good enough. */
  accepted?: boolean
  winPercent?: number | null
  wdl?: Wdl | null
  bound?: boolean
  pv?: string[]
}

/** A candidate as a search gives it, before anybody looked at it. */
export interface CandidateInput {
  move?: string | null
  score?: LooseScore | null
  wdl?: readonly number[] | null
  depth?: number | null
  bound?: boolean
}

export interface CandidateRow {
  move: string
  score: EngineScore
  wdl: Wdl | null
  depth: number | null
  bound: boolean
}

export function copyWdl(wdl: readonly number[] | null | undefined): Wdl | null {
  if (!wdl || wdl.length < 3) return null
  const [win, draw, loss] = wdl
  return [win, draw, loss]
}

/** The rows that name a move and a score, best first; equal ones keep their order. */
export function normalizeCandidateRows(
  rows: readonly (CandidateInput | null | undefined)[] | null | undefined,
): CandidateRow[] {
  const known: CandidateRow[] = []
  for (const row of rows ?? []) {
    const score = normalizeScore(row?.score)
    if (!row?.move || row.move === NO_MOVE || !score) continue
    known.push({
      move: row.move,
      score,
      wdl: copyWdl(row.wdl),
      depth: isFiniteNumber(row.depth) ? row.depth : null,
      bound: row.bound === true,
    })
  }
  return known.toSorted((a, b) => scoreSortKey(b.score) - scoreSortKey(a.score))
}

/** The depth that every candidate reached. */
export function minCandidateDepth(
  rows: readonly { depth?: number | null }[] | null | undefined,
): number | null {
  const depths = (rows ?? []).map(({ depth }) => depth).filter(isFiniteNumber)
  return depths.length > 0 ? Math.min(...depths) : null
}

export function acceptedMoves(rows: readonly EngineMove[] | null | undefined): string[] {
  return (rows ?? [])
    .filter(({ move, accepted }) => move && accepted !== false)
    .map(({ move }) => move)
}
