/*
 * Decides whether a server notice is in force, picks its texts for a language, and works out
 * whether a dialog is due from the times it was shown. Those times are passed in and a changed
 * copy is returned, so the caller has to keep the result.
 */
import { textOf } from '@/core/records/jsonValue'
import type { Notice } from './clientConfig'
import { pickLocalized } from './pickLocalized'

const MAX_SEEN_NOTICES = 20

/** When each dialog notice was last shown, by its id. */
export type SeenNotices = Readonly<Record<string, number>>

export function noticeStyle(notice: Notice): 'dialog' | 'banner' {
  return notice.style === 'dialog' ? 'dialog' : 'banner'
}

export function isNoticeActive(
  notice: Notice | null | undefined,
  dismissedIds: readonly string[],
  now: number,
): notice is Notice {
  if (!notice?.id || dismissedIds.includes(notice.id)) return false
  // A missing or unreadable end gives NaN, and the notice then runs without end.
  const until = Date.parse(notice.until ?? '')
  return Number.isNaN(until) || until > now
}

/** Plain texts of the server's: whoever shows them takes no markup from them. */
export function noticeTexts(notice: Notice | null, locale: string) {
  const localText = (texts: unknown, plain: unknown) => textOf(pickLocalized(texts, locale, plain))
  return {
    title: localText(notice?.title_i18n, notice?.title),
    body: localText(notice?.body_i18n, notice?.body),
    buttonText: localText(notice?.button_text_i18n, notice?.button_text),
  }
}

/** Whether a dialog notice is due again. */
export function shouldShowNotice(notice: Notice | null, seen: SeenNotices, now: number): boolean {
  // No dismissed ids are passed: a dialog is held back by its seen time instead.
  if (!isNoticeActive(notice, [], now) || noticeStyle(notice) === 'banner') return false
  if (notice.repeat === 'always') return true
  const lastShown = seen[notice.id ?? ''] ?? 0
  if (!(lastShown > 0)) return true
  return notice.repeat === 'daily' && dayOf(lastShown) !== dayOf(now)
}

export function rememberNoticeShown(seen: SeenNotices, id: string, time: number): SeenNotices {
  // Sorted by time, since an object lists number-like ids in numeric order, not in the order they
  // were added.
  const others = Object.entries(seen)
    .filter(([other]) => other !== id)
    .toSorted(([, a], [, b]) => b - a)
  // This one and 19 others make 20; a notice that drops out counts as never shown.
  return Object.fromEntries([[id, time], ...others.slice(0, MAX_SEEN_NOTICES - 1)])
}

const dayOf = (time: number) => new Date(time).toDateString()
