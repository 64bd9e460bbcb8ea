/*
 * New collections and records pass through here, and the destination together with hasDeviceFiles
 * decides where they are written. A collection meant for the account is first stored on the device
 * if there are device files, then uploaded, so a failed upload leaves it there with its error.
 * Records meant for the account skip the device: their collection is uploaded first, because the
 * request needs the id that uploadCollection answers. The server paths take an account check from
 * holdAccount at the start and run it again after their waits.
 */
import { errorMessage } from '@/core/errorMessage'
import type { Collection } from '@/core/records/collection'
import type { GameRecord, RecordDestination, RecordFields } from '@/core/records/gameRecord'
import { isLocalId } from '@/core/records/localId'
import { translate } from '@/locales'
import { apiData } from '@/services/records/apiData'
import { checkCollectionParent } from '@/services/records/collectionParent'
import { collectionsApi } from '@/services/records/collectionsApi'
import type { LocalCollectionFields } from '@/services/records/device/localCollections'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { LibraryError } from '@/services/records/libraryError'
import { useLocalLibraryStore } from '../localLibrary'
import type { UploadCollection } from './collectionUpload'
import { createServerRecord } from './createServerRecord'
import type { LibraryCollections } from './libraryCollections'
import { collectionMeta } from './uploadFields'

export type NewCollection = LocalCollectionFields & { title: string }

export interface CreationResult {
  saved: number
  /** Records that wait on this device for their upload. */
  pending: number
  /** How many of the saved games the account had already. */
  duplicates: number
}

/** An import that broke off after some of its records were saved. */
export class PartlySavedError extends LibraryError {
  /**
   * The message is the cause's own text, and saved tells the caller how many records are already
   * stored, so that a retry need not assume that nothing happened. It can be 0.
   */
  constructor(
    readonly saved: number,
    cause: unknown,
  ) {
    super(errorMessage(cause), { cause })
  }
}

/** Makes collections and records, on the server or on this device. */
export function useNewItems(
  library: LibraryCollections,
  uploadCollection: UploadCollection,
  /** Without files on the device, everything goes to the server. */
  hasDeviceFiles: boolean,
) {
  const { accountId, canonicalId, holdAccount, requireAccount } = library
  const local = useLocalLibraryStore()

  async function createCollection(
    fields: NewCollection,
    destination: RecordDestination,
  ): Promise<Collection> {
    const isForServer = destination === 'cloud' || !hasDeviceFiles
    if (isForServer) requireAccount()
    // The parent check below reads library.collections, so the list has to be loaded first.
    await library.ensureCollectionsLoaded()
    const parent_id = fields.parent_id ? canonicalId(fields.parent_id) : null
    checkCollectionParent(library.collections.value, parent_id, null, translate)
    const placed = { ...fields, parent_id }
    // Without device files isForServer is true whatever the destination says, so requireAccount
    // has run before createOnServer.
    return hasDeviceFiles ? createOnDevice(placed, isForServer) : createOnServer(placed)
  }

  async function createOnServer(fields: NewCollection): Promise<Collection> {
    const checkAccount = holdAccount()
    // The parent goes up before its child, since the create request has to name the parent by the
    // id this call answers.
    const parent_id = await uploadCollection(fields.parent_id)
    checkAccount()
    // The default for meta is built from author, source, date and origin, and applies just when
    // the caller gave no meta at all.
    const { title, description, kind, meta = collectionMeta(fields) } = fields
    const client_id = fields.client_id ?? undefined
    const created = await apiData(
      collectionsApi.create({ title, description, kind, parent_id, client_id, meta }),
    )
    checkAccount()
    return library.addServerCollection(created)
  }

  /** The user has the collection at once; its upload may come later. */
  async function createOnDevice(fields: NewCollection, isForServer: boolean): Promise<Collection> {
    // A collection kept on the device still belongs to the account when its parent is one of the
    // server's. With no parent, or a parent of this device, account_id stays null.
    const isInAccount = isForServer || (fields.parent_id && !isLocalId(fields.parent_id))
    const created = await local.createCollection({
      ...fields,
      account_id: isInAccount ? accountId.value : null,
      upload_owner: isForServer ? accountId.value : null,
    })
    await local.reload()
    if (!isForServer) return created
    try {
      const id = await uploadCollection(created.id)
      return library.collections.value.find((item) => item.id === id) ?? created
    } catch (error) {
      // The error is written to the collection and not thrown. Its upload_owner stays set by this
      // path, and that is the mark by which uploadPending finds collections to try again.
      return local.updateCollection({ id: created.id, upload_error: errorMessage(error) })
    }
  }

  async function createRecord(
    record: RecordFields,
    destination: RecordDestination,
  ): Promise<GameRecord> {
    if (destination === 'local' && hasDeviceFiles) return local.create(record)
    requireAccount()
    const checkAccount = holdAccount()
    const collection_id = await uploadCollection(record.collection_id)
    checkAccount()
    const created = await createServerRecord({ ...record, collection_id })
    checkAccount()
    return created
  }

  /** Many records, one request a collection. */
  async function createRecords(
    records: readonly RecordFields[],
    destination: RecordDestination,
  ): Promise<CreationResult> {
    const result = { saved: 0, pending: 0, duplicates: 0 }
    if (records.length === 0) return result
    if (destination === 'local' && hasDeviceFiles) {
      const { records: created, error } = await local.createMany(records)
      // The local store answers an error together with the records it did create, so their number
      // is still known here.
      if (error) throw new PartlySavedError(created.length, error)
      return { ...result, saved: created.length }
    }
    requireAccount()
    const checkAccount = holdAccount()
    try {
      // Records in collections A, none, B and A make three requests: two records for A, one for no
      // collection, one for B.
      for (const [collectionId, group] of byCollection(records)) {
        const targetId = await uploadCollection(collectionId)
        checkAccount()
        const reply = await apiData(gameRecordsApi.batchCreate(group, targetId))
        // The group is counted before the account check, because it is already stored: if the
        // check throws, the error below still reports it.
        result.saved += group.length
        result.duplicates += reply.duplicate_count
        checkAccount()
      }
      return result
    } catch (error) {
      throw new PartlySavedError(result.saved, error)
    }
  }

  return { createCollection, createRecord, createRecords }
}

/**
 * An empty, null or missing collection_id falls under the key null. The id is taken out of the
 * records, as the request names the collection once for the whole group. Groups keep the order in
 * which their collections first appear.
 */
function byCollection(records: readonly RecordFields[]): Map<string | null, RecordFields[]> {
  const groups = new Map<string | null, RecordFields[]>()
  for (const { collection_id, ...record } of records) {
    const key = collection_id || null
    const group = groups.get(key)
    if (group) group.push(record)
    else groups.set(key, [record])
  }
  return groups
}
