import type { Collection } from '@/core/records/collection'
import type { GameRecord } from '@/core/records/gameRecord'
import { isLocalId } from '@/core/records/localId'
import { apiData } from '@/services/records/apiData'
import {
  type CollectionPatch,
  type DeletionCounts,
  collectionsApi,
} from '@/services/records/collectionsApi'
import { type RecordPage, gameRecordsApi } from '@/services/records/gameRecordsApi'
import { useLibraryStore } from '../library'
import { useLocalLibraryStore } from '../localLibrary'
import type { CollectionDeletion } from './collectionDeletion'

const FAILED = 'request failed'
const WHOLE_LIST_PAGE_SIZE = 100

export interface CollectionView {
  collection: Collection
  children: Collection[]
  isOwner: boolean
}

export interface CollectionListOptions {
  /** The collection belongs to somebody else. */
  readonly?: boolean
  sort?: string
  search?: string
}

/** One collection, wherever it lives. */
export interface CollectionSource {
  /** It is kept on this device. */
  local: boolean
  /** null when there is no such collection, or none that the user may see. */
  detail(): Promise<CollectionView | null>
  page(options: CollectionListOptions & { page: number; pageSize: number }): Promise<RecordPage>
  /** Every record of the list. */
  all(options?: CollectionListOptions): Promise<GameRecord[]>
  update(patch: Omit<CollectionPatch, 'id'>): Promise<void>
  remove(options?: CollectionDeletion): Promise<void>
  /** What removing it with its records would take. */
  removePreview(): Promise<DeletionCounts>
}

/** A collection as the server has it, other people's included. */
export function remoteCollectionSource(id: string): CollectionSource {
  const source: CollectionSource = {
    local: false,

    async detail() {
      const { data: reply } = await collectionsApi.detail(id, 1, 1)
      if (reply.code !== 0 || !reply.data?.collection) return null
      const { collection, children = [], is_owner } = reply.data
      return { collection, children, isOwner: Boolean(is_owner) }
    },

    async page({ page, pageSize, readonly = false, sort, search = '' }) {
      const query = { collection_id: id, page, page_size: pageSize, sort }
      const { items = [], total = 0 } = readonly
        ? await apiData(collectionsApi.detail(id, page, pageSize), FAILED)
        : await apiData(gameRecordsApi.list({ ...query, search: search || undefined }), FAILED)
      return { items, total }
    },

    async all(options) {
      const items: GameRecord[] = []
      for (let page = 1; ; page += 1) {
        const next = await source.page({ ...options, page, pageSize: WHOLE_LIST_PAGE_SIZE })
        items.push(...next.items)
        if (next.items.length === 0 || items.length >= next.total) return items
      }
    },

    async update(patch) {
      await apiData(collectionsApi.update({ ...patch, id }), FAILED)
    },

    async remove({ withRecords, plan } = {}) {
      await apiData(collectionsApi.delete(id, { deleteRecords: withRecords, plan }), FAILED)
    },

    removePreview: () => apiData(collectionsApi.deletePreview(id), FAILED),
  }
  return source
}

/** One of the user's folders. The library store knows its records on this device too. */
function ownFolderSource(folder: Collection): CollectionSource {
  const library = useLibraryStore()
  const { id, author } = folder
  return {
    local: isLocalId(id),
    detail: async () => ({
      collection: { ...folder, type: 'user', meta: folder.meta ?? { creator: author } },
      children: library.collections.filter(({ parent_id }) => parent_id === id),
      isOwner: true,
    }),
    page: ({ page, pageSize, sort, search }) =>
      library.list({ collectionId: id, page, pageSize, sort, search }),
    async all({ sort, search } = {}) {
      const whole = { pageSize: Infinity, complete: true }
      return (await library.list({ collectionId: id, sort, search, ...whole })).items
    },
    update: (patch) => library.updateCollection({ ...patch, id }),
    remove: (options) => library.deleteCollection(id, options),
    removePreview: () => library.deleteCollectionPreview(id),
  }
}

/**
 * The user's own folders through the library store, everything else through the server. Which of
 * them it is shows when the detail is asked for.
 */
export function collectionSource(id: string): CollectionSource {
  const library = useLibraryStore()
  const remote = remoteCollectionSource(id)
  let source = remote

  /** The library's own list of collections doesn't see what changes past it. */
  async function change(request: Promise<void>): Promise<void> {
    await request
    if (source === remote) await library.catchUp()
  }

  return {
    local: isLocalId(id),
    async detail() {
      if (isLocalId(id)) await useLocalLibraryStore().ensureLoaded()
      const canonicalId = library.canonicalId(id)
      const own = library.collections.find((collection) => collection.id === canonicalId)
      const isOwnFolder = own && own.kind !== 'study'
      if (!isOwnFolder && isLocalId(id)) return null
      source = isOwnFolder ? ownFolderSource(own) : remote
      return source.detail()
    },
    page: (options) => source.page(options),
    all: (options) => source.all(options),
    update: (patch) => change(source.update(patch)),
    remove: (options) => change(source.remove(options)),
    removePreview: () => source.removePreview(),
  }
}
