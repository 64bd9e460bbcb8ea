/*
 * Runs uploads of device records and keeps two of them from carrying the same record at once. New
 * records are prepared and sent in batches; records already begun, and those the server reports as
 * existing, go through uploadRecord one by one. Two maps coordinate this: running shares a single
 * upload between callers, and sending lets a single upload wait for the batch that holds its
 * record. uploadRecords counts failures in its result instead of throwing them, and the failing
 * step usually leaves its message on the record as well.
 */
import { computed, ref } from 'vue'
import { errorMessage } from '@/core/errorMessage'
import type { GameRecord } from '@/core/records/gameRecord'
import { translate } from '@/locales'
import { apiData } from '@/services/records/apiData'
import { type CreatedRecord, gameRecordsApi } from '@/services/records/gameRecordsApi'
import { LibraryError, libraryError } from '@/services/records/libraryError'
import { splitIntoBatches } from '@/services/records/splitIntoBatches'
import { useLocalLibraryStore } from '../localLibrary'
import type { UploadCollection } from './collectionUpload'
import type { LibraryCollections } from './libraryCollections'
import { type Upload, useRecordUpload } from './recordUpload'
import { fieldsToUpload } from './uploadFields'

export interface UploadResult {
  uploaded: number
  /** How many of these games the account had already. */
  duplicates: number
  failed: number
  /** The first failure. */
  error: unknown
}

