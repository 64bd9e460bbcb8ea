import { readStoredJson, removeStored, writeStoredJson } from '@/services/keyValueStorage'

const KEY = 'qvo.import.unfinished'

/**
 * The `client_id` of each collection that an import began and didn't fill to its end: who starts anew,
 * perhaps after a reload, goes on in them. No names are kept, since others may use this browser, too.
 */
export function unfinishedCollections(): Set<string> {
  const stored = readStoredJson(KEY)
  return new Set(Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : [])
}

export function noteUnfinished(clientId: string): void {
  store(unfinishedCollections().add(clientId))
}

export function forgetUnfinished(clientIds: ReadonlySet<string>): void {
  store(new Set([...unfinishedCollections()].filter((id) => !clientIds.has(id))))
}

function store(ids: ReadonlySet<string>): void {
  if (ids.size > 0) writeStoredJson(KEY, [...ids])
  else removeStored(KEY)
}
