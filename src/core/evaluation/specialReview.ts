import type { BrilliantEvidence } from './specialEvidence'

/** A special verdict on a move, apart from its class. */
export type SpecialReview =
  | ({
      kind: 'brilliant'
      reason: 'sacrificeMate' | 'sacrificeRegain' | 'sacrificeCompensation'
      forcedMate: boolean
    } & Omit<BrilliantEvidence, 'depth'>)
  | { kind: 'great'; reason: 'onlyMoveGreat'; legalMoveCount: number }
  | { kind: 'miss'; reason: 'missedOpportunity'; severity: 'mistake' | 'blunder' }
