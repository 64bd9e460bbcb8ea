/*
 * Keeps one import in IndexedDB while its user signs in, and hands it out once afterwards. The
 * pack functions turn the games or a book into plain data, saving puts that under a single key
 * with the time and then marks the tab, and taking removes mark and record before the data is
 * checked piece by piece. What is read back is treated as unknown, since its shape isn't certain.
 * Each piece of work opens the database for itself and closes it again, so that no connection
 * stands in the way of another page's upgrade. Loading the module also clears out a record that is
 * too old.
 */
import { type DBSchema, type IDBPDatabase, openDB } from 'idb'
import { isJsonObject, textOf } from '@/core/records/jsonValue'
import { utf8Size } from '@/services/utf8'
import type { BookSelection } from './bookSession'
import type { ImportEntry, StoredEntry } from './importEntry'
import { markPendingImport, unmarkPendingImport } from './pendingImportFlag'

/** Games that are to go into the library, kept while their user signs in on another page. */
export type PendingImport =
  | { kind: 'entries'; entries: StoredEntry[]; keepStructure: boolean }
  | {
      kind: 'book'
      file: File
      selection: BookSelection
      reading: number | null
      target: string | null
    }

const DATABASE = 'qivora-import'
const STORE = 'pending'
const KEY = 'login'

const LIFETIME_MS = 60 * 60 * 1000
const MOST_ENTRIES = 2000
const MOST_BYTES = 32 * 1024 * 1024

interface PendingSchema extends DBSchema {
  [STORE]: { key: string; value: unknown }
}

/** null when it is too much to keep. */
export function packPendingImport(
  entries: readonly ImportEntry[],
  keepStructure: boolean,
): PendingImport | null {
  if (entries.length > MOST_ENTRIES) return null
  let bytes = 0
  const kept: StoredEntry[] = []
  for (const { name, directories, file, text } of entries) {
    // Such an entry can only be read through its function, which the database can't store. The
    // whole import is given up rather than a part of it.
    if (!file && text === undefined) return null
    bytes += file ? file.size : utf8Size(text ?? '')
    if (bytes > MOST_BYTES) return null
    // Picked field by field, because an entry also carries its read function, and storing a
    // function would fail.
    kept.push({ name, directories: [...directories], file, text })
  }
  return { kind: 'entries', entries: kept, keepStructure }
}

export function pendingBookImport({
  file,
  selected,
  query,
  reading,
}: {
  file: File
  selected: readonly number[]
  query: string
  reading: number | null
}): PendingImport {
  const selection = { selected: [...selected], query }
  return { kind: 'book', file, selection, reading, target: null }
}

/** Answers whether it was kept. */
export async function savePendingImport(pending: PendingImport): Promise<boolean> {
  try {
    // The key is fixed, so a newer import replaces one that still waits.
    await withDatabase((database) => database.put(STORE, { ...pending, savedAt: Date.now() }, KEY))
    // Comes after the write, so that a failed write sets no mark.
    markPendingImport()
    return true
  } catch (error) {
    console.warn('[import] The games could not be kept for the login', error)
    return false
  }
}

/** What waits can be had once, also when it can't be read any more. */
export async function takePendingImport(): Promise<PendingImport | null> {
  // Goes first, so that the mark is gone even if the database then fails.
  unmarkPendingImport()
  try {
    return await withDatabase(async (database) => {
      // Reading and deleting share one transaction, so two pages can't both get the same import.
      // Waiting for its end makes sure that the deletion holds before the games are handed out.
      const { store, done } = database.transaction(STORE, 'readwrite')
      const stored = await store.get(KEY)
      await store.delete(KEY)
      await done
      return isFresh(stored) ? readPending(stored) : null
    })
  } catch (error) {
    console.warn('[import] The kept games could not be read', error)
    return null
  }
}

/** What its user never came back for doesn't stay on the device. */
async function dropExpired(): Promise<void> {
  await withDatabase(async (database) => {
    // In one go: another page may be keeping an import right now.
    const { store } = database.transaction(STORE, 'readwrite')
    // A missing record isn't fresh either; deleting it then changes nothing.
    if (!isFresh(await store.get(KEY))) await store.delete(KEY)
  })
}

function isFresh(stored: unknown): boolean {
  if (!isJsonObject(stored) || typeof stored.savedAt !== 'number') return false
  return Date.now() - stored.savedAt <= LIFETIME_MS
}

function readPending(stored: unknown): PendingImport | null {
  if (!isJsonObject(stored)) return null
  if (stored.kind === 'book') {
    const { file, reading } = stored
    if (!(file instanceof File)) return null
    // Anything but a whole number counts as no game being read.
    const place = Number.isInteger(reading) ? Number(reading) : null
    const selection = readSelection(stored.selection)
    return { kind: 'book', file, selection, reading: place, target: null }
  }
  if (stored.kind !== 'entries' || !Array.isArray(stored.entries)) return null
  // Unreadable entries drop out one by one, as flatMap adds nothing for an empty list. Only when
  // none is left is the import given up.
  const entries = stored.entries.flatMap((entry) => readEntry(entry) ?? [])
  if (entries.length === 0) return null
  return { kind: 'entries', entries, keepStructure: stored.keepStructure !== false }
}

function readSelection(stored: unknown): BookSelection {
  const { selected, query } = isJsonObject(stored) ? stored : {}
  return {
    selected: Array.isArray(selected) ? selected.filter(Number.isInteger) : [],
    query: textOf(query),
  }
}

function readEntry(stored: unknown): StoredEntry | null {
  if (!isJsonObject(stored)) return null
  const { name, directories, file, text } = stored
  const entry = {
    name: textOf(name),
    directories: Array.isArray(directories)
      ? directories.filter((folder) => typeof folder === 'string')
      : [],
  }
  if (file instanceof File) return { ...entry, file }
  return typeof text === 'string' ? { ...entry, text } : null
}

type PendingDatabase = IDBPDatabase<PendingSchema>

async function withDatabase<Result>(
  work: (database: PendingDatabase) => Promise<Result>,
): Promise<Result> {
  const database = await openWithStore()
  try {
    return await work(database)
  } finally {
    database.close()
  }
}

/** A page that was closed too early may have left the database without its store. */
async function openWithStore(): Promise<PendingDatabase> {
  const found = await open()
  if (found.objectStoreNames.contains(STORE)) return found
  // An upgrade runs only for a higher version than the one found: a database at 1 without its
  // store is opened again as 2. The first connection has to be closed before, or it would block
  // that upgrade itself.
  const next = found.version + 1
  found.close()
  const mended = await open(next)
  if (mended.objectStoreNames.contains(STORE)) return mended
  mended.close()
  throw new Error('Import storage is missing pending store')
}

function open(version?: number): Promise<PendingDatabase> {
  return new Promise((resolve, reject) => {
    const opening = openDB<PendingSchema>(DATABASE, version, {
      upgrade(database) {
        if (!database.objectStoreNames.contains(STORE)) database.createObjectStore(STORE)
      },
      blocked() {
        // The request goes on waiting after the rejection and may still succeed later. Nobody uses
        // that connection then, so it is closed as soon as it opens.
        opening.then((database) => database.close(), reject)
        reject(new Error('Import storage upgrade blocked by another page'))
      },
    })
    // Does nothing more once the promise was rejected by a blocked upgrade.
    opening.then(resolve, reject)
  })
}

// Runs once when the module is loaded. It merely tidies up, so a failure is passed over.
dropExpired().catch(() => {})
