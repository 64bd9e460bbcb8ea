import { isMoveText } from '@/core/board/moves'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'

/** When a move is special, and how far the searches go that prove it. */
export const SPECIAL_REVIEW_LIMITS = Object.freeze({
  /** Least depth of candidate lists and reply searches. */
  minDepth: 14,
  /** Win percentages that a sacrifice may lie below the best candidate. */
  nearBest: 1.5,
  /** What the side that sacrifices must keep. */
  holding: 45,
  /** Another move that reaches this without a sacrifice spoils a brilliant one. */
  crushing: 90,
  winning: 75,
  /** How far a great move leads the second candidate. */
  criticalGap: 15,
  /** A great move that leads by less is confirmed by a deeper search. */
  confirmBelow: 20,
  /** Reply searches for one position. */
  maxProbes: 4,
  shallowDepth: 6,
  /** Least material loss, in exchange values. */
  sacrificeLoss: 3,
  maxLine: 20,
})

/** Pieces whose loss can be a sacrifice. */
export const SACRIFICE_PIECES = ['r', 'n', 'c'] as const
export type SacrificePiece = (typeof SACRIFICE_PIECES)[number]

export function isSacrificePiece(letter: unknown): letter is SacrificePiece {
  return SACRIFICE_PIECES.some((piece) => piece === letter)
}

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

/** What was found for each played move; nothing where there is no evidence. */
export type EvidenceMap<Evidence> = Record<string, Evidence | null>

export function withoutEvidence(playedMoves: readonly string[]): Record<string, null> {
  return Object.fromEntries(playedMoves.filter(isMoveText).map((move) => [move, null]))
}

/** Writes the findings of one kind to their position. Evidence for another position text goes. */
export function mergeSpecialEvidence<Kind extends keyof MoveEvidence>(
  node: MoveTreeNode,
  fen: string,
  kind: Kind,
  found: EvidenceMap<NonNullable<MoveEvidence[Kind]>> | null | undefined,
): void {
  if (!found) return
  const old = node.specialMoveEvidence
  const moves: Record<string, MoveEvidence> = old?.fen === fen ? { ...old.moves } : {}
  for (const [move, evidence] of Object.entries(found)) {
    const merged: MoveEvidence = { ...moves[move] }
    if (evidence) merged[kind] = evidence
    else delete merged[kind]
    if (merged.brilliant || merged.great) moves[move] = merged
    else delete moves[move]
  }
  node.specialMoveEvidence = Object.keys(moves).length > 0 ? { fen, moves } : null
}
