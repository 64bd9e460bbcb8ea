import type { MateDelay } from '@/core/evaluation/nodeAnalysis'
import type { SpecialReview } from '@/core/evaluation/nodeAnalysis'

/** What a sentence of the coach is about, with the line that proves it. */
export interface CoachText {
  text: string
  /** That the move gives up more than it takes, or nothing. */
  trade: string
  /** Where the line starts; null without one. */
  lineFen: string | null
  lineMoves: readonly string[]
  lastMove: string
}

/** The best move, of all pieces or of the one that moved. */
export type ReviewSegment = 'global' | 'piece'

export interface RecommendedMove {
  move: string
  name: string
  winPercent: number | null
}

/** The judgement on a remarkable move. */
export interface MovePanelReview {
  kind: SpecialReview['kind'] | null
  coach: CoachText | null
  title: string
  titleColor: string
  segment: ReviewSegment
  pieceLabel: string
  pieceLoading: boolean
  engineReady: boolean
  hasPieceResult: boolean
  /** The piece had no other move. */
  pieceOnlyMove: boolean
  /** The square that the piece left. */
  pieceFrom: string
  mateDelayed: MateDelay | null
  /** Of the segment that is shown. */
  recommended: RecommendedMove | null
}
