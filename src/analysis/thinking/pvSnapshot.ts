import type { EngineScore } from '@/core/evaluation/score'
import type { Side } from '@/core/types'

/** A line of the engine as it was when somebody opened it. */
export interface PvSnapshot {
  /** The position before the line's first move. */
  fen: string
  moves: readonly string[]
  lastMove: string | null
  score: EngineScore | null
  /** The side from which the score is seen. */
  boardSide: Side
  moveSide: Side
  depth: number | null
  multipv: number
  showRank: boolean
}
