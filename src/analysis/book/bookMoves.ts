/*
 * Decides which move of an opening book to play by itself and marks how far a game follows the
 * book. Stored settings are first made valid; then separate functions tell whether a ply may be
 * played from the book, drop moves below the limits and pick one of the rest. They share no state
 * and don't call each other, so the order is up to the caller.
 */
import { readNumber } from '@/core/numbers'
import { isJsonObject } from '@/core/records/jsonValue'
import type { BookAnswer, BookMove } from '@/services/platform/openingBook'
import type { ThinkingSettings } from '@/stores/settings/defaults'

export type BookSettings = ThinkingSettings['book']

export const BOOK_AUTO_MOVE_MODES = ['off', 'best', 'weighted', 'random'] as const
export const BOOK_SETTINGS_DEFAULTS: Readonly<BookSettings> = {
  auto_move: 'best',
  min_score: null,
  min_games: 0,
  max_ply: 30,
}

/** Reads stored settings without trust. */
export function normalizeBookSettings(stored: unknown): BookSettings {
  const given = isJsonObject(stored) ? stored : {}
  const defaults = BOOK_SETTINGS_DEFAULTS
  // Fits counts only: a negative number gives way to the default, whereas min_score below may be
  // negative, and null there means no limit.
  const count = (value: unknown, fallback: number) => {
    const number = wholeNumber(value)
    return number === null || number < 0 ? fallback : number
  }
  return {
    auto_move: BOOK_AUTO_MOVE_MODES.find((mode) => mode === given.auto_move) ?? defaults.auto_move,
    min_score: wholeNumber(given.min_score),
    min_games: count(given.min_games, defaults.min_games),
    max_ply: count(given.max_ply, defaults.max_ply),
  }
}

function wholeNumber(value: unknown): number | null {
  // Cuts towards zero, so -3.5 becomes -3.
  const number = readNumber(value)
  return Number.isFinite(number) ? Math.trunc(number) : null
}

/** What tells a position from others in a book: the pieces and the side to move. */
export function bookFenKey(fen: string): string {
  if (!fen) return ''
  const [pieces, side] = fen.split(' ')
  // Any side but 'b' counts as White, also 'r' or a missing one, and the move counters are left
  // out.
  return `${pieces} ${side === 'b' ? 'b' : 'w'}`
}

export function bookAutoMoveAllowed({ auto_move, max_ply }: BookSettings, ply: number): boolean {
  // Plies count from 0 here if the first move is to be covered: a limit of 30 allows 0 to 29, and
  // 0 allows none.
  return auto_move !== 'off' && ply < max_ply
}

export function filterBookMoves(
  moves: readonly BookMove[],
  { min_score, min_games }: BookSettings,
): BookMove[] {
  return moves.filter(
    ({ score, games }) => (min_score === null || score >= min_score) && games >= min_games,
  )
}

export function pickBookMove(
  moves: readonly BookMove[],
  mode: BookSettings['auto_move'],
  random: () => number = Math.random,
): BookMove | null {
  if (moves.length === 0 || mode === 'off') return null
  // Relies on the order of the list and compares no scores.
  if (mode === 'best') return moves[0]
  if (mode === 'random') return moves[Math.floor(random() * moves.length)]
  // Shifted so that the lowest score weighs 1 and every move keeps a chance: scores 5 and 3 weigh
  // 3 and 1, and a random 0.8 gives the point 3.2, which lands on the second.
  const lowest = Math.min(...moves.map(({ score }) => score))
  const weights = moves.map(({ score }) => score - lowest + 1)
  let point = random() * weights.reduce((sum, weight) => sum + weight, 0)
  const picked = weights.findIndex((weight) => (point -= weight) < 0)
  // If no weight takes the point below 0, the index is -1 and at() gives the last move.
  return moves.at(picked) ?? null
}

export interface LinePosition {
  moveId: string
  /** The position before the move. */
  fen: string
  move: string
}

export type BookMark = 'in' | 'out'

/** Which moves of a game are in the book, and which one leaves it. */
export function bookLineMarks(
  line: readonly LinePosition[],
  answerFor: (fen: string) => BookAnswer | null | undefined,
): Map<string, BookMark> {
  const marks = new Map<string, BookMark>()
  for (const { moveId, fen, move } of line) {
    const answer = answerFor(fen)
    // Undefined ends the marking without a verdict, while null counts as a position that the book
    // lacks.
    if (answer === undefined) break
    const isInBook = answer?.hit && answer.moves.some((known) => known.move === move)
    if (!isInBook) {
      // A game that was never in the book gets no mark; a first move is marked 'out' only if the
      // book knows its position.
      if (marks.size > 0 || answer?.hit) marks.set(moveId, 'out')
      break
    }
    marks.set(moveId, 'in')
  }
  return marks
}
