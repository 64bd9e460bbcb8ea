/*
 * Creates server collections for ones that live on this device. The returned function calls itself
 * for the parent first, since the server needs the parent's id there, then creates the collection,
 * notes the new id in the local store and adds the result to the known server collections.
 */
import { isLocalId } from '@/core/records/localId'
import { translate } from '@/locales'
import { apiData } from '@/services/records/apiData'
import { collectionsApi } from '@/services/records/collectionsApi'
import { libraryError } from '@/services/records/libraryError'
import { useLocalLibraryStore } from '../localLibrary'
import type { LibraryCollections } from './libraryCollections'
import { collectionMeta } from './uploadFields'

export type UploadCollection = ReturnType<typeof useCollectionUpload>

/** Turns collections of this device into ones of the account. */
export function useCollectionUpload(library: LibraryCollections) {
  const { accountId, holdAccount } = library
  const local = useLocalLibraryStore()

  /** Uploads a collection, those above it first, and answers its id on the server. */
  return async function uploadCollection(
    id: string | null | undefined,
    account = accountId.value,
  ): Promise<string | null> {
    if (!account || account !== accountId.value) throw libraryError('accountSwitched', translate)
    // Server ids come back unchanged, and no id gives null, which also ends the climb at the top
    // level.
    if (!id || !isLocalId(id)) return id || null

    const checkAccount = holdAccount()
    const collection = local.collections.find((candidate) => candidate.id === id)
    if (!collection) throw libraryError('collectionMissing', translate)
    if (!library.isOwn(collection)) throw libraryError('loginOriginal', translate)
    // Uploaded before by this account, so nothing is sent; an id noted for another account doesn't
    // count.
    if (collection.cloud_id && collection.cloud_owner === account) return collection.cloud_id

    const parent_id = await uploadCollection(collection.parent_id, account)
    checkAccount()
    const { title, description, upload_client_id } = collection
    // Taken from stored values rather than made afresh, so a repeated try can send the same id.
    const client_id = upload_client_id || collection.client_id || id
    const meta = collectionMeta(collection)
    const created = await apiData(
      collectionsApi.create({ title, description, parent_id, client_id, meta }),
    )
    checkAccount()
    const upload = { cloud_id: created.id, cloud_owner: account, upload_owner: null }
    await local.updateCollection({ id, ...upload })
    await local.reload()
    // The stored `cloud_id` removes the device's form from the merged list; this puts the server's
    // form in its place.
    library.addServerCollection(created)
    return created.id
  }
}
