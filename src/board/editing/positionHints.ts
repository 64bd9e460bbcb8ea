/*
 * Finds both kings by their index on the board and turns missing, misplaced or facing kings into a
 * list of hints, empty when there is nothing to report. A missing king has the index -1, which the
 * palace and facing tests pass over, so it gives no second hint.
 */
import { mayStandOn } from '@/core/board/engineSupport'
import { ChessPiece } from '@/core/board/pieces'
import { BOARD_FILES } from '@/core/board/position'
import { toPoint } from '@/core/game/steps'
import type { BoardArray } from '@/core/types'

export type PositionHint =
  | 'hintNoRedKing'
  | 'hintNoBlackKing'
  | 'hintRedKingPalace'
  | 'hintBlackKingPalace'
  | 'hintKingsFacing'

/** What is wrong with the kings of a position that is being set up. */
export function editCheckHints(board: BoardArray): PositionHint[] {
  const red = board.lastIndexOf(ChessPiece.RED_KING)
  const black = board.lastIndexOf(ChessPiece.BLACK_KING)
  const hints: PositionHint[] = []
  if (red < 0) hints.push('hintNoRedKing')
  if (black < 0) hints.push('hintNoBlackKing')
  if (isOutsidePalace(board, red)) hints.push('hintRedKingPalace')
  if (isOutsidePalace(board, black)) hints.push('hintBlackKingPalace')
  if (areFacing(board, red, black)) hints.push('hintKingsFacing')
  return hints
}

function isOutsidePalace(board: BoardArray, king: number): boolean {
  return king >= 0 && !mayStandOn(board[king], ...toPoint(king))
}

function areFacing(board: BoardArray, red: number, black: number): boolean {
  // Kings on one file are a multiple of `BOARD_FILES` apart, whichever comes first: with nine
  // files, 85 - 4 = 81 leaves no remainder.
  if (red < 0 || black < 0 || (red - black) % BOARD_FILES !== 0) return false
  const last = Math.max(red, black)
  let square = Math.min(red, black) + BOARD_FILES
  // Stops at the first piece in between, or at the other king when the file is open.
  while (square < last && board[square] === 0) square += BOARD_FILES
  return square === last
}
