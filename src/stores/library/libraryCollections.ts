/*
 * Merges the server's collections with this device's into one list for the signed-in account.
 * Server data is kept in `onServer` together with its owner and is shown only while that owner is
 * signed in; the local store supplies the rest. `collections` is computed from both, with parent
 * links and counts made to fit the merged list. After a change, callers reload through `catchUp`,
 * or patch the server part directly until the next load replaces it.
 */
import { storeToRefs } from 'pinia'
import { computed, shallowRef } from 'vue'
import { type Collection, normalizeCollection } from '@/core/records/collection'
import { MAX_COLLECTION_DEPTH } from '@/core/records/collectionTree'
import type { GameRecord } from '@/core/records/gameRecord'
import { isLocalId } from '@/core/records/localId'
import { translate } from '@/locales'
import { accountTicket } from '@/services/records/accountTicket'
import { apiData } from '@/services/records/apiData'
import { collectionsApi } from '@/services/records/collectionsApi'
import { libraryError } from '@/services/records/libraryError'
import { createSharedLoad } from '@/services/records/sharedLoad'
import { useAuthStore } from '../auth'
import { useLibraryHomeStore } from '../libraryHome'
import { useLocalLibraryStore } from '../localLibrary'

export type LibraryCollections = ReturnType<typeof useLibraryCollections>

