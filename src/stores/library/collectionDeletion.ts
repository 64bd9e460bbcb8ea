/*
 * Deletes a collection alone or with its whole subtree, on the server and on this device. Preview
 * and deletion share the same steps: load the collections, find the subtree, learn where the
 * records held by device collections stand on the server, and let `planDeletion` work out the
 * difference. The preview turns that plan into counts, while the deletion acts on it, with the
 * server first and the device last. The memberships read for a preview are kept in `preview`, and
 * the next deletion with records uses them up.
 */
import { collectionSubtreeIds } from '@/core/records/collectionTree'
import { isLocalId } from '@/core/records/localId'
import { apiData, apiDone } from '@/services/records/apiData'
import { type DeletionCounts, collectionsApi } from '@/services/records/collectionsApi'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { splitIntoBatches } from '@/services/records/splitIntoBatches'
import { useLocalLibraryStore } from '../localLibrary'
import { useRecordChangesStore } from '../recordChanges'
import { type Memberships, planDeletion } from './deletionPlan'
import type { LibraryCollections } from './libraryCollections'

/**
 * Five minutes in milliseconds. After that a deletion reads the memberships again.
 */
const PREVIEW_LIFE_MS = 300_000

/** A collection that is deleted with everything inside. */
interface Doomed {
  /**
   * A canonical id: a device collection that has been uploaded appears here by its server id.
   */
  root: string
  /**
   * The ids of the subtree, also canonical. `onServer` and `onDevice` split them by the form of
   * the id, so each id is in exactly one of the two.
   */
  subtree: ReadonlySet<string>
  onServer: string[]
  onDevice: string[]
}

export interface CollectionDeletion {
  /**
   * When this is off, the collection goes alone and `plan` isn't looked at.
   */
  withRecords?: boolean
  /** What the user has agreed to, from `DeletionCounts`. */
  plan?: string
}

