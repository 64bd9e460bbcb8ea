/*
 * Joins the helpers for collections, creation, upload, deletion and memberships with a paged
 * record list into one Pinia store. `useLibraryCollections` is set up first, because it owns the
 * account id and the merged collection list that the other helpers work on. Reads of records go
 * through the list engine, which combines this device's records with the server's answers. Writes
 * go to the server or to the local store, after which the engine is invalidated or the collections
 * are loaded again. These two are tied together both ways: a load of collections invalidates the
 * engine, and the engine refreshes through `library.reload`.
 */
import { defineStore } from 'pinia'
import { computed, ref, watch } from 'vue'
import type { Collection } from '@/core/records/collection'
import type { RecordDestination, RecordFields } from '@/core/records/gameRecord'
import { isLocalId } from '@/core/records/localId'
import { translate } from '@/locales'
import { readStoredText, writeStoredText } from '@/services/keyValueStorage'
import { platform } from '@/services/platform'
import { apiData, apiDone } from '@/services/records/apiData'
import { checkCollectionParent } from '@/services/records/collectionParent'
import { type CollectionPatch, collectionsApi } from '@/services/records/collectionsApi'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { libraryError } from '@/services/records/libraryError'
import { createRecordListEngine } from '@/services/records/recordListEngine'
import { useCollectionDeletion } from './library/collectionDeletion'
import { useCollectionUpload } from './library/collectionUpload'
import { useLibraryCollections } from './library/libraryCollections'
import { useMemberships } from './library/memberships'
import { type NewCollection, useNewItems } from './library/newItems'
import { useRecordDeletion } from './library/recordDeletion'
import { useUploads } from './library/uploads'
import { useLibraryHomeStore } from './libraryHome'
import { useLocalLibraryStore } from './localLibrary'
import { type ReadingItem, toReadingItem } from './reading/readingContext'
import { useRecordChangesStore } from './recordChanges'

const VIEW_MODE_KEY = 'qvo.records.view'
const DESTINATION_KEY = 'qvo.records.destination'

export type RecordViewMode = 'board' | 'compact'

/** One item of a reading, with the collection in which it was found. */
export interface LibraryReadingItem extends ReadingItem {
  collection_id: string
  collection_title: string
}

