import type { RecordDestination, RecordFields } from '@/core/records/gameRecord'
import { LARGEST_CONTENT } from '@/core/records/recordLimits'
import { newClientId } from '@/services/randomRef'
import { jsonSize, MAX_BATCH_BYTES, MAX_BATCH_COUNT } from '@/services/records/splitIntoBatches'
import type { useLibraryStore } from '@/stores/library'
import { PartlySavedError } from '@/stores/library/newItems'
import type { ImportEntry } from './importEntry'
import type { Insist } from './importRequests'

type Library = Pick<ReturnType<typeof useLibraryStore>, 'createRecords'>

/** Sends the games of an import, many at a time. Nothing is kept of a game once it is sent. */
export function importedGames(library: Library, destination: RecordDestination, insist: Insist) {
  const counts = { imported: 0, pending: 0, duplicates: 0 }
  let batch: { record: RecordFields; entry: ImportEntry }[] = []
  let batchBytes = 0
  /** Of a batch that couldn't be sent whole. A later try may have come less far. */
  let savedOfBatch = 0

  /** Answers false for a game that is too large for the library. */
  async function add(fields: RecordFields, entry: ImportEntry): Promise<boolean> {
    const record = { ...fields, client_id: newClientId() }
    const bytes = jsonSize(record)
    if (bytes > LARGEST_CONTENT && jsonSize(record.content) > LARGEST_CONTENT) return false
    if (batchBytes + bytes > MAX_BATCH_BYTES) await flush()
    batch.push({ record, entry })
    batchBytes += bytes
    if (batch.length >= MAX_BATCH_COUNT) await flush()
    return true
  }

  async function flush(): Promise<void> {
    const records = batch.map(({ record }) => record)
    batch = []
    batchBytes = 0
    if (records.length === 0) return
    const { saved, pending, duplicates } = await insist(() => send(records))
    savedOfBatch = 0
    counts.imported += saved
    counts.pending += pending
    counts.duplicates += duplicates
  }

  async function send(records: readonly RecordFields[]) {
    try {
      return await library.createRecords(records, destination)
    } catch (error) {
      const saved = error instanceof PartlySavedError ? error.saved : 0
      savedOfBatch = Math.max(savedOfBatch, saved)
      throw error
    }
  }

  return {
    counts,
    add,
    flush,
    /** Where the games come from that aren't sent yet, one entry for each. */
    unsent: () => batch.map(({ entry }) => entry),
    /** Also after a request that failed halfway. */
    countSaved: () => counts.imported + savedOfBatch,
  }
}
