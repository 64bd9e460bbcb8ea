/*
 * Keeps the device's records and collections as two lists in memory and writes changes through to
 * a local record store. Loading replaces both lists together. Creating and updating write first,
 * then bring the lists in line, and records that joined a collection go to the end of its order
 * through putLast. The refs are shallow, so a change shows when a whole new array is assigned, not
 * when an item is altered in place. Lookups read just what is in memory, so a load has to come
 * first.
 */
import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import { type Collection, cloudItemsOf } from '@/core/records/collection'
import { appendCollectionItems, orderedCollectionRecords } from '@/core/records/collectionRecords'
import {
  type GameRecord,
  type RecordFields,
  type RecordPatch,
  withoutContent,
} from '@/core/records/gameRecord'
import { summarizeRecord } from '@/core/records/recordSummary'
import { platform } from '@/services/platform'
import type { FolderRoot } from '@/services/platform/adapter'
import { absentRecordFiles } from '@/services/records/device/absentRecordFiles'
import { createLocalRecordStore } from '@/services/records/device/localRecordStore'
import { createSharedLoad } from '@/services/records/sharedLoad'

/** The records and collections of this device, held in memory. In a browser there are none. */
export const useLocalLibraryStore = defineStore('localLibrary', () => {
  // Where the platform has no native files, the absent ones take their place, so the record
  // methods need no branch of their own.
  const files = createLocalRecordStore(platform.nativeRecordFiles ?? absentRecordFiles)
  const records = shallowRef<GameRecord[]>([])
  const collections = shallowRef<Collection[]>([])
  const loaded = ref(false)
  const folderRoots = shallowRef<FolderRoot[]>([])

  const { refresh, reload } = createSharedLoad(async () => {
    // Both answers are awaited before either list is assigned. If one call fails, the old pair
    // stays and loaded isn't set.
    const [foundRecords, foundCollections] = await Promise.all([files.list(), files.collections()])
    records.value = foundRecords
    collections.value = foundCollections
    loaded.value = true
  })

  async function ensureLoaded(): Promise<void> {
    if (!loaded.value) await refresh()
  }

  function collectionRecords(collectionId: string): GameRecord[] {
    return orderedCollectionRecords(findCollection(collectionId), records.value)
  }

  const findCollection = (id: string) =>
    collections.value.find((collection) => collection.id === id)

  async function create(fields: RecordFields): Promise<GameRecord> {
    const { records: created, error } = await createMany([fields])
    // A batch hands its error back beside the records, while a single creation throws it.
    if (error) throw error
    return created[0]
  }

  /** New records go to the end of their collections. */
  async function createMany(fieldsList: readonly RecordFields[]) {
    const result = await files.createMany(fieldsList.map(summarizeRecord))
    // The new records must be in the lists before putLast runs, because it works out the order
    // from what is in memory.
    await reload()
    // Two records in A and B, and in A alone, give the set A, B: A is then written once with both
    // records, B once with one.
    const collectionIds = new Set(result.records.flatMap((record) => record.collection_ids ?? []))
    for (const id of collectionIds) {
      const members = result.records.filter((record) => record.collection_ids?.includes(id))
      await putLast(
        id,
        members.map((record) => record.id),
      )
    }
    return result
  }

  async function update(patch: RecordPatch): Promise<GameRecord> {
    // The old membership has to be read before the write, or nothing would show which collections
    // are new. It is skipped when the patch leaves collections alone.
    const before = patch.collection_ids && (await files.detail(patch.id)).collection_ids
    const record = await files.update(summarizeRecord(patch))
    const others = records.value.filter(({ id }) => id !== record.id)
    // The changed record moves to the front, and the list holds it without its content.
    records.value = [withoutContent(record), ...others]
    // From [a] to [a, b], just b counts as added, so the record keeps its place in a.
    const added = patch.collection_ids?.filter((id) => !before?.includes(id)) ?? []
    for (const id of added) await putLast(id, [record.id])
    return record
  }

  async function putLast(collectionId: string, recordIds: string[]): Promise<void> {
    const collection = findCollection(collectionId)
    // An id that isn't in memory is passed over without an error.
    if (!collection) return
    // Items that the collection has in the cloud count as members too, beside the records of the
    // device.
    const members = [...records.value, ...cloudItemsOf(collection)]
    const item_ids = appendCollectionItems(collection, members, recordIds)
    const updated = await files.updateCollection({ id: collectionId, item_ids })
    collections.value = collections.value.map((other) =>
      other.id === collectionId ? updated : other,
    )
  }

  /** A browser can't open a folder for good. */
  async function refreshFolders(): Promise<void> {
    // Without folder access, or without an answer from it, the list becomes empty.
    folderRoots.value = (await platform.nativeFolderAccess?.roots())?.items ?? []
  }

  return {
    records,
    collections,
    loaded,
    folderRoots,
    refresh,
    reload,
    ensureLoaded,
    refreshFolders,
    summarize: summarizeRecord,
    collectionRecords,
    create,
    createMany,
    update,
    detail: files.detail,
    delete: files.delete,
    deleteMany: files.deleteMany,
    createCollection: files.createCollection,
    updateCollection: files.updateCollection,
    deleteCollection: files.deleteCollection,
    deleteCollectionPreview: files.deleteCollectionPreview,
    deleteCollectionTree: files.deleteCollectionTree,
  }
})
