/**
 * One byte for each of the 90 points, at index row × 9 + file. Row 0 is Black's back rank, file 0 is at Red's left.
 * 0 means an empty point.
 */
export type BoardArray = Uint8Array

/** [x, y]: file 0 to 8 from red's left, row 0 to 9 from black's back rank. */
export type Point = [x: number, y: number]

export type MoveCord = [from: Point, to: Point]

/** "w" is red. */
export type Side = 'w' | 'b'

/** What a move does, or why it can't be played. A map of moves holds one for each point. */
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

/** A game as a tree of plain objects. Every reader of a record format returns one, and every writer takes one. */
export interface PlainMoveNode {
  /** Position text of the start position; on the top node only. */
  fen?: string
  /** Missing only on the top node. */
  move?: string
  /** On the top node only: the first move of the text that can't be played. Most readers stop there. */
  unplayed?: string
  /** On the top node only: the file ends in the middle of the game. */
  isCut?: true
  comment: string
  next: PlainMoveNode[]
  /** Which move of `next` continues the main line. An index that doesn't exist means the first. */
  defaultIndex: number
}
