import type { Side } from '@/core/types'
import type { CloudThinkingRow } from '@/engine/cloud/useCloudLookup'
import type { UciInfo } from '@/engine/output/uciInfo'

/** A line of the engine. Its score is seen from the side at the bottom of the board. */
export interface EngineThinkingRow extends UciInfo {
  type: 'engine'
  board_side: Side
  move_side: Side
  /** The position that was searched, without moves. */
  fen: string
  pvMoves: string[]
  /** Names of the line's moves, or of its first ones, separated by blanks. */
  pvChn?: string
}

/** A move out of an opening book, named by `book`. */
export interface BookThinkingRow extends Omit<CloudThinkingRow, 'type'> {
  type: 'book'
  book: string
}

export type ThinkingDetailRow = EngineThinkingRow | CloudThinkingRow | BookThinkingRow

/** Lines of one pass of the search, or the one move that was taken from elsewhere. */
export type ThinkingGroup = readonly ThinkingDetailRow[]

/** What the engine does: it analyses, plays one side or both, or rests. */
export type EngineThinkingMode = 'analyze' | 'play' | 'off'

/** A line that somebody points at or opens. */
export interface PickedLine {
  detail: ThinkingDetailRow
  /** The move of the line; null for the line as a whole. */
  index: number | null
  anchor: HTMLElement
}
