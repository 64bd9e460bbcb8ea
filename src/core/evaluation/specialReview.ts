import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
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

export function assignSpecialReviews(nodes: readonly MoveTreeNode[]): void {
  for (const node of nodes) node.specialReview = null
}
