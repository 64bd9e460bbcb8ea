import type { EngineMove } from './engineMoves'
import type { MoveClass } from './moveClass'
import type { EngineScore, ScoreInfo } from './score'
import type { SpecialMoveEvidence } from './specialEvidence'
import type { SpecialReview } from './specialReview'

/** A forced mate that the move made longer, in moves. */
export interface MateDelay {
  before: number
  after: number
}

/** The best move of the piece that made a node's move, from the same square. */
export interface PieceBest {
  move: string
  score: EngineScore | null
}

/** The limits with which a game was analysed; 0 is no limit. */
export interface AnalysisParams {
  movetime: number
  depth: number
  nodes: number
}

/** What the analysis keeps on a node of the move tree. The tree carries it and never reads it. */
export interface NodeAnalysis {
  scoreInfo: ScoreInfo | null
  engineMoves: EngineMove[] | null
  classification: MoveClass | null
  mateDelayed: MateDelay | null
  specialReview?: SpecialReview | null
  specialMoveEvidence?: SpecialMoveEvidence | null
  pieceBest?: PieceBest | null
  /** Depth of `engineMoves` when they come from a thorough analysis. */
  thoroughDepth?: number | null
  thoroughTruncated?: boolean
  /** On the root only. */
  analysisParams?: AnalysisParams | null
}
