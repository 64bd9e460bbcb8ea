import type { EngineScore, Wdl } from './score'

/** One candidate move of a position. A node keeps them best first. */
export interface EngineMove {
  move: string
  score: EngineScore | null
  depth?: number | null
  /** Of a thorough analysis: whether the move is good enough. Only `false` rejects. */
  accepted?: boolean
  winPercent?: number | null
  wdl?: Wdl | null
  bound?: boolean
  pv?: string[]
}