/** The collections of whoever is signed in, on the server and on this device. */
export function useLibraryCollections(onLoad: () => void) {
  const auth = useAuthStore()
  const local = useLocalLibraryStore()
  const home = useLibraryHomeStore()
  const { session } = storeToRefs(auth)
  // A shallow ref reacts only when its whole value is replaced, so edits must build a new object
  // instead of changing the array in place.
  const onServer = shallowRef<{ owner: string; collections: Collection[] } | null>(null)

  /** "" while nobody is signed in. */
  const accountId = computed(() => (auth.isLoggedIn ? (auth.user?.id ?? '') : ''))
  /** null until the collections were first loaded. */
  const loadedOwner = computed(() => onServer.value?.owner ?? null)

  /** Collections of this device that the account has uploaded, with their ids on the server. */
  const uploadedIds = computed(
    () =>
      new Map(
        local.collections.flatMap(({ id, cloud_id, cloud_owner }): [string, string][] =>
          cloud_id && cloud_owner === accountId.value ? [[id, cloud_id]] : [],
        ),
      ),
  )
  // An id without an entry, such as a server id, comes back unchanged, so it does no harm to apply
  // this twice.
  const canonicalId = (id: string) => uploadedIds.value.get(id) ?? id

  // Items that carry no account belong to whoever uses the device, signed in or not.
  const isOwn = ({ account_id }: { account_id?: string | null }) =>
    !account_id || account_id === accountId.value

  const collections = computed(() => {
    // After a switch of account the old owner's collections disappear at once, before the new ones
    // have been loaded.
    const isLoaded = loadedOwner.value === accountId.value
    const fromServer = isLoaded ? (onServer.value?.collections ?? []) : []
    // Uploaded collections are left out, because their server form stands for them.
    const fromDevice = local.collections.filter(
      (item) => isOwn(item) && !uploadedIds.value.has(item.id),
    )
    return withPlaces([...fromServer, ...fromDevice])
  })

  function withPlaces(list: readonly Collection[]): Collection[] {
    const ids = new Set(list.map(({ id }) => id))
    const childCounts = new Map<string, number>()
    const placed = list.map((collection) => {
      const parent = collection.parent_id && canonicalId(collection.parent_id)
      // A collection whose parent isn't in the list moves to the top level; otherwise it would
      // hang below something that can't be reached.
      const parent_id = parent && ids.has(parent) ? parent : null
      if (parent_id) childCounts.set(parent_id, (childCounts.get(parent_id) ?? 0) + 1)
      return { ...collection, parent_id }
    })
    // A second pass, since the child counts are complete only after the first. A collection with
    // an `item_count` of 5 and two cloud items of this account shows 7.
    return placed.map((collection) => ({
      ...collection,
      item_count: (collection.item_count ?? 0) + ownCloudItems(collection).length,
      children_count: childCounts.get(collection.id) ?? 0,
    }))
  }

  const collectionsById = computed(() => new Map(collections.value.map((item) => [item.id, item])))

  /** The collection whose link opens one of these: itself, or one above that shares all that it holds. */
  function findShared(ids: readonly string[] = []): Collection | undefined {
    for (const id of ids) {
      let item = collectionsById.value.get(id)
      // The limit also ends the climb if parent links form a loop.
      for (let level = 0; item && level < MAX_COLLECTION_DEPTH; level += 1) {
        // The collection itself need only be public; one above must share its inner ones too. For
        // C in B in A, with only A public and sharing its inner ones, C and B are passed over and
        // A is returned at level 2.
        if (item.is_public && (level === 0 || item.shares_inner)) return item
        item = collectionsById.value.get(item.parent_id ?? '')
      }
    }
    return undefined
  }

  /** Whether others can read a record of the user: by its own link, or by a collection's. */
  const isShared = ({ id, visibility, collection_ids }: GameRecord) =>
    !isLocalId(id) && (visibility === 'link' || findShared(collection_ids) !== undefined)

  const ownCloudItems = ({ cloud_items = [] }: Collection) =>
    cloud_items.filter((item) => item.account_id === accountId.value)

  // `onLoad` runs before the requests start. Both loads run side by side, and a failure of either
  // rejects the whole.
  const { refresh, reload } = createSharedLoad(async () => {
    onLoad()
    await Promise.all([local.reload(), loadFromServer()])
  })

  async function loadFromServer(): Promise<void> {
    const owner = accountId.value
    if (!owner) {
      // Being signed out counts as loaded, with an empty list.
      onServer.value = { owner, collections: [] }
      return
    }
    const { session: before } = auth
    try {
      const lists = await Promise.all([
        apiData(collectionsApi.listMy(null, 'folder')),
        apiData(collectionsApi.listMy(null, 'study')),
      ])
      // The session changed during the request, so the answer belongs to an earlier one and is
      // dropped. Errors are treated alike below: only those of the current session are thrown.
      if (auth.session !== before) return
      // Values that `normalizeCollection` gives nothing for are left out.
      const found = lists.flat().flatMap((value) => normalizeCollection(value) ?? [])
      onServer.value = { owner, collections: found }
    } catch (error) {
      if (auth.session === before) throw error
    }
  }

  /** After a change. That one is made: a load that fails now must not make it look otherwise. */
  function catchUp(): Promise<void> {
    home.outdate()
    return reload().catch(() => {})
  }

  async function ensureCollectionsLoaded(): Promise<void> {
    await local.ensureLoaded()
    // A load that was dropped because the session changed leaves the owner unmatched, so another
    // one is made for the new account. A failed load throws and ends the loop.
    while (accountId.value && loadedOwner.value !== accountId.value) await refresh()
  }

  /** Changes what is known of the server's collections, until the next load. */
  function editServerCollections(edit: (collections: Collection[]) => Collection[]): void {
    // Without a loaded list for this account there is nothing to edit; the next load brings the
    // change.
    if (!onServer.value || loadedOwner.value !== accountId.value) return
    onServer.value = { ...onServer.value, collections: edit(onServer.value.collections) }
  }

  function addServerCollection(value: Collection): Collection {
    const added = normalizeCollection(value) ?? value
    // Replaces an entry with the same id instead of listing it twice, and puts the new one last.
    editServerCollections((present) => [...present.filter(({ id }) => id !== added.id), added])
    return added
  }

  function forgetServerCollections(ids: ReadonlySet<string>): void {
    editServerCollections((present) => present.filter(({ id }) => !ids.has(id)))
  }

  /** The signed-in account; there must be one. */
  function requireAccount(): string {
    if (!accountId.value) throw libraryError('loginFirst', translate)
    return accountId.value
  }

  return {
    accountId,
    loadedOwner,
    collections,
    canonicalId,
    findShared,
    isShared,
    isOwn,
    refresh,
    reload,
    catchUp,
    ensureCollectionsLoaded,
    addServerCollection,
    forgetServerCollections,
    requireAccount,
    /** See `accountTicket`. */
    holdAccount: () => accountTicket(session),
  }
}