/** Brings records of this device to the account: each once at a time, many of them in batches. */
export function useUploads(library: LibraryCollections, uploadCollection: UploadCollection) {
  const { accountId, holdAccount, requireAccount } = library
  const local = useLocalLibraryStore()
  const { upload, prepare, file, finish, isOwn } = useRecordUpload(library, uploadCollection)
  // Entries live until their upload settles, whether it succeeds or fails, so a later call can
  // start a new one.
  const running = new Map<string, Promise<GameRecord>>()
  /** The batches that carry a record at this moment. */
  const sending = new Map<string, Promise<unknown>>()
  const busy = ref(false)

  /** Records whose upload has begun and isn't finished. */
  const pending = computed(() =>
    local.records.filter(({ upload_owner }) => upload_owner && upload_owner === accountId.value),
  )

  /** If the record is being uploaded already, this returns the same upload. */
  async function uploadRecord(id: string): Promise<GameRecord> {
    requireAccount()
    // The wait comes before the look into running. From there to running.set nothing is awaited,
    // so two callers released together still end up with one upload.
    await sending.get(id)
    const current = running.get(id) ?? uploadAlone(id).finally(() => running.delete(id))
    running.set(id, current)
    return current
  }

  async function uploadAlone(id: string): Promise<GameRecord> {
    try {
      return await noting(id, () => upload(id))
    } finally {
      // Reloads after a failure too, so that the list shows the error just noted.
      await local.reload()
    }
  }

  /** Keeps a failure with its record, so that lists can tell why it is still here. */
  async function noting<Result>(id: string, act: () => Promise<Result>): Promise<Result> {
    try {
      return await act()
    } catch (error) {
      // A failure to write the note is swallowed, so the caller gets the error of the upload
      // itself.
      await local.update({ id, upload_error: errorMessage(error) }).catch(() => {})
      throw error
    }
  }

  /** New records go in batches; what was begun before goes one by one. */
  async function uploadRecords(
    ids: readonly string[],
    { dedupe = false } = {},
  ): Promise<UploadResult> {
    const result: UploadResult = { uploaded: 0, duplicates: 0, failed: 0, error: null }
    if (!accountId.value) {
      // Signed out, nothing is tried: the ids are all counted as failed and the reason is
      // answered, not thrown.
      return { ...result, failed: ids.length, error: libraryError('loginFirst', translate) }
    }
    const uploads: Upload[] = []
    const singles: string[] = []
    for (const id of new Set(ids)) {
      await counting(result, async () => {
        const record = await local.detail(id)
        // Counted neither as uploaded nor as failed, since there was nothing to do.
        if (record.uploaded_id) return
        // A batch can only create. A record with an upload_cloud_id needs the overwrite of the
        // single way, and one under way has to be waited for. Records of another owner go there
        // too, where upload refuses them with the fitting error.
        const isBegun = running.has(id) || sending.has(id) || record.upload_cloud_id
        if (isBegun || !isOwn(record)) singles.push(id)
        else uploads.push(await noting(id, () => prepare(record)))
      })
    }
    singles.push(...(await uploadBatches(splitIntoBatches(uploads), dedupe, result)))
    for (const id of singles) {
      await counting(result, async () => {
        await uploadRecord(id)
        result.uploaded += 1
      })
    }
    await local.reload()
    return result
  }

  /** A failure is counted; the other records go on. */
  async function counting(result: UploadResult, act: () => Promise<void>): Promise<void> {
    try {
      await act()
    } catch (error) {
      result.failed += 1
      // Keeps the first error; later ones just raise the count.
      result.error ??= error
    }
  }

  /** Answers the records that the server had already: what it holds of them may be older. */
  async function uploadBatches(
    batches: readonly Upload[][],
    dedupe: boolean,
    result: UploadResult,
  ): Promise<string[]> {
    const existing: string[] = []
    const checkAccount = holdAccount()
    for (const [place, batch] of batches.entries()) {
      // Not awaited here but once for each record below, inside noting. A failed request is
      // thereby written to, and counted for, each record of its batch.
      const reply = sendBatch(batch, dedupe, checkAccount)
      for (const [index, item] of batch.entries()) {
        const { id } = item.record
        await counting(result, () =>
          noting(id, async () => {
            // Replies are matched to records by position in the batch.
            const created = (await reply)[index]
            if (created?.existing) {
              existing.push(id)
              return
            }
            await finishBatched(item, created)
            result.uploaded += 1
            if (created?.duplicate_of) result.duplicates += 1
          }),
        )
      }
      // Turns the outcome of the request into a boolean. Trouble with a single record doesn't
      // count here, so the next batch still goes out.
      const hasFailed = await reply.then(
        () => false,
        () => true,
      )
      if (!hasFailed) continue
      // Later batches are given up unsent. With batches of 3, 3 and 2 and a failure in the second,
      // the loop above counts 3, this adds 2, and failed ends at 5.
      result.failed += batches.slice(place + 1).flat().length
      break
    }
    return existing
  }

  async function sendBatch(
    batch: readonly Upload[],
    dedupe: boolean,
    checkAccount: () => void,
  ): Promise<CreatedRecord[]> {
    checkAccount()
    // Each record names the first of its collections itself, which is why the request gets null
    // for a common one.
    const payloads = batch.map(({ record, collectionIds: [collection_id = null] }) => ({
      ...fieldsToUpload(record),
      client_id: record.id,
      collection_id,
    }))
    const request = apiData(gameRecordsApi.batchCreate(payloads, null, { dedupe }))
    // This form never rejects: whoever waits in uploadRecord learns just that the batch is over,
    // not how it ended.
    const settled = request.catch(() => {})
    for (const { record } of batch) sending.set(record.id, settled)
    try {
      const { results, ids } = await request
      checkAccount()
      // A reply without results gives bare ids, so these records count as new and get version 1 in
      // finishBatched.
      return results ?? ids.map((id) => ({ id }))
    } finally {
      for (const { record } of batch) sending.delete(record.id)
    }
  }

  async function finishBatched(item: Upload, created: CreatedRecord | undefined): Promise<void> {
    if (created?.error === 'deleted') throw libraryError('uploadedDeleted', translate)
    // Also reached when the reply has no entry for this record.
    if (!created?.id) throw new LibraryError(translate('records.opFailed'))
    // The first collection went along with the batch, so just the others are left to file.
    await file(created.id, item.collectionIds.slice(1))
    await finish(item, { id: created.id, version: created.version ?? 1 })
  }

  /** Goes on with every upload that was begun. */
  async function uploadPending(): Promise<void> {
    // A second call during a run returns quietly, as does a call without an account.
    if (busy.value || !accountId.value) return
    busy.value = true
    try {
      await library.reload()
      // Collections go before the records, and pending is read after them. The filter makes a list
      // of its own, so changes to the store during the loop don't disturb it.
      const begun = local.collections.filter((item) => item.upload_owner === accountId.value)
      for (const { id } of begun) await uploadCollection(id)
      const { error } = await uploadRecords(pending.value.map(({ id }) => id))
      // uploadRecords has tried each record by now or counted it as failed; the first error is
      // thrown for the caller to see.
      if (error) throw error
    } finally {
      busy.value = false
    }
  }

  return { busy, pending, uploadRecord, uploadRecords, uploadPending }
}
