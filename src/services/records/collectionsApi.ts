import type { Collection, CollectionMeta } from '@/core/records/collection'
import type { GameRecord, RecordKind } from '@/core/records/gameRecord'
import { apiClient } from '../apiClient'

const BATCH_TIMEOUT_MS = 60_000

export interface CollectionFields {
  title: string
  description?: string | null
  parent_id?: string | null
  kind?: string
  /** The device id of an uploaded collection, so that an upload that comes twice makes one. */
  client_id?: string
  meta?: CollectionMeta
}

export type CollectionPatch = Partial<CollectionFields> &
  Pick<Collection, 'id' | 'is_public' | 'shares_inner'>

export interface CollectionDetail {
  collection: Collection
  children?: Collection[]
  is_owner: boolean
  items: GameRecord[]
  total: number
  /** The way from the top down to the collection. */
  breadcrumb: { id: string; title: string }[]
}

export interface SharedCollectionPage {
  title: string
  /** Comes with the first page. */
  children?: Collection[]
  items?: GameRecord[]
  records?: GameRecord[]
  total?: number
}

export interface IndexItem {
  id: string
  kind: RecordKind
  title: string
  red_player?: string
  black_player?: string
}

/** The whole order of a collection. */
export interface ItemsIndex {
  items: IndexItem[]
  /** There are more items than one index tells. */
  truncated: boolean
  owner_only: boolean
  sort: string
  kind: string
  title: string
}

/** What a deletion with records takes. */
export interface DeletionCounts {
  collections: number
  records: number
  /** Records that stay because another collection holds them too. */
  kept: number
  /** Names the collections and records that go. A deletion that names it takes no others. */
  plan?: string
}

export interface RecordOrder {
  collection_id: string
  record_ids: string[]
  /** The server refuses the order of a collection that has changed since. */
  expected_updated_at: string | undefined
}

/** The collections on the server. Each call answers the server's reply as it came. */
export const collectionsApi = {
  listMy: (parentId: string | null = null, kind: 'folder' | 'study' | null = null) =>
    apiClient.get<Collection[]>('/collections/my', { params: { parent_id: parentId, kind } }),
  itemsIndex: (id: string, { ownerOnly, sort }: { ownerOnly?: boolean; sort?: string } = {}) =>
    apiClient.get<ItemsIndex>('/collections/items-index', {
      params: { id, owner_only: ownerOnly, sort },
    }),
  create: (fields: CollectionFields) => apiClient.post<Collection>('/collections/create', fields),
  update: (patch: CollectionPatch) => apiClient.post<Collection>('/collections/update', patch),
  delete: (
    id: string,
    { deleteRecords = false, plan }: { deleteRecords?: boolean; plan?: string } = {},
  ) =>
    apiClient.post<{ records: number }>(
      '/collections/delete',
      deleteRecords ? { id, delete_records: true, plan } : { id },
      { timeoutMs: BATCH_TIMEOUT_MS },
    ),
  deletePreview: (id: string) =>
    apiClient.get<DeletionCounts>('/collections/delete-preview', { params: { id } }),
  addItem: (collectionId: string, recordId: string) =>
    apiClient.post('/collections/add-item', {
      collection_id: collectionId,
      game_record_id: recordId,
    }),
  removeItem: (collectionId: string, recordId: string) =>
    apiClient.post('/collections/remove-item', {
      collection_id: collectionId,
      game_record_id: recordId,
    }),
  batchAddItems: (collectionId: string, recordIds: readonly string[]) =>
    apiClient.post(
      '/collections/batch-add-items',
      { collection_id: collectionId, game_record_ids: recordIds },
      { timeoutMs: BATCH_TIMEOUT_MS },
    ),
  batchRemoveItems: (collectionId: string, recordIds: readonly string[]) =>
    apiClient.post(
      '/collections/batch-remove-items',
      { collection_id: collectionId, game_record_ids: recordIds },
      { timeoutMs: BATCH_TIMEOUT_MS },
    ),
  moveItem: (recordId: string, fromId: string, toId: string) =>
    apiClient.post('/collections/move-item', {
      game_record_id: recordId,
      from_collection_id: fromId,
      to_collection_id: toId,
    }),
  setItemCollections: (recordId: string, collectionIds: readonly string[]) =>
    apiClient.post('/collections/set-item-collections', {
      game_record_id: recordId,
      collection_ids: collectionIds,
    }),
  reorderRecords: (order: RecordOrder) => apiClient.post('/collections/reorder-records', order),
  reorderItems: (collectionId: string, itemIds: readonly string[]) =>
    apiClient.post('/collections/reorder-items', {
      collection_id: collectionId,
      item_ids: itemIds,
    }),
  detail: (id: string, page = 1, pageSize = 50) =>
    apiClient.get<CollectionDetail>('/collections/detail', {
      params: { id, page, page_size: pageSize },
    }),
  getShared: (token: string, page = 1, pageSize = 50) =>
    apiClient.get<SharedCollectionPage>('/collections/shared', {
      params: { token, page, page_size: pageSize },
    }),
  listOfficial: (parentId: string | null = null, page = 1, pageSize = 50) =>
    apiClient.get<{ items: Collection[] }>('/collections/official', {
      params: { parent_id: parentId, page, page_size: pageSize },
    }),
  forkRecord: (recordId: string, toCollectionId: string | null = null) =>
    apiClient.post<GameRecord>('/collections/fork-record', {
      game_record_id: recordId,
      to_collection_id: toCollectionId,
    }),
  forkCollection: (collectionId: string) =>
    apiClient.post<Collection>('/collections/fork-collection', { collection_id: collectionId }),
}
