import type { CandidateProgress } from '@/core/evaluation/candidateSearch'

/** How far a search that takes a position's candidates one by one has come. */
export type SearchProgress = Partial<Pick<CandidateProgress, 'move' | 'depth' | 'round'>> & {
  fen: string
}
