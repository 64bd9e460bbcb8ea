import { textOf } from '@/core/records/jsonValue'
import { isLocalId } from '@/core/records/localId'
import type { ReadingContext, ReadingSource } from './readingContext'
import { expandShortId, shortId } from './shortId'

/** The lists of the library show so many records a page. */
const LIST_PAGE_SIZE = 20

type Query = Record<string, string>

/** An address of the analysis screen. */
export interface ReadingRoute {
  path: string
  query?: Query
}

/** The list, and the place in it, that a route asks for. */
export interface ReadingListSpec {
  source: ReadingSource
  collectionId: string | null
  recursive: boolean
  /** -1 when the route names no place. */
  index: number
  query: string
  sort: string | null
  tag: string | null
  /** The record was pressed in the list: no other one may come in its place. */
  exact?: true
}

export interface ReadingSpec {
  recordId: string | null
  /** The moves down to the position that the route shows. */
  path: string
  /** null when a record is opened by itself. */
  spec: ReadingListSpec | null
}

export interface ReadingLocation {
  name?: unknown
  params: Record<string, unknown>
  query: Record<string, unknown>
}

export function recordRoute(recordId: string, query: Query = {}): ReadingRoute {
  return routeTo(`/r/${shortId(recordId)}`, query)
}

export function collectionReadRoute(
  collectionId: string,
  index: number,
  recursive = false,
  sort = 'manual',
  recordId: string | null = null,
): ReadingRoute {
  return routeTo(`/c/${shortId(collectionId)}/${positionOf(index)}`, {
    subtree: recursive ? '1' : '',
    sort: sort === 'manual' ? '' : sort,
    rid: recordId ? shortId(recordId) : '',
  })
}

export function listReadRoute(
  source: string,
  index: number,
  query = '',
  sort = '',
  tag: string | null = null,
  /** Finds the record even when others have come before it. */
  recordId: string | null = null,
): ReadingRoute {
  const list = source === 'uncategorized' ? 'u' : 'all'
  return routeTo(`/${list}/${positionOf(index)}`, {
    q: query,
    sort,
    tag: tag ?? '',
    rid: recordId ? shortId(recordId) : '',
  })
}

/** Leads to the record of a route, or nowhere. Other routes go on with what follows one that is gone. */
export const exactRoute = ({ path, query }: ReadingRoute): ReadingRoute => ({
  path,
  query: { ...query, exact: '1' },
})

export function readingRoute(context: ReadingContext, index: number): ReadingRoute {
  const { source, collectionId, recursive, sort, query, tag, items } = context
  return source === 'collection' && collectionId
    ? collectionReadRoute(collectionId, index, recursive, sort, items[index]?.id)
    : listReadRoute(source, index, query, sort, tag)
}

/** The list that is read, open at the current record; null for a book of this device. */
export function readingReturnRoute(context: ReadingContext): ReadingRoute | null {
  const { source, collectionId, index, items, recursive, sort, tag, query } = context
  if (source === 'local') return null
  // With the collections inside, the record may stand in the list of another one.
  const page = recursive ? 0 : Math.floor(index / LIST_PAGE_SIZE)
  const place = {
    page: page > 0 ? String(page + 1) : '',
    focus: shortId(items[index]?.id ?? ''),
    sort,
  }
  if (source === 'collection') return routeTo(`/records/collection/${collectionId}`, place)
  const mode = source === 'uncategorized' ? source : ''
  return routeTo('/records/all', { ...place, mode, q: query, tag: tag ?? '' })
}

export function readingSpecFromRoute({ name, params, query }: ReadingLocation): ReadingSpec {
  const path = textOf(query.path)
  if (name === 'record') return { recordId: idOf(params.rid), path, spec: null }

  const list = listOf({ name, params, query })
  if (!list) return { recordId: idOf(query.recordId), path, spec: null }
  const spec = {
    ...list,
    sort: textOf(query.sort) || null,
    tag: textOf(query.tag) || null,
    ...(query.exact === '1' && { exact: true as const }),
  }
  return { recordId: idOf(query.rid) ?? idOf(query.recordId), path, spec }
}

type List = Omit<ReadingListSpec, 'sort' | 'tag'>

const NO_COLLECTION = { collectionId: null, recursive: false }

function listOf({ name, params, query }: ReadingLocation): List | null {
  const index = Math.max(0, wholeOf(params.n) - 1)
  switch (name) {
    case 'collectionRead':
      return collectionList(params.cid, index, query.subtree === '1')
    case 'allRead':
      return { source: 'all', ...NO_COLLECTION, index, query: textOf(query.q) }
    case 'uncatRead':
      return { source: 'uncategorized', ...NO_COLLECTION, index, query: textOf(query.q) }
    default:
      return olderListOf(query)
  }
}

/** Addresses of older releases name the list in their query. */
function olderListOf(query: ReadingLocation['query']): List | null {
  const source = query.ctx
  const index = Math.max(-1, wholeOf(query.ctxIndex, -1))
  if (source === 'collection') return collectionList(query.ctxId, index, false)
  if (source !== 'all' && source !== 'uncategorized') return null
  return { source, ...NO_COLLECTION, index, query: textOf(query.q) }
}

function collectionList(id: unknown, index: number, recursive: boolean): List | null {
  const collectionId = idOf(id)
  return collectionId ? { source: 'collection', collectionId, recursive, index, query: '' } : null
}

function routeTo(path: string, query: Query): ReadingRoute {
  const given = Object.entries(query).filter(([, value]) => value)
  return given.length > 0 ? { path, query: Object.fromEntries(given) } : { path }
}

/** Addresses count from 1. */
const positionOf = (index: number) => Math.max(0, index) + 1

/** Ids of this device have no short form. */
const idOf = (value: unknown) => (isLocalId(value) ? value : expandShortId(value))

function wholeOf(value: unknown, otherwise = 0): number {
  const number = Number.parseInt(textOf(value), 10)
  return Number.isNaN(number) ? otherwise : number
}
