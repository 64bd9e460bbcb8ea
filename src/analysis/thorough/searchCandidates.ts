import {
  analyzeCandidates,
  type CandidateProgress,
  type CandidateSearchOptions,
  type SearchRequest,
  type SearchRows,
} from '@/core/evaluation/candidateSearch'
import type { CandidateRow, EngineMove } from '@/core/evaluation/engineMoves'

export interface CandidateTools {
  search: (request: SearchRequest) => Promise<SearchRows>
  /** False once nobody waits for the result any more. */
  isCurrent: () => boolean
  onProgress: (part: Partial<CandidateProgress>) => void
}

export interface CandidateWish extends Omit<CandidateSearchOptions, keyof CandidateTools> {
  legalMoves: readonly string[]
  /** The best move, when it needn't be searched again. */
  known: CandidateRow | null
}

/**
 * The good moves of a position, or none when the engine didn't get to the end: a list that breaks off would
 * pass for a whole one.
 */
export async function searchCandidates(
  { known, ...wish }: CandidateWish,
  { search, isCurrent, onProgress }: CandidateTools,
  failure: string,
): Promise<EngineMove[]> {
  try {
    return await analyzeCandidates({
      ...wish,
      known: known && wish.legalMoves.includes(known.move) ? known : null,
      async search(request) {
        const rows = isCurrent() ? await search(request) : []
        if (rows.length === 0 && isCurrent()) throw new Error('The engine gave no answer')
        return rows
      },
      onProgress(part) {
        if (isCurrent()) onProgress(part)
      },
    })
  } catch (error) {
    console.warn(failure, error)
    return []
  }
}
