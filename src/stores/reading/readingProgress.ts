/*
 * Keeps one bookmark for each collection in key-value storage. Saving and loading share keyOf, and
 * loading puts what it finds through isReadingProgress, so a missing or malformed entry comes back
 * as null.
 */
import { isJsonObject } from '@/core/records/jsonValue'
import { readStoredJson, writeStoredJson } from '@/services/keyValueStorage'

/** Where the reader of a collection stopped. */
export interface ReadingProgress {
  index: number
  recordId: string
  /** Milliseconds since 1970. */
  at: number
}

export function saveReadingProgress(
  collectionId: string | null,
  index: number,
  recordId: string,
  recursive = false,
): void {
  // Without a collection id there is no key to store under.
  if (!collectionId) return
  writeStoredJson(keyOf(collectionId, recursive), { index, recordId, at: Date.now() })
}

export function loadReadingProgress(
  collectionId: string,
  recursive = false,
): ReadingProgress | null {
  const stored = readStoredJson(keyOf(collectionId, recursive))
  return isReadingProgress(stored) ? stored : null
}

/** Reading with the collections inside counts by itself. */
function keyOf(collectionId: string, recursive: boolean): string {
  // Collection "c1" gives reading_progress_c1, or reading_progress_c1_tree when read recursively,
  // so neither place overwrites the other.
  return `reading_progress_${collectionId}${recursive ? '_tree' : ''}`
}

function isReadingProgress(value: unknown): value is ReadingProgress {
  return (
    isJsonObject(value) &&
    Number.isInteger(value.index) &&
    Number(value.index) >= 0 &&
    typeof value.recordId === 'string' &&
    value.recordId !== ''
  )
}
