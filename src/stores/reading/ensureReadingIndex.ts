/*
 * Extends a reading context page by page until a wanted index is inside it or the list ends. The
 * outer loop asks for a round of pages and checks again, as one round may not reach far enough.
 * Callers with the same context share the round that is under way, so no page is appended twice.
 */
import { storeToRefs } from 'pinia'
import { toRaw } from 'vue'
import { accountTicket } from '@/services/records/accountTicket'
import { apiData } from '@/services/records/apiData'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { useAuthStore } from '../auth'
import { type ReadingContext, toReadingItem } from './readingContext'

/** For who goes on far down in a list of thousands: all that stands before has to come first. */
const LARGE_PAGE = 200
const MOST_PARALLEL_PAGES = 3

const loading = new WeakMap<ReadingContext, Promise<void>>()

/** Loads a list as far as the index, if it goes so far. Answers whether there is an item. */
export async function ensureReadingIndex(context: ReadingContext, index: number): Promise<boolean> {
  // Page numbers count in steps of the page size, so it may change just before the first page.
  // Later, pages would overlap or leave gaps.
  const isUntouched = context.page === 0 && !context.loading
  if (isUntouched && index >= LARGE_PAGE) context.pageSize = LARGE_PAGE
  while (context.hasMore && index >= context.items.length) await loadNextOnce(context, index)
  // A negative index loads nothing and answers false.
  return index >= 0 && index < context.items.length
}

/** While pages are loading, this returns the same request. */
function loadNextOnce(context: ReadingContext, index: number): Promise<void> {
  // A reactive proxy and its raw object must lead to the same entry, or two rounds could run side
  // by side.
  const key = toRaw(context)
  const current = loading.get(key) ?? loadNext(context, index).finally(() => loading.delete(key))
  loading.set(key, current)
  return current
}

async function loadNext(context: ReadingContext, index: number): Promise<void> {
  const checkAccount = accountTicket(storeToRefs(useAuthStore()).session)
  const { pageSize, items: known } = context
  // With nothing loaded, index 450 and pages of 200, ceil(451 / 200) asks for pages 1, 2 and 3.
  // Greater distances take more rounds.
  const missing = Math.ceil((index + 1 - known.length) / pageSize)
  const next = Array.from(
    { length: Math.min(missing, MOST_PARALLEL_PAGES) },
    (_, place) => context.page + 1 + place,
  )
  context.loading = true
  try {
    const pages = await Promise.all(next.map((page) => fetchPage(context, page)))
    // The account is checked after the wait and before the context changes.
    checkAccount()
    // A page with fewer items than asked for marks the end, whatever the total says.
    const isFull = pages.every(({ items }) => items.length === pageSize)
    known.push(...pages.flatMap(({ items }) => items.map(toReadingItem)))
    context.page += pages.length
    context.total = pages[0].total ?? known.length
    context.hasMore = isFull && known.length < context.total
  } finally {
    context.loading = false
  }
}

function fetchPage(context: ReadingContext, page: number) {
  return context.fetchPage
    ? context.fetchPage(page, context.pageSize)
    : apiData(gameRecordsApi.list(queryOf(context, page)), 'list failed')
}

function queryOf({ source, query, sort, tag, pageSize }: ReadingContext, page: number) {
  const isUncategorized = source === 'uncategorized'
  return {
    page,
    page_size: pageSize,
    search: query || undefined,
    uncategorized: isUncategorized || undefined,
    kind: isUncategorized ? undefined : ('game' as const),
    sort,
    tag,
  }
}
