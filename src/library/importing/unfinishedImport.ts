import { isJsonObject, textOf } from '@/core/records/jsonValue'
import { readStoredJson, removeStored, writeStoredJson } from '@/services/keyValueStorage'

const KEY = 'qvo.import.unfinished'

/**
 * The `client_id` of each collection that an import of the same files began and didn't fill to its end: who starts
 * anew, perhaps after a reload, goes on in them. No names are kept, since others may use this browser, too.
 */
export function unfinishedCollections(source: string): Set<string> {
  const stored = readStoredJson(KEY)
  // Earlier versions didn't keep of which files. What comes first after them is most likely the same once more.
  if (Array.isArray(stored)) return new Set(stored.filter((id) => typeof id === 'string'))
  const ofSource = [...readUnfinished()].filter(([, begunWith]) => begunWith === source)
  return new Set(ofSource.map(([clientId]) => clientId))
}

export function noteUnfinished(clientId: string, source: string): void {
  store(readUnfinished().set(clientId, source))
}

export function forgetUnfinished(clientIds: ReadonlySet<string>): void {
  store(new Map([...readUnfinished()].filter(([clientId]) => !clientIds.has(clientId))))
}

function readUnfinished(): Map<string, string> {
  const stored = readStoredJson(KEY)
  const entries = isJsonObject(stored) ? Object.entries(stored) : []
  return new Map(entries.map(([clientId, source]) => [clientId, textOf(source)]))
}

function store(unfinished: ReadonlyMap<string, string>): void {
  if (unfinished.size > 0) writeStoredJson(KEY, Object.fromEntries(unfinished))
  else removeStored(KEY)
}
