import { storeToRefs } from 'pinia'
import { toRaw } from 'vue'
import { accountTicket } from '@/services/records/accountTicket'
import { apiData } from '@/services/records/apiData'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { useAuthStore } from '../auth'
import { type ReadingContext, toReadingItem } from './readingContext'

const PAGE_SIZE = 50

const loading = new WeakMap<ReadingContext, Promise<void>>()

/** Loads a list as far as the index, if it goes so far. Answers whether there is an item. */
export async function ensureReadingIndex(context: ReadingContext, index: number): Promise<boolean> {
  while (context.hasMore && index >= context.items.length) await loadNextOnce(context)
  return index >= 0 && index < context.items.length
}

/** While a page is loading, this returns the same request. */
function loadNextOnce(context: ReadingContext): Promise<void> {
  const key = toRaw(context)
  const current = loading.get(key) ?? loadNext(context).finally(() => loading.delete(key))
  loading.set(key, current)
  return current
}

async function loadNext(context: ReadingContext): Promise<void> {
  const checkAccount = accountTicket(storeToRefs(useAuthStore()).session)
  const { fetchPage = null } = context
  const page = context.page + 1
  context.loading = true
  try {
    const { items, total } = fetchPage
      ? await fetchPage(page, PAGE_SIZE)
      : await apiData(gameRecordsApi.list(queryOf(context, page)), 'list failed')
    checkAccount()
    context.items.push(...items.map(toReadingItem))
    context.page = page
    context.total = total ?? context.items.length
    context.hasMore = items.length === PAGE_SIZE && context.items.length < context.total
  } finally {
    context.loading = false
  }
}

function queryOf({ source, query, sort, tag }: ReadingContext, page: number) {
  const isUncategorized = source === 'uncategorized'
  return {
    page,
    page_size: PAGE_SIZE,
    search: query || undefined,
    uncategorized: isUncategorized || undefined,
    kind: isUncategorized ? undefined : ('game' as const),
    sort,
    tag,
  }
}
