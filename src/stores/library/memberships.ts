import type { Collection } from '@/core/records/collection'
import { type GameRecord, withoutContent } from '@/core/records/gameRecord'
import { isLocalId } from '@/core/records/localId'
import { translate } from '@/locales'
import { apiData, apiDone } from '@/services/records/apiData'
import { collectionsApi } from '@/services/records/collectionsApi'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { isSameSet } from '@/services/records/isSameSet'
import { libraryError } from '@/services/records/libraryError'
import { splitIntoBatches } from '@/services/records/splitIntoBatches'
import { useLocalLibraryStore } from '../localLibrary'
import type { LibraryCollections } from './libraryCollections'

interface MembershipChange {
  /** The new memberships of a record of this device. */
  refile(collectionIds: string[]): string[]
  changeLocal(collection: Collection, records: readonly GameRecord[]): Promise<void>
  changeServer(
    collectionId: string,
    recordIds: readonly string[],
  ): ReturnType<typeof collectionsApi.batchAddItems>
}

/**
 * Which records stand in which collections. Records and collections of both places mix: a record of
 * this device names its collections, and a collection of this device keeps copies of server records.
 */
export function useMemberships(library: LibraryCollections) {
  const { accountId, canonicalId, holdAccount } = library
  const local = useLocalLibraryStore()

  /** Files a record in exactly these collections. */
  async function setMembership(
    record: GameRecord,
    collectionIds: readonly string[],
  ): Promise<void> {
    if (isLocalId(record.id)) {
      await fileLocalRecord(record.id, () => [...collectionIds])
    } else {
      const checkAccount = holdAccount()
      const onServer = collectionIds.filter((id) => !isLocalId(id))
      await apiDone(collectionsApi.setItemCollections(record.id, onServer))
      checkAccount()
      for (const collection of local.collections) {
        if (collectionIds.includes(collection.id)) await hold(collection, [record])
        else await release(collection, [record])
      }
    }
    await library.catchUp()
  }

  async function addToCollection(
    collectionId: string,
    records: readonly GameRecord[],
  ): Promise<void> {
    const target = canonicalId(collectionId)
    const isTarget = (id: string) => canonicalId(id) === target
    await changeMembers(target, records, {
      refile: (ids) => (ids.some(isTarget) ? ids : [...ids, target]),
      changeLocal: hold,
      changeServer: collectionsApi.batchAddItems,
    })
  }

  async function removeFromCollection(
    collectionId: string,
    records: readonly GameRecord[],
  ): Promise<void> {
    const target = canonicalId(collectionId)
    await changeMembers(target, records, {
      refile: (ids) => ids.filter((id) => canonicalId(id) !== target),
      changeLocal: release,
      changeServer: collectionsApi.batchRemoveItems,
    })
  }

  async function changeMembers(
    target: string,
    records: readonly GameRecord[],
    { refile, changeLocal, changeServer }: MembershipChange,
  ): Promise<void> {
    const onServer = records.filter(({ id }) => !isLocalId(id))
    for (const { id } of records) {
      if (isLocalId(id)) await fileLocalRecord(id, refile)
    }
    if (onServer.length > 0 && isLocalId(target)) {
      const collection = local.collections.find(({ id }) => id === target)
      if (!collection) throw libraryError('collectionMissing', translate)
      await changeLocal(collection, onServer)
    } else {
      const checkAccount = holdAccount()
      const ids = onServer.map(({ id }) => id)
      for (const chunk of splitIntoBatches(ids)) {
        await apiDone(changeServer(target, chunk))
        checkAccount()
      }
    }
    await library.catchUp()
  }

  /**
   * The ids of those records that another device has filed otherwise since they were listed, or whose games
   * it has made longer or shorter.
   */
  async function findChanged(records: readonly GameRecord[]): Promise<string[]> {
    const checkAccount = holdAccount()
    const listed = new Map(records.filter(isServerRow).map((record) => [record.id, record]))
    const changed: string[] = []
    for (const ids of splitIntoBatches([...listed.keys()])) {
      const { items, move_counts } = await apiData(gameRecordsApi.memberships(ids))
      checkAccount()
      for (const [id, collectionIds] of Object.entries(items)) {
        const { collection_ids = [], move_count } = listed.get(id) ?? {}
        const isAsListed =
          isSameSet(collection_ids, collectionIds) &&
          (!move_counts || move_count === move_counts[id])
        if (!isAsListed) changed.push(id)
      }
    }
    // Otherwise the next list could be the same old one, and the answer the same for ever.
    if (changed.length > 0) await library.catchUp()
    return changed
  }

  /** A record that goes into a collection of the server belongs to that account from then on. */
  async function fileLocalRecord(
    id: string,
    refile: (collectionIds: string[]) => string[],
  ): Promise<void> {
    const { collection_ids: before = [], account_id } = await local.detail(id)
    const collection_ids = refile(before)
    const isOnServer = collection_ids.some((collectionId) => !isLocalId(collectionId))
    const owner = account_id || (isOnServer ? accountId.value : null)
    await local.update({ id, collection_ids, account_id: owner })
  }

  async function hold(collection: Collection, records: readonly GameRecord[]): Promise<void> {
    const copies = records.map((record) => ({
      ...withoutContent(record),
      account_id: accountId.value,
    }))
    await keepItems(collection, [...others(collection, records), ...copies])
  }

  async function release(collection: Collection, records: readonly GameRecord[]): Promise<void> {
    const { cloud_items = [] } = collection
    const remaining = others(collection, records)
    if (remaining.length < cloud_items.length) await keepItems(collection, remaining)
  }

  function others({ cloud_items = [] }: Collection, records: readonly GameRecord[]): GameRecord[] {
    const ids = new Set(records.map(({ id }) => id))
    return cloud_items.filter(({ id }) => !ids.has(id))
  }

  async function keepItems({ id }: Collection, cloud_items: GameRecord[]): Promise<void> {
    await local.updateCollection({ id, cloud_items })
  }

  return { setMembership, addToCollection, removeFromCollection, findChanged }
}

/** What a collection of this device holds of a record is a copy, which nobody keeps up to date. */
const isServerRow = ({ id, collection_ids }: GameRecord) =>
  !isLocalId(id) && !collection_ids?.some(isLocalId)
