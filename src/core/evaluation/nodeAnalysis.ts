import type { BoardArray, Side } from '@/core/types'
import type { EngineMove } from './engineMoves'
import type { MoveClass } from './moveClass'
import type { EngineScore, ScoreInfo } from './score'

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

/** Pieces whose loss can be a sacrifice. */
export type SacrificePiece = 'r' | 'n' | 'c'

/** What the reply searches proved about a sacrifice. */
export interface BrilliantEvidence {
  /** The capture that leaves the mover the lowest win percentage. */
  reply: string
  piece: SacrificePiece
  /** Material lost, in exchange values. */
  loss: number
  /** The mover's win percentage after the reply. */
  acceptedWin: number
  /** Moves in which the mover mates after the reply. */
  acceptedMate: number | null
  depth: number
  /** Starts with the reply. */
  line: string[]
  /** The mover has the material back at the end of the line. */
  regains: boolean
}

/** How far the only good move leads, as a shallow search and a deeper confirmation see it. */
export interface GreatEvidence {
  shallowDepth: number
  shallowGap: number
  confirmDepth?: number
  confirmGap?: number
}

export interface MoveEvidence {
  brilliant?: BrilliantEvidence
  great?: GreatEvidence
}

/** Kept on the position before the moves; worth nothing for any other position text. */
export interface SpecialMoveEvidence {
  fen: string
  moves: Record<string, MoveEvidence>
}

/** A special verdict on a move, apart from its class. */
export type SpecialReview =
  | ({
      kind: 'brilliant'
      reason: 'sacrificeMate' | 'sacrificeRegain' | 'sacrificeCompensation'
      forcedMate: boolean
    } & Omit<BrilliantEvidence, 'depth'>)
  | { kind: 'great'; reason: 'onlyMoveGreat'; legalMoveCount: number }
  | { kind: 'miss'; reason: 'missedOpportunity'; severity: 'mistake' | 'blunder' }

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

/** Of a move whose analysis was cleared. */
export const UNANALYSED: Partial<NodeAnalysis> = {
  scoreInfo: null,
  engineMoves: null,
  thoroughDepth: null,
  thoroughTruncated: false,
  classification: null,
  mateDelayed: null,
  specialReview: null,
  specialMoveEvidence: null,
  pieceBest: null,
}

/** A move of a game and the position after it, as far as the evaluation reads them. */
export interface AnalysedNode extends NodeAnalysis {
  board: BoardArray | null
  /** Empty at the root. */
  move: string
  /** Who made the move; at the root, who is not to move. */
  side: Side | ''
  parent: AnalysedNode | null
  next: AnalysedNode[]
  defaultIndex: number
  getFen(): string | null
}
