import type { LocationQuery } from 'vue-router'
import { textOf } from '@/core/records/jsonValue'
import { pageFromQuery } from '../lists/pages'

/** Everything that the list of all records shows stands in its address. */
export interface ListAddress {
  mode: 'all' | 'uncategorized'
  q: string
  tag: string | null
  sort: string
  page: number
}

export const DEFAULT_SORT = 'created_at_desc'

const DEFAULTS = new Map([
  ['mode', 'all'],
  ['sort', DEFAULT_SORT],
  ['page', '1'],
])

export function readListAddress(query: LocationQuery): ListAddress {
  const { mode, q, tag, sort } = query
  return {
    mode: mode === 'uncategorized' ? mode : 'all',
    q: textOf(q),
    tag: textOf(tag) || null,
    sort: textOf(sort) || DEFAULT_SORT,
    page: pageFromQuery(query),
  }
}

/** What says the same as its absence leaves the address. */
export function changeListQuery(
  query: LocationQuery,
  patch: Partial<Record<keyof ListAddress, string | null>>,
): LocationQuery {
  const entries = Object.entries({ ...query, ...patch })
  return Object.fromEntries(entries.filter(([key, value]) => value && value !== DEFAULTS.get(key)))
}
