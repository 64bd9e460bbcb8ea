import type { Collection } from '@/core/records/collection'
import { collectionTitle } from '@/services/records/collectionTitle'

export interface ReadingItem {
  /** "" for the games of a book. */
  id: string
  title: string
  kind: string
  /** A list is searched by them as well. */
  red_player?: string
  black_player?: string
}

/** What a reading keeps of a record. */
export function toReadingItem(record: ReadingItem): ReadingItem {
  const { id, title, kind, red_player = '', black_player = '' } = record
  return { id, title: title ?? '', kind, red_player, black_player }
}

export type ReadingSource = 'collection' | 'all' | 'uncategorized' | 'local'

export type FetchReadingPage = (
  page: number,
  pageSize: number,
) => Promise<{ items: readonly ReadingItem[]; total: number }>

/** A list that is read record by record, and the place in it. */
export interface ReadingContext {
  source: ReadingSource
  title: string
  /** The collection's; "folder" for all other lists. */
  kind: string
  collectionId: string | null
  query: string
  readonly: boolean
  recursive: boolean
  sort: string
  tag: string | null
  items: ReadingItem[]
  total: number
  /** -1 before the first record is opened. */
  index: number
  hasMore: boolean
  loading: boolean
  /** The last page that was loaded. */
  page: number
  pageSize: number
  fetchPage: FetchReadingPage | null
}

const NOTHING_READ: ReadingContext = {
  source: 'collection',
  title: '',
  kind: 'folder',
  collectionId: null,
  query: '',
  readonly: false,
  recursive: false,
  sort: 'manual',
  tag: null,
  items: [],
  total: 0,
  index: -1,
  hasMore: false,
  loading: false,
  page: 0,
  pageSize: 50,
  fetchPage: null,
}

/** The reading of a collection whose items are at hand. */
export function collectionReading(
  collection: Partial<Pick<Collection, 'id' | 'title' | 'kind'>>,
  items: readonly ReadingItem[],
): ReadingContext {
  return {
    ...NOTHING_READ,
    title: collectionTitle(collection),
    kind: collection.kind || 'folder',
    collectionId: collection.id ?? null,
    items: [...items],
    total: items.length,
  }
}

/** The reading of a list that is loaded page by page. */
export function listReading(
  source: 'all' | 'uncategorized',
  {
    query = '',
    sort = 'created_at_desc',
    tag = null,
    fetchPage = null,
  }: Partial<Pick<ReadingContext, 'query' | 'sort' | 'tag' | 'fetchPage'>> = {},
): ReadingContext {
  return { ...NOTHING_READ, source, query, sort, tag, fetchPage, items: [], hasMore: true }
}

/** The reading of a book that is open on this device. */
export function localBookReading(
  { books }: { books: readonly { info?: { title?: string } | null }[] },
  title: string,
  untitledLabel: string,
): ReadingContext {
  const items = books.map(({ info }, place) => ({
    id: '',
    title: info?.title?.trim() || `${untitledLabel} ${place + 1}`,
    kind: 'game',
  }))
  return { ...NOTHING_READ, source: 'local', title, items, total: items.length }
}

/** Where a record stands among the items that are loaded, or -1. */
export function readingIndexOf({ items }: ReadingContext, recordId: string): number {
  return items.findIndex(({ id }) => id === recordId)
}

type ReadingName = Partial<
  Pick<ReadingContext, 'source' | 'tag' | 'collectionId' | 'recursive' | 'query'>
> & { sort?: string | null }

/** Whether two contexts, or what a route asks for, go through the same list. */
export function isSameReading(a: ReadingName, b: ReadingName): boolean {
  return nameOf(a) === nameOf(b)
}

function nameOf({ source, sort, tag, collectionId, recursive, query }: ReadingName): string {
  const isCollection = source === 'collection'
  return JSON.stringify([
    source,
    sort || (isCollection ? 'manual' : 'created_at_desc'),
    tag || null,
    ...(isCollection ? [collectionId, Boolean(recursive)] : [query || '']),
  ])
}
