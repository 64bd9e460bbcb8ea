/*
 * Turns an item of the recent list into a route, a title and a note. The item's type decides
 * whether its collection or its record is used, and the resume index feeds both the route and the
 * progress text. The note joins that progress, or the players, with a relative time measured
 * against the current clock.
 */
import { translate } from '@/locales'
import { collectionTitle } from '@/services/records/collectionTitle'
import type { RecentItem } from '@/services/records/recentApi'
import { recordTitle } from '@/services/records/recordTitle'
import { type ReadingRoute, collectionReadRoute, recordRoute } from '@/stores/reading/readingRoutes'
import { isNamedAfterPlayers, monthAndDay } from '../items/recordItem'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

type Translate = typeof translate

/** Where the reading goes on; null for an item that names nothing. */
export function recentItemRoute(item: RecentItem): ReadingRoute | null {
  // An item typed as a collection but without one falls through to its record, and gives null if
  // that is missing too.
  const { type, collection, record } = item
  if (type === 'collection' && collection) {
    const { resume_record_id = null } = item
    return collectionReadRoute(
      collection.id,
      resumeIndex(item) ?? 0,
      false,
      'manual',
      resume_record_id,
    )
  }
  return record ? recordRoute(record.id) : null
}

export function recentItemTitle(
  { type, collection, record }: RecentItem,
  t: Translate = translate,
) {
  return type === 'collection'
    ? collectionTitle(collection)
    : recordTitle(record ?? {}, t('saveGame.untitled'))
}

/** How far it was read or who played, and when. */
export function recentItemNote(
  item: RecentItem,
  t: Translate = translate,
  locale?: string,
): string {
  const what = item.type === 'collection' ? progressText(item, t) : playersText(item)
  // Empty parts are dropped first, so an unreadable date or unnamed players leave no stray
  // separator.
  return [what, formatRelativeTime(item.viewed_at, t, locale)].filter(Boolean).join(' · ')
}

function progressText(item: RecentItem, t: Translate): string {
  const total = item.collection?.item_count ?? 0
  const index = resumeIndex(item)
  // The index counts from zero and the text from one: index 2 of 5 reads as 3. The cap matters
  // when the collection has shrunk since.
  return index === null || total === 0
    ? t('records.gameCount', { count: total })
    : t('records.recentReadTo', { n: Math.min(index + 1, total), total })
}

function playersText({ record }: RecentItem): string {
  const { red_player: red = '', black_player: black = '' } = record ?? {}
  // Players that the title already names aren't repeated in the note.
  if (isNamedAfterPlayers(recordTitle(record ?? {}), red, black)) return ''
  return red || black ? `${red || '?'} vs ${black || '?'}` : ''
}

/**
 * Zero is a valid index, the first game, so callers must test for null and not for falsiness.
 */
const resumeIndex = ({ resume_index: index }: RecentItem) =>
  typeof index === 'number' && Number.isInteger(index) && index >= 0 ? index : null

/** How long ago; a date where that says more. */
export function formatRelativeTime(
  value: string | number,
  t: Translate = translate,
  locale?: string,
): string {
  const time = typeof value === 'number' ? value : Date.parse(value)
  if (!Number.isFinite(time)) return ''
  // A time ahead of this device's clock counts as zero elapsed, not as a negative number.
  const elapsed = Math.max(0, Date.now() - time)
  // With the default unit, n is the elapsed milliseconds; only messages that show a number pass a
  // unit.
  const say = (key: string, unit = 1) => t(`records.${key}`, { n: Math.floor(elapsed / unit) })
  if (elapsed < MINUTE) return say('timeJustNow')
  if (elapsed < HOUR) return say('timeMinutesAgo', MINUTE)
  if (elapsed < DAY) return say('timeHoursAgo', HOUR)
  // Yesterday means 24 to 48 hours ago, whatever the calendar day. The limits must stay in rising
  // order, since each test relies on the earlier ones having returned.
  if (elapsed < 2 * DAY) return say('timeYesterday')
  if (elapsed < 30 * DAY) return say('timeDaysAgo', DAY)
  return monthAndDay(new Date(time), locale)
}
