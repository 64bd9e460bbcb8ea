import { type DBSchema, type IDBPDatabase, openDB } from 'idb'
import { type CachedAnswer, decodeCloudCacheValue } from './cloudCacheValue'

const DATABASE = 'qvo-chessdb'
const STORE = 'pos'

const HOUR_MS = 60 * 60 * 1000
const LIFETIME_MS = 720 * HOUR_MS
/** Somebody may have the position analysed any day. */
const UNKNOWN_LIFETIME_MS = 24 * HOUR_MS

const MAX_RECORDS = 30_000
const KEPT_RECORDS = 27_000
const WRITES_PER_PRUNING = 200

interface CacheSchema extends DBSchema {
  [STORE]: {
    key: string
    value: { k: string; v: string; t: number }
    indexes: { t: number }
  }
}

type CacheDatabase = IDBPDatabase<CacheSchema>

let opening: Promise<CacheDatabase | null> | null = null
let writes = 0

/** null when this browser keeps no database: there is no cache then. */
function openCache(): Promise<CacheDatabase | null> {
  opening ??= new Promise((resolve) => {
    openDB<CacheSchema>(DATABASE, 1, {
      upgrade: (database) => {
        database.createObjectStore(STORE, { keyPath: 'k' }).createIndex('t', 't')
      },
      blocked: () => resolve(null),
      // Phones may close the connections of a page that was away for long.
      terminated: () => (opening = null),
    }).then(resolve, () => resolve(null))
  })
  return opening
}

/** Positions that differ only in their move counters have one answer. */
function keyOf(fen: string): string | null {
  const [board, side] = fen.trim().split(/\s+/)
  return side ? `${board} ${side}` : null
}

export async function readCloudCache(fen: string): Promise<CachedAnswer | null> {
  const key = keyOf(fen)
  if (!key) return null
  try {
    const record = await (await openCache())?.get(STORE, key)
    const answer = decodeCloudCacheValue(record?.v)
    if (!record || !answer) return null
    const age = Date.now() - record.t
    const lifetime = answer.msg === 'unknown' ? UNKNOWN_LIFETIME_MS : LIFETIME_MS
    return age >= 0 && age < lifetime ? answer : null
  } catch {
    return null
  }
}

export async function writeCloudCache(fen: string, value: string): Promise<void> {
  const key = keyOf(fen)
  if (!key) return
  try {
    const database = await openCache()
    if (!database) return
    await database.put(STORE, { k: key, v: value, t: Date.now() })
    writes += 1
    if (writes < WRITES_PER_PRUNING) return
    writes = 0
    await prune(database)
  } catch {
    // The answer will be asked for again.
  }
}

async function prune(database: CacheDatabase): Promise<void> {
  const transaction = database.transaction(STORE, 'readwrite')
  const count = await transaction.store.count()
  if (count <= MAX_RECORDS) return
  let surplus = count - KEPT_RECORDS
  for await (const cursor of transaction.store.index('t')) {
    if (surplus === 0) break
    surplus -= 1
    await cursor.delete()
  }
  await transaction.done
}
