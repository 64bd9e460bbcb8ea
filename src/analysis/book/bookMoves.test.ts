/*
 * Checks the choice of book moves and the drafts for new entries on small made-up data. Chance and
 * the book's answers are passed in as functions, so the results are fixed and no book is opened.
 */
import { expect, it, test } from 'vitest'
import type { BookAnswer, BookMove } from '@/services/platform/openingBook'
import { bookEntryDraft, bookMoveChoices, bookScoreFromEngine } from './bookEntries'
import {
  BOOK_SETTINGS_DEFAULTS,
  bookFenKey,
  bookLineMarks,
  normalizeBookSettings,
  pickBookMove,
} from './bookMoves'

const bookMove = (move: string, score = 0): BookMove => ({
  move,
  score,
  games: 1,
  sources: [],
  primary: 'Book',
})
const answer = (...moves: string[]): BookAnswer => ({
  hit: moves.length > 0,
  moves: moves.map((move) => bookMove(move)),
  disabled: [],
})

it('reads stored settings without trust', () => {
  // An unknown mode, an empty score and a negative count fall back to the defaults, '12.7' is read
  // as 12, and the unknown key is dropped.
  const stored = { auto_move: 'worst', min_score: '', min_games: -1, max_ply: '12.7', other: 1 }
  expect(normalizeBookSettings(stored)).toEqual({ ...BOOK_SETTINGS_DEFAULTS, max_ply: 12 })
  expect(normalizeBookSettings({ auto_move: 'off', min_score: -3.5, max_ply: 0 })).toEqual({
    auto_move: 'off',
    min_score: -3,
    min_games: 0,
    max_ply: 0,
  })
  expect(bookFenKey('9/9 r - - 0 1')).toBe('9/9 w')
})

// The scores weigh 31, 21 and 1.
it.each([
  [0, 'a'],
  [30.9 / 53, 'a'],
  [31.1 / 53, 'b'],
  [52.1 / 53, 'c'],
  [1, 'c'],
])('picks weighted moves by their scores: %f', (point, move) => {
  // The weights add up to 53. At 30.9 the point still lies in the first 31, at 31.1 in the next
  // 21; a point of 1 uses up all weights and falls to the last move.
  const moves = [bookMove('a', 10), bookMove('b', 0), bookMove('c', -20)]
  expect(pickBookMove(moves, 'weighted', () => point)?.move).toBe(move)
})

test.each<[string, Record<string, BookAnswer | null>, [string, string][]]>([
  [
    'a game that leaves the book',
    { 0: answer('a'), 1: answer('x') },
    [
      ['0', 'in'],
      ['1', 'out'],
    ],
  ],
  ['a game that was never in it', { 0: null, 1: answer('b') }, []],
  ['another first move', { 0: answer('x') }, [['0', 'out']]],
  ['an unknown position', { 0: answer('a'), 2: answer('c') }, [['0', 'in']]],
])('marks the moves of %s', (_, answers, marks) => {
  // The ply serves as the position too, so the keys of the answers above are plies. A key left out
  // gives undefined, unlike null.
  const line = ['a', 'b', 'c'].map((move, ply) => ({ moveId: `${ply}`, fen: `${ply}`, move }))
  expect([...bookLineMarks(line, (fen) => answers[fen])]).toEqual(marks)
})

it('suggests an entry from what the user or the engine knows', () => {
  const lines = [{ move: 'h2e2', score: { mate: -2 }, perspective: 'b', mover: 'w' } as const]
  const own = { score: 7, memo: 'Mine', valid: false }
  const known = { ...answer(), disabled: [{ ...bookMove('b2e2'), own }] }
  expect(bookEntryDraft('b2e2', known, lines)).toMatchObject({ ...own, existing: true })
  // Mate in 2 against Black is -29998 from Black's view; White is to move, so the sign turns.
  expect(bookEntryDraft('c3c4', known, lines)).toMatchObject({ score: 29_998, existing: false })
  expect(bookScoreFromEngine({}, {})).toBeNull()
  expect(bookMoveChoices(['c3c4', 'h2e2', ''], lines).map(({ from }) => from)).toEqual([
    'list',
    'list',
  ])
})
