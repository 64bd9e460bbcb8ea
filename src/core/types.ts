/** 90 bytes, index = row × 9 + file; row 0 is black's back rank, file 0 is red's left. 0 is an empty point. */
export type BoardArray = Uint8Array

/** [x, y]: file 0 to 8 from red's left, row 0 to 9 from black's back rank. */
export type Point = [x: number, y: number]

export type MoveCord = [from: Point, to: Point]

/** "w" is red. */
export type Side = 'w' | 'b'

/** Reachability of a point in a move map, and the verdict on a whole move. */
export const MoveType = {
  INVALID: 0,
  NORMAL: 1,
  CAPTURE: 2,
  BLOCK: 3,
  CHECK: 4,
  CHECKMATE: 5,
  STALEMATE: 6,
  NO_RESPOND_TO_CHECK: 7,
  SUICIDE: 8,
} as const
export type MoveType = (typeof MoveType)[keyof typeof MoveType]

/** The neutral tree in which every record reader delivers a game and every writer takes one. */
export interface PlainMoveNode {
  /** Position text of the start position; on the top node only. */
  fen?: string
  /** On every node but the top. */
  move?: string
  /** On the top node of a game that was read: its first move that can't be played. Most readers end there. */
  unplayed?: string
  comment: string
  next: PlainMoveNode[]
  /** Index of the default child; a value outside `next` means child 0. */
  defaultIndex: number
}