/** Deletes collections, alone or with everything inside, and tells before what would go. */
export function useCollectionDeletion(library: LibraryCollections) {
  const { accountId, canonicalId, holdAccount } = library
  const local = useLocalLibraryStore()
  const changes = useRecordChangesStore()
  let preview: { root: string; owner: string; at: number; memberships: Memberships } | null = null

  async function deleteCollectionPreview(id: string): Promise<DeletionCounts> {
    await library.reload()
    const checkAccount = holdAccount()
    const doomed = findDoomed(id)
    const memberships = await readMemberships([...findHolders(doomed).keys()])
    // A subtree that is only on this device has nothing to ask the server about, so its share is
    // zero.
    const ofServer: DeletionCounts = doomed.onServer.length
      ? await apiData(collectionsApi.deletePreview(doomed.root))
      : { collections: 0, records: 0, kept: 0 }
    const ofDevice = await local.deleteCollectionTree({ ...localScope(doomed), dryRun: true })
    checkAccount()

    // Stored only after the account check, so memberships read across a change of account are not
    // kept.
    preview = { root: doomed.root, owner: accountId.value, at: Date.now(), memberships }
    const plan = makePlan(doomed, memberships)
    // The plan's numbers are corrections and can be negative. If the server counts 10 records to
    // delete and 2 kept, one of the 10 is also held by a surviving device collection, and 3 more
    // records are on the device, the result is 10 - 1 + 3 = 12 records and 2 + 1 = 3 kept.
    // Uploaded collections are in the server's count already, so only `onDevice` is added.
    return {
      collections: ofServer.collections + doomed.onDevice.length,
      records: Math.max(0, ofServer.records + plan.records + ofDevice.records),
      kept: Math.max(0, ofServer.kept + plan.kept + ofDevice.kept),
      plan: ofServer.plan,
    }
  }

  async function deleteCollection(
    id: string,
    { withRecords = false, plan }: CollectionDeletion = {},
  ): Promise<void> {
    const root = canonicalId(id)
    // Returns at once because `deleteWithRecords` does its own catching up.
    if (withRecords) return deleteWithRecords(root, plan)
    if (isLocalId(root)) await local.deleteCollection(root)
    else await deleteAlone(root)
    return library.catchUp()
  }

  async function deleteAlone(id: string): Promise<void> {
    const checkAccount = holdAccount()
    // Read before the request, while the collection is still in the list; its children on this
    // device move to this parent.
    const parent_id = library.collections.value.find((item) => item.id === id)?.parent_id ?? null
    await apiDone(collectionsApi.delete(id))
    checkAccount()
    // Collections of this device move up with those of the server, and records leave it alike.
    for (const child of local.collections) {
      if (child.parent_id === id) await local.updateCollection({ id: child.id, parent_id })
    }
    for (const record of local.records) {
      const collection_ids = record.collection_ids?.filter((held) => held !== id)
      // Equal lengths mean that the record wasn't in the collection. A record without
      // `collection_ids` has undefined on both sides and is skipped too.
      if (collection_ids?.length === record.collection_ids?.length) continue
      await local.update({ id: record.id, collection_ids })
    }
    // A device collection that was uploaded as this one would otherwise go on pointing to an id
    // that has been deleted.
    for (const copy of local.collections) {
      if (canonicalId(copy.id) === id) await local.deleteCollection(copy.id)
    }
  }

  // The order matters. A failure on the server throws before orphans or device collections are
  // touched, so the device still has everything for another try.
  async function deleteWithRecords(root: string, agreed?: string): Promise<void> {
    await library.reload()
    const checkAccount = holdAccount()
    const doomed = findDoomed(root)
    const memberships =
      takePreview(root) ?? (await readMemberships([...findHolders(doomed).keys()]))
    checkAccount()

    // Planned anew from the collections just loaded, even when the memberships come from the
    // preview.
    const { rescued, orphans } = makePlan(doomed, memberships)
    const deletedCount = doomed.onServer.length ? await deleteOnServer(doomed, rescued, agreed) : 0
    checkAccount()
    await deleteOrphans(orphans)
    const { deleted = [] } = await local.deleteCollectionTree(localScope(doomed))
    changes.removed(deleted)
    // The deletion is already done, so a failure to look up the open record is ignored.
    if (deletedCount > 0) await checkOpenRecord().catch(() => {})
    await library.catchUp()
  }

  /** Answers how many records went. */
  async function deleteOnServer(
    { root, onServer }: Doomed,
    rescued: ReadonlyMap<string, string[]>,
    agreed?: string,
  ): Promise<number> {
    // Everything that may have left a server collection, so that it can be put back if a later
    // step fails.
    const takenOut: [collectionId: string, recordIds: string[]][] = []
    try {
      for (const [collectionId, recordIds] of rescued) {
        for (const chunk of splitIntoBatches(recordIds)) {
          // Noted first: a request that fails may have reached the server all the same.
          takenOut.push([collectionId, chunk])
          await apiDone(collectionsApi.batchRemoveItems(collectionId, chunk))
        }
      }
      // Without what was taken out, the server's plan is another one.
      const plan = takenOut.length > 0 ? undefined : agreed
      const { records } = await apiData(collectionsApi.delete(root, { deleteRecords: true, plan }))
      library.forgetServerCollections(new Set(onServer))
      return records
    } catch (error) {
      // Failures while putting records back are ignored, so that the caller sees the error that
      // stopped the deletion.
      for (const [collectionId, chunk] of takenOut) {
        await collectionsApi.batchAddItems(collectionId, chunk).catch(() => {})
      }
      throw error
    }
  }

  // By now the collections are gone from the server, so a failure is logged and the device's part
  // still goes ahead. Each batch is announced only after its request succeeded; batches after a
  // failed one aren't tried.
  async function deleteOrphans(recordIds: readonly string[]): Promise<void> {
    try {
      for (const chunk of splitIntoBatches(recordIds)) {
        await apiDone(gameRecordsApi.batchDelete(chunk))
        changes.removed(chunk)
      }
    } catch (error) {
      console.warn('[library] records of a deleted collection could not be deleted', error)
    }
  }

  /** The analysis screen learns when the game on its board was among those that went. */
  async function checkOpenRecord(): Promise<void> {
    const openId = changes.openRecordId()
    if (!openId || isLocalId(openId)) return
    const { items } = await apiData(gameRecordsApi.memberships([openId]))
    // A record that is missing from the answer is taken as deleted.
    if (!Object.hasOwn(items, openId)) changes.removed([openId])
  }

  function findDoomed(id: string): Doomed {
    const root = canonicalId(id)
    const subtree = collectionSubtreeIds(library.collections.value, root)
    const ids = [...subtree]
    return {
      root,
      subtree,
      onServer: ids.filter((item) => !isLocalId(item)),
      onDevice: ids.filter(isLocalId),
    }
  }

  /** Collections of this device that have been uploaded go with their form on the server. */
  function localScope({ subtree, onServer }: Doomed) {
    // Looks at the local store rather than the merged list, which leaves uploaded collections out.
    // If device collection A was uploaded as S and S is in the subtree, `canonicalId` turns A into
    // S, and A becomes one of the roots.
    const roots = local.collections.map(({ id }) => id).filter((id) => subtree.has(canonicalId(id)))
    return { roots, inside: onServer, account: accountId.value }
  }

  /** The server records that collections of this device hold and that the deletion may concern. */
  function findHolders({ subtree, onServer }: Doomed): Map<string, string[]> {
    const holders = new Map<string, string[]>()
    for (const { id, cloud_items = [] } of library.collections.value) {
      for (const item of cloud_items) {
        if (item.account_id !== accountId.value) continue
        holders.set(item.id, [...(holders.get(item.id) ?? []), id])
      }
    }
    // When server collections go, a record held only by a surviving device collection matters as
    // well, since it may have to be rescued from them. Otherwise only records held inside the
    // subtree can be affected.
    if (onServer.length > 0) return holders
    return new Map([...holders].filter(([, ids]) => ids.some((id) => subtree.has(id))))
  }

  function makePlan(doomed: Doomed, memberships: Memberships) {
    return planDeletion(doomed.subtree, doomed.onServer, findHolders(doomed), memberships)
  }

  /** Where records stand on the server. What can't be learnt stays unknown. */
  async function readMemberships(recordIds: readonly string[]): Promise<Memberships> {
    const memberships = new Map<string, readonly string[]>()
    for (const chunk of splitIntoBatches(recordIds)) {
      // A failed batch adds nothing, and the others still count. `planDeletion` takes a missing
      // entry as unknown and never puts such a record among the orphans.
      const reply = await apiData(gameRecordsApi.memberships(chunk)).catch(() => null)
      for (const [id, collectionIds] of Object.entries(reply?.items ?? {})) {
        memberships.set(id, collectionIds)
      }
    }
    return memberships
  }

  // Empties the slot whether or not the preview fits, so each one serves at most one deletion. It
  // must be for the same root and account and still be fresh.
  function takePreview(root: string): Memberships | null {
    const last = preview
    preview = null
    const isFresh =
      last?.root === root &&
      last.owner === accountId.value &&
      Date.now() - last.at < PREVIEW_LIFE_MS
    return isFresh ? last.memberships : null
  }

  return { deleteCollection, deleteCollectionPreview }
}