/** The user's record library: everything that changes it goes through here. */
export const useLibraryStore = defineStore('library', () => {
  const hasDeviceFiles = platform.nativeRecordFiles !== null
  const local = useLocalLibraryStore()
  const changes = useRecordChangesStore()
  const home = useLibraryHomeStore()
  // The arrow function puts off the lookup of `engine`, which is declared further down; passing
  // `engine.invalidate` directly would throw here. For the same reason no load may start before
  // the engine exists.
  const library = useLibraryCollections(() => engine.invalidate())
  const { accountId, collections, canonicalId } = library
  const uploadCollection = useCollectionUpload(library)
  const newItems = useNewItems(library, uploadCollection, hasDeviceFiles)
  const uploads = useUploads(library, uploadCollection)

  /** Records of this device that aren't on the server yet. */
  const records = computed(() =>
    local.records
      .filter((record) => library.isOwn(record) && !record.uploaded_id)
      .map((record) => ({ ...record, collection_ids: record.collection_ids?.map(canonicalId) })),
  )

  // The engine is given the computed refs themselves, not their present values, so a change of
  // account or of the local store reaches it without building it anew.
  const engine = createRecordListEngine({
    records,
    collections,
    accountId,
    api: {
      list: (query) => apiData(gameRecordsApi.list(query)),
      itemsIndex: (id) =>
        apiData(collectionsApi.itemsIndex(id, { ownerOnly: true, sort: 'manual' })),
      reorderRecords: (order) => apiDone(collectionsApi.reorderRecords(order)),
    },
    local,
    refresh: library.reload,
    t: translate,
  })
  // With `flush: 'sync'` the engine is invalidated during the change itself. The default timing
  // would leave a gap in which a list asked for right after the change could still meet the old
  // state.
  watch(() => changes.change, engine.invalidate, { flush: 'sync' })

  // Any stored text other than 'compact', and none at all, gives 'board'.
  const viewMode = ref<RecordViewMode>(
    readStoredText(VIEW_MODE_KEY) === 'compact' ? 'compact' : 'board',
  )
  // A stored 'local' counts only where the platform has native record files; elsewhere records go
  // to the cloud whatever was stored.
  const defaultDestination = ref<RecordDestination>(
    hasDeviceFiles && readStoredText(DESTINATION_KEY) === 'local' ? 'local' : 'cloud',
  )
  /** Rises with every new manual order. Open lists and readings watch it. */
  const orderRevision = ref(0)

  function setViewMode(mode: RecordViewMode): void {
    viewMode.value = mode
    writeStoredText(VIEW_MODE_KEY, mode)
  }

  function setDefaultDestination(destination: RecordDestination): void {
    writeStoredText(DESTINATION_KEY, destination)
    if (hasDeviceFiles) defaultDestination.value = destination
  }

  const createCollection = (fields: NewCollection, destination = defaultDestination.value) =>
    newItems.createCollection(fields, destination)

  // A failed creation throws before anything is invalidated. The catch-up at the end isn't
  // awaited, so the caller gets the record without waiting for a reload; `catchUp` swallows a
  // failed load, so nothing is left unhandled.
  async function createRecord(record: RecordFields, destination = defaultDestination.value) {
    const created = await newItems.createRecord(record, destination)
    onNewRecords()
    // Its collection holds more now.
    if (record.collection_id) void library.catchUp()
    return created
  }

  async function createRecords(
    fieldsList: readonly RecordFields[],
    destination = defaultDestination.value,
  ) {
    try {
      return await newItems.createRecords(fieldsList, destination)
    } finally {
      // Done on failure too, since part of the batch may have been made before the error.
      onNewRecords()
    }
  }

  function onNewRecords(): void {
    engine.invalidate()
    home.outdate()
  }

  async function updateCollection(patch: CollectionPatch): Promise<void> {
    // The account is held before the first wait and checked again after the waits, so that a
    // change begun for one account isn't carried on under another.
    const checkAccount = library.holdAccount()
    const id = canonicalId(patch.id)
    // Undefined means that the patch doesn't name a parent, and the checks below are skipped. Null
    // passes through as it is and is checked like any other new parent.
    const parent_id = patch.parent_id && canonicalId(patch.parent_id)
    if (parent_id !== undefined) {
      await library.ensureCollectionsLoaded()
      checkAccount()
      checkCollectionParent(collections.value, parent_id, id, translate)
      // The server can't place a collection under one that it has no id for. The other way round
      // is allowed: a collection of this device may stand inside one of the server.
      if (isLocalId(parent_id) && !isLocalId(id)) throw libraryError('uploadTargetFirst', translate)
    }
    const changed = { ...patch, id, parent_id }
    if (isLocalId(id)) await local.updateCollection(changed)
    else await apiData(collectionsApi.update(changed))
    checkAccount()
    await library.catchUp()
  }

  async function saveOrder(...args: Parameters<typeof engine.saveOrder>): Promise<void> {
    await engine.saveOrder(...args)
    // Reached only when the order was saved; a rejected save leaves the number as it was.
    orderRevision.value += 1
  }

  /** The items of a collection, and of those inside when `recursive`, each once. */
  async function readingItems(
    collectionId: string,
    recursive = false,
    sort = 'manual',
    known: readonly Collection[] = collections.value,
  ): Promise<LibraryReadingItem[]> {
    // Keyed by record id, and the first find wins: a record in two collections keeps the id and
    // title of the one visited first.
    const items = new Map<string, LibraryReadingItem>()
    // Keeps the walk finite even if parent links form a loop.
    const visited = new Set<string>()
    const waiting = [collectionId]
    for (let id = waiting.pop(); id !== undefined; id = waiting.pop()) {
      const collection_id = id
      if (visited.has(collection_id)) continue
      visited.add(collection_id)
      const collection_title = known.find((item) => item.id === collection_id)?.title ?? ''
      const found = await engine.readingItems(collection_id, sort)
      for (const item of found.items) {
        if (items.has(item.id)) continue
        items.set(item.id, { ...toReadingItem(item), collection_id, collection_title })
      }
      const inside = known.filter((item) => item.parent_id === collection_id).map((item) => item.id)
      // `waiting` is a stack, so the children are pushed in reverse to be visited in list order.
      // With children A and B, B is pushed first and A is popped first; A's own children then come
      // before B.
      if (recursive) waiting.push(...inside.toReversed())
    }
    return [...items.values()]
  }

  return {
    collections,
    records,
    pending: uploads.pending,
    loadedOwner: library.loadedOwner,
    busy: uploads.busy,
    orderRevision,
    viewMode,
    defaultDestination,
    setViewMode,
    setDefaultDestination,
    canonicalId,
    findShared: library.findShared,
    isShared: library.isShared,
    list: engine.list,
    refresh: library.refresh,
    /** For changes that are made past this store. */
    catchUp: library.catchUp,
    restoreCache: local.ensureLoaded,
    ensureCollectionsLoaded: library.ensureCollectionsLoaded,
    createCollection,
    updateCollection,
    ...useCollectionDeletion(library),
    createRecord,
    createRecords,
    uploadCollection,
    uploadRecord: uploads.uploadRecord,
    uploadRecords: uploads.uploadRecords,
    uploadPending: uploads.uploadPending,
    saveOrder,
    readingItems,
    ...useMemberships(library),
    deleteRecords: useRecordDeletion(library),
  }
})
