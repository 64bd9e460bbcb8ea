import { makeMove, uciMoveToMoveCord } from '@/core/board/moves'
import { getSide, oppositeSide } from '@/core/board/pieces'
import { boardToFen, fenToBoard, fenToTurn, getPiece } from '@/core/board/position'
import { dataToNode_DhtmlXQ, digitsToMoves, readTags, writeTag } from '@/core/kestrune/text/dhtmlXq'
import type { GameRecord } from './gameRecord'

const FORM = 'DhtmlXQ'

/** Characters of a main line that are read: ten thousand moves, which nobody ever played. */
const LONGEST_LINE = 40_000

type Summarized = Partial<Pick<GameRecord, 'content' | 'meta' | 'cover_fen' | 'move_count'>>

/**
 * The record with what lists show of its game: the number of moves and a position for its cover.
 * Without content the record comes back as it is.
 */
export function summarizeRecord<T extends Summarized>(record: T): T {
  if (!record.content) return record
  const { moveCount, endFen } = readMainLine(record.content.moveTree)
  return {
    ...record,
    move_count: moveCount,
    cover_fen: chooseCover(record, record.content.ptr.fen, endFen),
  }
}

/**
 * A cover that is set stays. The stored tree of a game of covered pieces doesn't tell what was turned;
 * its pointer does.
 */
export function chooseCover(
  { cover_fen, meta }: Pick<Summarized, 'cover_fen' | 'meta'>,
  pointerFen: string,
  endFen: string,
): string {
  return cover_fen || (meta?.variant === 'jieqi' ? pointerFen : '') || endFen
}

/**
 * Reads the main line alone: a library is imported by the thousand, and its trees can be large. What
 * comes from outside may be no game at all, and must not keep its reader busy for seconds.
 */
export function readMainLine(moveTree: string): { moveCount: number; endFen: string } {
  const tags = readTags(moveTree, FORM)
  const valueOf = (wanted: string) =>
    tags.findLast(({ name }) => name === wanted)?.value.slice(0, LONGEST_LINE) ?? ''
  const beginning = ['fen', 'binit', 'movelist'].map((name) => writeTag(FORM, name, valueOf(name)))
  const start = dataToNode_DhtmlXQ(beginning.join(''), true)

  const moves = digitsToMoves(valueOf('movelist'))
  let board = fenToBoard(start)
  let turn = fenToTurn(start)
  for (const move of moves) {
    const cord = uciMoveToMoveCord(move)
    turn = oppositeSide(getSide(getPiece(board, cord[0])))
    board = makeMove(board, cord)
  }
  return { moveCount: moves.length, endFen: boardToFen(board, turn) }
}
