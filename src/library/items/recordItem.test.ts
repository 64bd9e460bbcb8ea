import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sampleRecord } from '../../../tests/support/sampleRecord'
import { positionCardParts, resultVerb, shortRecordDate, studyCardStatus } from './recordItem'

beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 5, 15) }))
afterEach(() => void vi.useRealTimers())

/**
 * Answers the last part of the key and then the named values: 'records.cardMastered' with the date
 * 7/4 becomes 'cardMastered 7/4'.
 */
const t = (key: string, named?: object) =>
  [key.split('.').at(-1), ...Object.values(named ?? {})].join(' ')

test('results are known by their codes and by their words', () => {
  const results = ['1-0', '红胜', ' 黑胜 ', '1/2', '和棋', '*', 'after a long fight', '']
  const verbs = ['redWins', 'redWins', 'blackWins', 'draw', 'draw', null, null, null]
  expect(results.map(resultVerb)).toEqual(verbs)
})

test('a card says what it asks, or its title', () => {
  const meta = { side: 'b', classification: 'blunder' }
  const card = sampleRecord({ kind: 'position', title: 'Card', meta, origin_ply: 3 })
  expect(positionCardParts(card, t)).toEqual(['cardRound 2', 'blackToMove', 'classBlunder'])
  // Ply 0 is a real origin and gives round 1; only null leaves the card with nothing to ask, so
  // its title steps in.
  expect(positionCardParts({ ...card, meta: {}, origin_ply: 0 }, t)).toEqual(['cardRound 1'])
  expect(positionCardParts({ ...card, meta: {}, origin_ply: null }, t)).toEqual(['Card'])
})

test('a card is new, due, or learned until its date', () => {
  const status = (due_at: string | null, interval_days = 3) =>
    studyCardStatus({ due_at, study: { interval_days } }, t, 'en-US').text
  // 'soon' is no date, so it counts as new just as null does.
  expect([null, 'soon', '2026-06-01', '2026-07-04T12:00:00'].map((due) => status(due))).toEqual([
    'cardNew',
    'cardNew',
    'cardDue',
    'cardMastered 7/4',
  ])
  const inSeconds = (seconds: number) => new Date(Date.now() + seconds * 1000).toISOString()
  // With an interval of 0 days the waiting time is shown in place of a date. The inner text is
  // translated too, hence two keys in a row.
  expect(status(inSeconds(600), 0)).toBe('nextDue dueInMinutes 10')
  // 20 seconds are told as 1 minute, not as 0.
  expect(status(inSeconds(20), 0)).toBe('nextDue dueInMinutes 1')
})

test('dates leave out the year that it is', () => {
  // Times without a zone are read as local, so the day is the same wherever the test runs.
  const dates = ['2026-03-07T12:00:00', '2023-03-07T12:00:00', 'x', null]
  expect(dates.map(shortRecordDate)).toEqual(['3-7', '2023-3-7', '', ''])
})
