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
