import type { Side } from '@/core/types'

export type CloudMoveType = 'normal' | 'egtb'

/** A move that the cloud database knows. It may say more, as text. */
export interface CloudMove {
  move: string
  /** From the side to move's view. Endgame tables count mates down from 30000. */
  score: number
  rank?: number
  note?: string
  /** "egtb": the move comes out of an endgame table. */
  type?: CloudMoveType
  /** The move's name in the user's language. */
  chn_move_name: string
  [more: string]: string | number | undefined
}

export type CloudRefusal =
  | 'offline'
  | 'rate_limit'
  | 'invalid board'
  | 'unknown'
  | 'checkmate'
  | 'stalemate'

/** What the cloud database says about a position: moves, or why there are none. */
export type ChessDbResult =
  | { msg: ''; side: Side; moveList: CloudMove[]; cached?: true }
  | { msg: CloudRefusal; side: Side; moveList?: undefined; cached?: true }
