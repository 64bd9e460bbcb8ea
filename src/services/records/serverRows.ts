import type { GameRecord } from '@/core/records/gameRecord'
import type { IndexItem, ItemsIndex } from './collectionsApi'
import type { RecordListParams, RecordPage } from './gameRecordsApi'

export const SERVER_PAGE_SIZE = 100
/** As many requests at a time leave room for what the user does meanwhile. */
const MOST_PARALLEL_PAGES = 3

export interface ServerRowsSource {
  list(query: RecordListParams): Promise<RecordPage>
  itemsIndex(collectionId: string): Promise<ItemsIndex>
  /** Throws when somebody else has signed in. */
  checkAccount(): void
}

export type ServerRows = ReturnType<typeof createServerRows>

/** What the server answers to one query, fetched only as far as somebody asked and then kept. */
export function createServerRows(query: RecordListParams, source: ServerRowsSource) {
  const rows: GameRecord[] = []
  const pages = new Map<number, Promise<RecordPage>>()
  let total = Infinity
  let isDone = false
  let fetching: Promise<void> | null = null
  let index: Promise<IndexItem[] | null> | null = null

  /** The first rows in the order of the query, and how many there are in all. */
  async function firstRows(count: number): Promise<RecordPage> {
    while (!isDone && rows.length < count) {
      fetching ??= fetchNext(count).finally(() => {
        fetching = null
      })
      await fetching
    }
    return { items: rows.slice(0, count), total }
  }

  async function fetchNext(count: number): Promise<void> {
    const missing = Math.min(count, total) - rows.length
    const isFirst = total === Infinity
    const pageCount = isFirst ? 1 : Math.ceil(missing / SERVER_PAGE_SIZE)
    const next = rows.length / SERVER_PAGE_SIZE + 1
    const fetched = await Promise.all(
      Array.from({ length: Math.min(pageCount, MOST_PARALLEL_PAGES) }, (_, place) =>
        fetchPage(next + place),
      ),
    )
    source.checkAccount()
    total = fetched[0].total
    rows.push(...fetched.flatMap((page) => page.items))
    isDone = rows.length >= total || fetched.some((page) => page.items.length < SERVER_PAGE_SIZE)
  }

  /** A page for itself, without those before it. */
  function readPage(number: number): Promise<RecordPage> {
    const known = pages.get(number)
    if (known) return known
    const fetched = checked(fetchPage(number)).catch((error: unknown) => {
      pages.delete(number)
      throw error
    })
    pages.set(number, fetched)
    return fetched
  }

  /** The whole manual order of a collection; null when the server can't tell all of it. */
  function itemsIndex(collectionId: string): Promise<IndexItem[] | null> {
    index ??= checked(source.itemsIndex(collectionId))
      .then(readIndex)
      .catch((error: unknown) => {
        index = null
        throw error
      })
    return index
  }

  function readIndex({ items, truncated, owner_only, sort }: ItemsIndex): IndexItem[] | null {
    if (truncated || !owner_only || sort !== 'manual') return null
    return query.kind ? items.filter(({ kind }) => kind === query.kind) : items
  }

  async function fetchPage(number: number): Promise<RecordPage> {
    source.checkAccount()
    return source.list({ ...query, page: number, page_size: SERVER_PAGE_SIZE })
  }

  async function checked<Answer>(request: Promise<Answer>): Promise<Answer> {
    const answer = await request
    source.checkAccount()
    return answer
  }

  return { firstRows, readPage, itemsIndex }
}
