import type { BoardArray, MoveCord, Point } from '@/core/types'
import { BOARD_FILES, fastCopyBoard, isOnBoard } from './position'

const FILE_LETTERS = 'abcdefghi'

/** The whole text of a move such as "h2e2". */
export const UCI_MOVE_PATTERN = /^[a-i][0-9][a-i][0-9]$/

/** Check a text from outside with this before you convert it. */
export function isMoveText(text: string): boolean {
  return UCI_MOVE_PATTERN.test(text)
}

function pointToText([x, y]: Point): string {
  return `${FILE_LETTERS.charAt(x)}${9 - y}`
}

/** A wrong letter gives x = -1, and a missing or wrong digit gives y = NaN. */
function textToPoint(text: string): Point {
  const x = text ? FILE_LETTERS.indexOf(text.charAt(0)) : -1
  return [x, 9 - Number.parseInt(text.charAt(1), 10)]
}

export function moveCordToUciMove([from, to]: MoveCord): string {
  return pointToText(from) + pointToText(to)
}

export function uciMoveToMoveCord(move: string): MoveCord {
  return [textToPoint(move.slice(0, 2)), textToPoint(move.slice(2, 4))]
}

/** Plays a move on a copy of the board. If a point is off the board, nothing moves. */
export function makeMove(board: BoardArray, [from, to]: MoveCord): BoardArray {
  const after = fastCopyBoard(board)
  if (!isOnBoard(...from) || !isOnBoard(...to)) return after
  const fromIndex = from[1] * BOARD_FILES + from[0]
  const piece = after[fromIndex]
  after[fromIndex] = 0
  after[to[1] * BOARD_FILES + to[0]] = piece
  return after
}

export function makeMoveByUci(board: BoardArray, move: string): BoardArray {
  return makeMove(board, uciMoveToMoveCord(move))
}
