import { type GameRecord, withoutContent } from '@/core/records/gameRecord'
import { cloneJson } from '@/core/records/jsonValue'
import { isLocalId } from '@/core/records/localId'
import type { NativeRecordFiles } from '../../platform/adapter'
import {
  type RecordsIndex,
  emptyRecordsIndex,
  isStoredRecord,
  parseRecordsIndex,
  reconcileRecordsIndex,
  recordFileName,
  storedRecordsIndex,
} from './recordsIndex'

const INDEX_FILE = 'records-index.json'
const COUNTER_FILE = 'records-index-dirty.json'
const FLUSH_DELAY_MS = 400

/**
 * One file a record, and an index of them all. The index is written a little after the changes that
 * it tells of. A counter, raised before the first of them, shows at the next start whether that
 * last write came to pass; if not, the index is made anew from the files.
 *
 * Everything here but `read` must run one after another. `requestFlush` is called when the changes
 * have come to rest, to run `flush` in its turn.
 */
export function createLocalRecordFiles(files: NativeRecordFiles, requestFlush: () => void) {
  let loading: Promise<void> | null = null
  let index: RecordsIndex | null = null
  let counter = 0
  let isCounterRaised = false
  let isIndexChanged = false
  let flushTimer: ReturnType<typeof setTimeout> | undefined

  function overwrite(name: string, value: unknown): Promise<void> {
    return files.overwrite ? files.overwrite(name, value) : files.write(name, value)
  }

  async function load(): Promise<void> {
    try {
      const stored = await files.read(COUNTER_FILE)
      if (typeof stored === 'number' && Number.isSafeInteger(stored) && stored >= 0) {
        counter = stored
      }
      index = parseRecordsIndex(await files.read(INDEX_FILE), counter)
    } catch (error) {
      console.warn('[library] the index of the device’s records is made anew', error)
    }
  }

  const loadOnce = () => (loading ??= load())

  async function raiseCounter(): Promise<void> {
    await loadOnce()
    if (isCounterRaised) return
    try {
      await overwrite(COUNTER_FILE, counter + 1)
      counter += 1
      isCounterRaised = true
    } catch (error) {
      console.warn('[library] the counter of record changes could not be written', error)
    }
  }

  async function list(): Promise<GameRecord[]> {
    const names = await files.list()
    await loadOnce()
    const current = index ?? emptyRecordsIndex()
    const hasChanged = await reconcileRecordsIndex(current, names, (name) => files.read(name))
    if (hasChanged || !index) isIndexChanged = true
    index = current
    await flush()
    return cloneJson([...current.records.values()])
  }

  async function read(id: string): Promise<GameRecord> {
    const record = await files.read(fileOf(id))
    if (!isStoredRecord(record)) throw new Error('Local record not found')
    return cloneJson(record)
  }

  async function write(record: GameRecord): Promise<void> {
    await change(record.id, (name) => files.write(name, record))
    index?.records.set(record.id, withoutContent(record))
    index?.gone.delete(record.id)
  }

  async function remove(id: string): Promise<void> {
    await change(id, (name) => files.remove(name))
    index?.records.delete(id)
    // Until the file has left the directory, nobody shall read it again.
    index?.gone.add(id)
  }

  async function change(id: string, act: (fileName: string) => Promise<void>): Promise<void> {
    const name = fileOf(id)
    await raiseCounter()
    scheduleFlush()
    try {
      await act(name)
    } catch (error) {
      // What the file holds now is unknown: the next list reads it.
      index?.records.delete(id)
      index?.gone.delete(id)
      throw error
    }
  }

  function scheduleFlush(): void {
    isIndexChanged = true
    clearTimeout(flushTimer)
    flushTimer = setTimeout(requestFlush, FLUSH_DELAY_MS)
  }

  async function flush(): Promise<void> {
    if (!index || !isIndexChanged) return
    clearTimeout(flushTimer)
    try {
      await overwrite(INDEX_FILE, storedRecordsIndex(index, counter))
      isIndexChanged = false
      isCounterRaised = false
    } catch (error) {
      console.warn('[library] the index of the device’s records could not be written', error)
    }
  }

  return { list, read, write, remove, flush }
}

function fileOf(id: string): string {
  if (!isLocalId(id)) throw new Error('Invalid local record id')
  return recordFileName(id)
}
