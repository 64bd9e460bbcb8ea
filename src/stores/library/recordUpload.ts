/*
 * Takes one device record through its upload: mark it with the account, upload its collections,
 * create or overwrite the server's copy, file that copy in the remaining collections, then mark
 * the device record as uploaded. The server's id and version are saved on the device as soon as
 * they are known, so an upload that breaks off later resumes by overwriting that copy. The steps
 * prepare, file and finish are also handed out singly, for uploads that send many records in one
 * request.
 */
import type { GameRecord } from '@/core/records/gameRecord'
import { translate } from '@/locales'
import { apiData, apiDone } from '@/services/records/apiData'
import { collectionsApi } from '@/services/records/collectionsApi'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { libraryError } from '@/services/records/libraryError'
import { useLocalLibraryStore } from '../localLibrary'
import { useRecordChangesStore } from '../recordChanges'
import type { UploadCollection } from './collectionUpload'
import { createServerRecord } from './createServerRecord'
import type { LibraryCollections } from './libraryCollections'
import { asServerRecord, fieldsToUpload, isSameGame, isSamePlace } from './uploadFields'

export interface Upload {
  record: GameRecord
  /** Where the record belongs on the server. */
  collectionIds: string[]
}

interface ServerCopy {
  id: string
  version: number
}

/** The steps that bring one record of this device to the account. */
export function useRecordUpload(library: LibraryCollections, uploadCollection: UploadCollection) {
  const { accountId, holdAccount } = library
  const local = useLocalLibraryStore()
  const changes = useRecordChangesStore()

  async function upload(id: string): Promise<GameRecord> {
    const checkAccount = holdAccount()
    const record = await local.detail(id)
    if (!isOwn(record)) throw libraryError('loginOriginalToUpload', translate)
    const { uploaded_id, upload_cloud_id, upload_version: version = 1 } = record
    // An upload that was finished earlier is answered from the device, without a request.
    if (uploaded_id) return asServerRecord(record, { id: uploaded_id, version })

    // Marked before anything is sent, so that a broken upload still counts as pending for this
    // account.
    await local.update({ id, upload_owner: accountId.value })
    const prepared = await prepare(record)
    checkAccount()
    const copy = upload_cloud_id
      ? await overwrite(record, { id: upload_cloud_id, version })
      : await create(prepared)
    checkAccount()
    // Saved before the filing below: if that fails, the next try finds upload_cloud_id and
    // overwrites instead of creating a second record.
    await local.update({ id, upload_cloud_id: copy.id, upload_version: copy.version })
    // A new record came into the first of its collections.
    await file(copy.id, prepared.collectionIds.slice(upload_cloud_id ? 0 : 1))
    return finish(prepared, copy)
  }

  // Collections are uploaded one after another and keep their order, which matters because the
  // first one becomes the collection_id of a new record. Those without an uploaded id are left
  // out.
  async function prepare(record: GameRecord): Promise<Upload> {
    const collectionIds: string[] = []
    for (const id of record.collection_ids ?? []) {
      const uploadedId = await uploadCollection(id)
      if (uploadedId) collectionIds.push(uploadedId)
    }
    return { record, collectionIds }
  }

  function create({ record, collectionIds }: Upload): Promise<ServerCopy> {
    const [collection_id = null] = collectionIds
    return createServerRecord({ ...fieldsToUpload(record), client_id: record.id, collection_id })
  }

  // The version sent is the one last saved for this copy, or 1 if none was.
  function overwrite(record: GameRecord, copy: ServerCopy): Promise<ServerCopy> {
    return apiData(gameRecordsApi.update({ ...fieldsToUpload(record), ...copy }))
  }

  async function file(recordId: string, collectionIds: readonly string[]): Promise<void> {
    const checkAccount = holdAccount()
    for (const id of collectionIds) {
      await apiDone(collectionsApi.addItem(id, recordId))
      checkAccount()
    }
  }

  /** From here on the record is the server's, unless the user changed it while it was sent. */
  async function finish({ record, collectionIds }: Upload, copy: ServerCopy): Promise<GameRecord> {
    const { id } = record
    // Read afresh, because the user may have edited or refiled the record during the requests. In
    // that case the server's id and version are kept but uploaded_id stays unset, so the next
    // upload overwrites the copy with the newer content.
    const present = await local.detail(id)
    const sent = { upload_cloud_id: copy.id, upload_version: copy.version }
    if (!isSameGame(present, record) || !isSamePlace(present, record)) {
      await local.update({ id, ...sent })
      throw libraryError('recordChangedRetryUpload', translate)
    }
    const account_id = accountId.value
    // With uploaded_id set, a further upload returns early; with upload_owner cleared, the record
    // leaves the pending list.
    const done = { uploaded_id: copy.id, upload_owner: null, upload_error: null }
    await local.update({ id, ...sent, ...done, account_id })
    const uploaded = { ...asServerRecord(record, copy), collection_ids: collectionIds }
    changes.replace(id, uploaded)
    return uploaded
  }

  /** Whether the record is nobody's or the user's, and nobody else has begun to upload it. */
  function isOwn({ account_id, upload_owner }: GameRecord): boolean {
    // An empty owner passes, so without a signed-in account just records with neither owner
    // qualify.
    return [account_id, upload_owner].every((owner) => !owner || owner === accountId.value)
  }

  return { upload, prepare, file, finish, isOwn }
}
