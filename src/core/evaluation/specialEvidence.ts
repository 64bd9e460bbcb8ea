import { isMoveText } from '@/core/board/moves'
import { fenMovePiece } from '@/core/kestrune/position/position'
import type { Search } from './candidateSearch'
import type { EngineMove } from './engineMoves'
import { canPlay } from './legalMoves'
import type { AnalysedNode, MoveEvidence, SacrificePiece } from './nodeAnalysis'
import type { ScoreType } from './score'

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

export const SACRIFICE_PIECES: readonly SacrificePiece[] = ['r', 'n', 'c']

export function isSacrificePiece(letter: unknown): letter is SacrificePiece {
  return SACRIFICE_PIECES.some((piece) => piece === letter)
}

/** What the searches for evidence work on. */
export interface EvidenceOptions {
  fen: string
  /** The position's deep candidate list. */
  moves: readonly EngineMove[]
  /** The moves that were tried from there; only these get evidence. */
  playedMoves?: readonly string[]
  search?: Search
  depth?: number
  /** Milliseconds. */
  movetime?: number
  nodes?: number
  scoreType?: ScoreType
  /** Asked before and after every search. */
  cancelled?: () => boolean
}

/** Clears the engine's hash table and tells whether it did. */
export type ClearHash = () => boolean | Promise<boolean>

/** What was found for each played move; nothing where there is no evidence. */
export type EvidenceMap<Evidence> = Record<string, Evidence | null>

export function withoutEvidence(playedMoves: readonly string[]): Record<string, null> {
  return Object.fromEntries(playedMoves.filter(isMoveText).map((move) => [move, null]))
}

/** Writes the findings of one kind to their position. Evidence for another position text goes. */
export function mergeSpecialEvidence<Kind extends keyof MoveEvidence>(
  node: AnalysedNode,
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

/** Plays a line up to its first illegal move. */
export function replayLine(
  start: string,
  moves: readonly string[],
  max: number = SPECIAL_REVIEW_LIMITS.maxLine,
): { line: string[]; position: string } {
  const line: string[] = []
  let position = start
  for (const move of moves.slice(0, max)) {
    if (!canPlay(position, move)) break
    position = fenMovePiece(position, move)
    line.push(move)
  }
  return { line, position }
}
