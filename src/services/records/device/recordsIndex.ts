import { type GameRecord, withoutContent } from '@/core/records/gameRecord'
import { isJsonObject } from '@/core/records/jsonValue'
import { isLocalId } from '@/core/records/localId'

const INDEX_VERSION = 1
const EXTENSION = '.json'

/** What lists show of every record on this device, so that they open no record file. */
export interface RecordsIndex {
  /** Records without their games. */
  records: Map<string, GameRecord>
  /** Records whose file is there but can't be read. */
  gone: Set<string>
}

export const emptyRecordsIndex = (): RecordsIndex => ({ records: new Map(), gone: new Set() })

export const recordFileName = (id: string) => `${id}${EXTENSION}`

/** Whether a value that was read from a record file is a record at all. */
export function isStoredRecord(value: unknown): value is GameRecord {
  return isJsonObject(value) && typeof value.id === 'string'
}

/** The form that goes into the index file. The counter tells later whether the index is up to date. */
export function storedRecordsIndex({ records, gone }: RecordsIndex, counter: number) {
  return { v: INDEX_VERSION, seq: counter, records: Object.fromEntries(records), gone: [...gone] }
}

/** null for an index that can't be trusted: damaged, or older than the last change of a record. */
export function parseRecordsIndex(value: unknown, counter: number): RecordsIndex | null {
  if (!isJsonObject(value) || value.v !== INDEX_VERSION || !isJsonObject(value.records)) return null
  const seq = Number.isSafeInteger(value.seq) ? value.seq : 0
  if (seq !== counter) return null

  const index = emptyRecordsIndex()
  for (const [id, record] of Object.entries(value.records)) {
    if (!isLocalId(id) || !isStoredRecord(record)) return null
    index.records.set(id, record)
  }
  const gone = Array.isArray(value.gone) ? value.gone : []
  for (const id of gone) {
    if (typeof id === 'string') index.gone.add(id)
  }
  return index
}

/** Brings the index in line with the files that are there. Answers whether it has changed. */
export async function reconcileRecordsIndex(
  index: RecordsIndex,
  fileNames: readonly string[],
  read: (fileName: string) => Promise<unknown>,
): Promise<boolean> {
  const present = new Set(fileNames.map(recordIdOf).filter(isLocalId))
  let hasChanged = false
  for (const id of index.records.keys()) {
    if (present.has(id) && !index.gone.has(id)) continue
    index.records.delete(id)
    hasChanged = true
  }
  for (const id of index.gone) {
    if (present.has(id)) continue
    index.gone.delete(id)
    hasChanged = true
  }
  for (const id of present) {
    if (index.records.has(id) || index.gone.has(id)) continue
    // One after another: a library of thousands of files would hold all of them in memory at once.
    const record = await read(recordFileName(id))
    if (isStoredRecord(record)) index.records.set(id, withoutContent(record))
    else index.gone.add(id)
    hasChanged = true
  }
  return hasChanged
}

function recordIdOf(fileName: string): string {
  return fileName.endsWith(EXTENSION) ? fileName.slice(0, -EXTENSION.length) : ''
}
