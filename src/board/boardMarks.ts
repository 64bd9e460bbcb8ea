import type { MoveCord, Point } from '@/core/types'

/** Marks that a host lays over the position. */

/** A move of the tree from the shown position; `index` counts from 1. */
export interface MoveVariant {
  moveCord: MoveCord
  index: number
}

export interface CandidateArrow extends MoveVariant {
  kind: 'tree' | 'engine' | 'book'
  current?: boolean
  /** An engine's candidate that wasn't taken up. */
  faint?: boolean
  best?: boolean
  highlighted?: boolean
}

/** A better move that is being looked at. */
export interface ReviewPreview {
  from: Point
  to: Point
  /** Another arrow shows it already. */
  merged?: boolean
}

/** First moves or replies by the number of the engine's line. */
export type HintMoves = Readonly<Record<string, MoveCord>>
