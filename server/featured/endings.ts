/*
 * Turns each ending lesson into a featured game when the module loads, by joining it with its
 * stored line of moves. A "!" behind a move becomes a note and is then taken out of the moves.
 */
import { makeMoveByUci } from '@/core/board/moves'
import { fenToBoard } from '@/core/board/position'
import { isInCheck } from '@/core/game/rules'
import { type EndingLesson, endingLessons } from './endingLessons'
import lines from './endings.json'
import type { FeaturedGame } from './featuredCollection'

const ONLY_MOVE = {
  '1-0': '只有这一着能赢。\nThe only move that wins.',
  '1/2-1/2': '只有这一着能守和。\nThe only move that holds the draw.',
}

/** Behind the only moves that keep the result stands "!". */
const lineOf: Readonly<Record<string, string>> = lines

export const endingGames: readonly FeaturedGame[] = endingLessons.map((lesson) => {
  const { title, fen, idea, result } = lesson
  const moves = lineOf[fen].split(' ')
  const notes = moves.map((move) => (move.endsWith('!') ? ONLY_MOVE[result] : ''))
  // The last move's note gives way to the closing one, even where that move has a "!". With the
  // idea in front, there is one note more than moves.
  notes[notes.length - 1] = closingNote(lesson, moves)
  return {
    title,
    fen,
    notes: [idea, ...notes],
    moves: moves.join(' ').replaceAll('!', ''),
    result,
    cover: 'start',
  }
})

function closingNote({ fen, result }: EndingLesson, moves: string[]): string {
  if (result === '1/2-1/2') return '红方无法取胜，和棋。\nRed can’t make progress: a draw.'
  // Four characters are the move itself; a "!" would be the fifth.
  const end = moves.map((move) => move.slice(0, 4)).reduce(makeMoveByUci, fenToBoard(fen))
  return isInCheck(end, 'b')
    ? '将死。\nCheckmate.'
    : '黑方无着可走，困毙也是输。\nBlack has no move left, and that loses too.'
}
