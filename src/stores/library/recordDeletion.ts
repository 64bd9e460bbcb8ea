/*
 * Deletes a mixed list of records, the server's in batches and then the device's in one call, and
 * gathers the ids of both into one result of deleted and failed. A failing batch doesn't stop the
 * ones after it. Once both parts are through, the deleted ids are announced to the record changes
 * store and the library catches up.
 */
import { isLocalId } from '@/core/records/localId'
import { apiDone } from '@/services/records/apiData'
import type { ProgressListener } from '@/services/records/device/localRecordStore'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { splitIntoBatches } from '@/services/records/splitIntoBatches'
import { useLocalLibraryStore } from '../localLibrary'
import { useRecordChangesStore } from '../recordChanges'
import type { LibraryCollections } from './libraryCollections'

export interface RecordDeletion {
  deleted: string[]
  failed: string[]
}

/** Deletes records of both places. What can't be deleted is answered, not thrown. */
export function useRecordDeletion(library: LibraryCollections) {
  const local = useLocalLibraryStore()
  const changes = useRecordChangesStore()

  return async function deleteRecords(
    records: readonly (string | { id: string })[],
    onProgress?: ProgressListener,
  ): Promise<RecordDeletion> {
    const named = records.map((record) => (typeof record === 'string' ? record : record.id))
    // Empty ids are dropped and repeated ones merged, so ids.length is the true total for
    // progress.
    const ids = [...new Set(named.filter(Boolean))]
    const serverIds = ids.filter((id) => !isLocalId(id))
    const localIds = ids.filter(isLocalId)

    const result = await deleteOnServer(serverIds, (done) => onProgress?.(done, ids.length))
    if (localIds.length > 0) {
      // Progress goes on from the server's part: with 3 server and 2 device records, the first
      // device record reports 4 of 5. If the whole call fails, its ids are all answered as failed.
      const ofDevice = await local
        .deleteMany(localIds, (done) => onProgress?.(serverIds.length + done, ids.length))
        .catch(() => ({ deleted: [], failed: localIds }))
      result.deleted.push(...ofDevice.deleted)
      result.failed.push(...ofDevice.failed)
    }
    changes.removed(result.deleted)
    await library.catchUp()
    return result
  }

  async function deleteOnServer(
    ids: readonly string[],
    onProgress: (done: number) => void,
  ): Promise<RecordDeletion> {
    const result: RecordDeletion = { deleted: [], failed: [] }
    const checkAccount = library.holdAccount()
    let done = 0
    for (const chunk of splitIntoBatches(ids)) {
      try {
        // Inside the try, so a failing account check marks this batch as failed and sends nothing
        // for it.
        checkAccount()
        await apiDone(gameRecordsApi.batchDelete(chunk))
        result.deleted.push(...chunk)
      } catch {
        result.failed.push(...chunk)
      }
      // Failed batches count as done too; otherwise progress would never reach the total.
      done += chunk.length
      onProgress(done)
    }
    return result
  }
}
