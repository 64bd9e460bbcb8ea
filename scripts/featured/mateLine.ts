import { makeMove, uciMoveToMoveCord } from '@/core/board/moves'
import { fenToBoard } from '@/core/board/position'
import { getAllPossibleMoveCords, isInCheck } from '@/core/game/rules'
import type { BoardArray, Side } from '@/core/types'
import { matingPatternOf } from './matingPattern'

/** A study as the application keeps it, in one line, with what puts it in its place among the others. */
export interface MateLine {
  text: string
  count: number
  /** How many checks red can choose from on the way. */
  choices: number
}

/** Nothing when the moves don't end in a pattern with a name. */
export function toMateLine(fen: string, moves: string[]): MateLine | undefined {
  const pattern = matingPatternOf(fen, moves)
  if (!pattern) return undefined
  const marked: string[] = []
  let choices = 0
  let board = fenToBoard(fen)
  for (const [index, move] of moves.entries()) {
    const isRed = index % 2 === 0
    if (isRed) choices += legalBoards(board, 'w').filter((after) => isInCheck(after, 'b')).length
    board = makeMove(board, uciMoveToMoveCord(move))
    marked.push(isRed && legalBoards(board, 'b').length === 1 ? `${move}!` : move)
  }
  const text = [pattern, fen.split(' ')[0], ...marked].join(' ')
  return { text, count: (moves.length + 1) / 2, choices }
}

function legalBoards(board: BoardArray, side: Side): BoardArray[] {
  return getAllPossibleMoveCords(board, side)
    .map((move) => makeMove(board, move))
    .filter((after) => !isInCheck(after, side))
}
