import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { RecentItem } from '@/services/records/recentApi'
import { formatRelativeTime, recentItemNote } from './recentItem'

/**
 * Without an offset this is read as local time, which keeps the expected "4/29" independent of the
 * machine's time zone.
 */
const now = Date.parse('2026-06-15T12:00:00')
const HOUR = 3_600_000
beforeEach(() => void vi.useFakeTimers({ now }))
afterEach(() => void vi.useRealTimers())

const t = (key: string, named: object = {}) =>
  [key.replace('records.', ''), ...Object.values(named)].join(' ')

// A time in the future counts as just now. Yesterday gets the raw milliseconds, 25 × 3,600,000 =
// 90,000,000, while the other units are rounded down.
test.each([
  [-1, 'timeJustNow 0'],
  [0.9, 'timeMinutesAgo 54'],
  [23.9, 'timeHoursAgo 23'],
  [25, 'timeYesterday 90000000'],
  [24 * 29, 'timeDaysAgo 29'],
  [24 * 47, '4/29'],
  [Number.NaN, ''],
])('%d hours ago', (hours, said) => {
  expect(formatRelativeTime(now - hours * HOUR, t, 'en-US')).toBe(said)
})

test('an item tells how far it was read, or who played', () => {
  const item: RecentItem = { id: 'i', type: 'collection', viewed_at: new Date(now).toISOString() }
  const collection = { id: 'c', title: 'Openings', kind: 'folder', item_count: 5 }
  const record = { id: 'r', title: '', red_player: 'Lin', black_player: '' }
  // Index 9 would be the tenth game, so it is capped at the 5 there are; an empty collection shows
  // its count even with an index.
  const cases: [Partial<RecentItem>, string][] = [
    [{ collection, resume_index: 9 }, 'recentReadTo 5 5'],
    [{ collection, resume_index: null }, 'gameCount 5'],
    [{ collection: { ...collection, item_count: 0 }, resume_index: 2 }, 'gameCount 0'],
    [{ type: 'record', record }, 'Lin vs ?'],
  ]
  for (const [fields, said] of cases) {
    expect(recentItemNote({ ...item, ...fields }, t)).toBe(`${said} · timeJustNow 0`)
  }
  const nobody = { ...record, red_player: '' }
  const named = { ...record, title: 'Lin vs Xu', black_player: 'Xu' }
  for (const other of [nobody, named]) {
    expect(recentItemNote({ ...item, type: 'record', record: other }, t)).toBe('timeJustNow 0')
  }
})
