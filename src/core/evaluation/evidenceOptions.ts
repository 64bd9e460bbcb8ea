import type { Search } from './candidateSearch'
import type { EngineMove } from './engineMoves'
import type { ScoreType } from './score'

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
