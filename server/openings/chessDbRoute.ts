/*
 * Answers a query for one position with plain text, from the outside database if the settings name
 * one, otherwise from the rules and the built-in book. The position is checked before either is
 * asked.
 */
import { Hono } from 'hono'
import { ValidateFen, fenToBoard, fenToTurn } from '@/core/board/position'
import { isCheckmated, isStalemated } from '@/core/game/rules'
import { Fields } from '../http/fields'
import type { Services } from '../services'
import { findBookMoves } from './openingBook'

const PATIENCE_MS = 8000

/**
 * The known moves of a position, in the plain text that opening databases speak: moves parted by
 * "|", the fields of each by ",". An outside database answers where a setting names one.
 */
export function chessDbRoute({ settings }: Services) {
  const routes = new Hono()
  routes.get('/chessdb.php', async (c) => {
    const board = Fields.ofQuery(c).text('board')
    if (!ValidateFen(board)) return c.text('invalid board')
    if (!settings.chessDbUrl) return c.text(answer(board))
    const text = await askOutside(settings.chessDbUrl, board)
    return text === undefined ? c.text('The database does not answer', 502) : c.text(text)
  })
  return routes
}

function answer(fen: string): string {
  const board = fenToBoard(fen)
  const side = fenToTurn(fen)
  // Finished games are told apart first, so an empty list below means just that the book lacks the
  // position.
  if (isCheckmated(board, side)) return 'checkmate'
  if (isStalemated(board, side)) return 'stalemate'
  const moves = findBookMoves(fen)
  if (moves.length === 0) return 'unknown'
  return moves
    .map(({ move, score }, index) => {
      // Relies on the book's order, best first: the first move gets rank 2 and "!", the others 1
      // and "*".
      const [rank, note] = index === 0 ? [2, '!'] : [1, '*']
      return `move:${move},score:${score},rank:${rank},note:${note}`
    })
    .join('|')
}

async function askOutside(url: string, board: string): Promise<string | undefined> {
  const query = new URLSearchParams({ action: 'queryall', learn: '1', showall: '0', board })
  try {
    // The time limit covers reading the body too, and `await` keeps a failure there inside this
    // `try`, so it also ends as a 502.
    const reply = await fetch(`${url}?${query}`, { signal: AbortSignal.timeout(PATIENCE_MS) })
    return reply.ok ? await reply.text() : undefined
  } catch {
    return undefined
  }
}
