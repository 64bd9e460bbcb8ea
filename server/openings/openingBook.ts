import { brotliDecompressSync } from 'node:zlib'
import { boardToFen, fenToBoard, fenToTurn } from '@/core/board/position'
import { turnFen, turnMove } from '@/core/kestrune/position/mirror'
import { packedAnswers } from './packedAnswers'

export interface BookMove {
  move: string
  /** In hundredths of a pawn, from the view of the side to move. */
  score: number
}

/** What the engine answers in known positions, best first. */
export const book = readBook()

function readBook(): Map<string, BookMove[]> {
  const text = brotliDecompressSync(Buffer.from(packedAnswers, 'base64')).toString()
  return new Map(text.split('\n').filter(Boolean).map(readEntry))
}

/** A line of the table: board, side to move, then each move with its score. */
function readEntry(line: string): [key: string, moves: BookMove[]] {
  const [board, side, ...answers] = line.split(' ')
  const moves = answers.map((answer) => ({
    move: answer.slice(0, 4),
    score: Number(answer.slice(4)),
  }))
  return [`${board} ${side}`, moves]
}

/** Move counters say nothing about the opening, and the left wing mirrors the right one. */
export function bookKey(fen: string): string {
  const [position, mirrored] = [fen, turnFen(fen)].map(positionOf)
  return position < mirrored ? position : mirrored
}

function positionOf(fen: string): string {
  return boardToFen(fenToBoard(fen), fenToTurn(fen))
}

/** The known moves of a position, best first. */
export function findBookMoves(fen: string): BookMove[] {
  const key = bookKey(fen)
  const moves = book.get(key) ?? []
  if (key === positionOf(fen)) return moves
  return moves.map(({ move, score }) => ({ move: turnMove(move), score }))
}
