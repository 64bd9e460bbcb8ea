import { type Collection, cloudItemsOf } from '@/core/records/collection'
import { orderedCollectionRecords } from '@/core/records/collectionRecords'
import type { GameRecord, RecordKind } from '@/core/records/gameRecord'
import { isLocalId } from '@/core/records/localId'
import { accountTicket } from './accountTicket'
import type { IndexItem, ItemsIndex, RecordOrder } from './collectionsApi'
import type { RecordListParams, RecordPage } from './gameRecordsApi'
import { isSameSet } from './isSameSet'
import { type Translate, fallbackTranslate, libraryError } from './libraryError'
import { mergeManualOrder, readManualPage } from './manualPage'
import { recordSortComparator } from './recordSort'
import { type ServerRows, createServerRows } from './serverRows'

const MOST_KEPT_QUERIES = 4

/** A value that changes by itself, such as a ref. */
interface Live<Value> {
  readonly value: Value
}

export interface RecordListConfig {
  /** The records of this device. */
  records: Live<readonly GameRecord[]>
  collections: Live<readonly Collection[]>
  /** "" while nobody is signed in. */
  accountId: Live<string>
  api: {
    list(query: RecordListParams): Promise<RecordPage>
    /** Asked as the owner, in manual order. */
    itemsIndex(collectionId: string): Promise<ItemsIndex>
    reorderRecords(order: RecordOrder): Promise<void>
  }
  /** Keeps the order of collections on this device. */
  local: { updateCollection(patch: Partial<Collection> & { id: string }): Promise<unknown> }
  /** Loads the collections anew. */
  refresh(): Promise<void>
  t?: Translate
}

export interface ListOptions {
  collectionId?: string | null
  /** Counts from 1. */
  page?: number
  pageSize?: number
  search?: string
  tag?: string | null
  localOnly?: boolean
  uncategorized?: boolean
  /** One of the sort options, or "manual" for the order that the owner of a collection gave it. */
  sort?: string
  /** The whole list is wanted as it is now, since something will be done with all of it. */
  complete?: boolean
  /** null asks for games and study cards alike. */
  kind?: RecordKind | null
}

type ReadingItem = IndexItem

type Asked = ReturnType<typeof withDefaults>

/** Shows the records of this device and of the server as one list, page by page. */
export function createRecordListEngine(config: RecordListConfig) {
  const { records, collections, accountId, api, local, refresh, t = fallbackTranslate } = config
  const kept = new Map<string, ServerRows>()

  async function list(options: ListOptions = {}): Promise<RecordPage> {
    const asked = withDefaults(options)
    const { collectionId, sort, isWhole, window } = asked
    const deviceRows = findDeviceRows(asked)
    if (asked.localOnly || !accountId.value || isLocalId(collectionId)) {
      const items = sort === 'manual' ? deviceRows : deviceRows.toSorted(recordSortComparator(sort))
      return { items: items.slice(...window), total: items.length }
    }

    const checkAccount = accountTicket(accountId, t)
    const query = toServerQuery(asked)
    if (options.complete) kept.delete(keyOf(query))
    if (deviceRows.length === 0 && !isWhole) {
      const page = await api.list({ ...query, page: asked.page, page_size: asked.pageSize })
      checkAccount()
      return page
    }

    const manualPage = await findManualPage(asked, query, deviceRows)
    checkAccount()
    if (manualPage) return manualPage

    const count = sort === 'manual' ? Infinity : window[1]
    const server = await serverRows(query).firstRows(count)
    const merged = mergeManualOrder(deviceRows, server.items)
    // Alone, the rows of the server stay as the server sorted them.
    const isInOrder = sort === 'manual' || deviceRows.length === 0
    const items = isInOrder ? merged : merged.toSorted(recordSortComparator(sort))
    return { items: items.slice(...window), total: deviceRows.length + server.total }
  }

  function all(options: ListOptions = {}): Promise<RecordPage> {
    return list({ ...options, page: 1, pageSize: Infinity })
  }

  /** The items of a collection in the order in which they are read; the games follow one by one. */
  async function readingItems(
    collectionId: string,
    sort = 'manual',
  ): Promise<{ items: ReadingItem[] }> {
    if (sort === 'manual' && accountId.value && !isLocalId(collectionId)) {
      const asked = withDefaults({ collectionId })
      const index = await serverRows(toServerQuery(asked)).itemsIndex(collectionId)
      if (index) return { items: mergeManualOrder(findDeviceRows(asked), index) }
    }
    return all({ collectionId, sort })
  }

  /**
   * Sets the manual order, unless the collection has changed since the user started from these ids
   * and this time of its last change.
   */
  async function saveOrder(
    collectionId: string,
    rows: readonly { id: string }[],
    startIds: readonly string[],
    startUpdatedAt: string | undefined,
  ): Promise<void> {
    const checkAccount = accountTicket(accountId, t)
    const ids = rows.map((row) => row.id)
    invalidate()
    const present = (await readingItems(collectionId)).items.map((row) => row.id)
    // Who heard no answer sends the same order again.
    if (ids.join() === present.join()) return refresh()
    if (!isSameSet(ids, present) || !isSameSet(startIds, present)) {
      throw libraryError('listChanged', t)
    }

    await refresh()
    checkAccount()
    const collection = collections.value.find(({ id }) => id === collectionId)
    if (!collection) throw libraryError('collectionMissing', t)
    if (collection.updated_at !== startUpdatedAt) throw libraryError('collectionUpdatedRefresh', t)

    if (isLocalId(collectionId)) await saveLocalOrder(collection, ids)
    else await saveServerOrder(collectionId, ids, startIds, startUpdatedAt)
    await refresh()
  }

  async function saveLocalOrder(collection: Collection, item_ids: string[]) {
    const account_id = accountId.value
    const ofOthers = (collection.cloud_items ?? []).filter((item) => item.account_id !== account_id)
    const own = new Map(ownCloudItems(collection).map((item) => [item.id, item]))
    await local.updateCollection({
      id: collection.id,
      item_ids,
      cloud_items: [...ofOthers, ...item_ids.flatMap((id) => own.get(id) ?? [])],
    })
  }

  /** Records of this device have no place of their own in a collection of the server. */
  async function saveServerOrder(
    collectionId: string,
    ids: readonly string[],
    startIds: readonly string[],
    startUpdatedAt: string | undefined,
  ) {
    const serverIds = ids.filter((id) => !isLocalId(id))
    const before = startIds.filter((id) => !isLocalId(id))
    if (serverIds.every((id, place) => id === before[place])) return
    await api.reorderRecords({
      collection_id: collectionId,
      record_ids: serverIds,
      expected_updated_at: startUpdatedAt,
    })
  }

  function invalidate(): void {
    kept.clear()
  }

  function findDeviceRows({
    collectionId,
    localOnly,
    uncategorized,
    search,
    tag,
  }: Asked): GameRecord[] {
    const collection = collections.value.find(({ id }) => id === collectionId)
    const held =
      collection && isLocalId(collectionId) && !localOnly ? ownCloudItems(collection) : []
    const rows = [...records.value, ...held]
    const filed = collectionId
      ? orderedCollectionRecords(collection ?? { id: collectionId }, rows)
      : rows
    return filed.filter(
      (row) =>
        (!uncategorized || !row.collection_ids?.length) &&
        (!search || searchText(row).includes(search.toLowerCase())) &&
        (!tag || row.tags.includes(tag)),
    )
  }

  /** The server records that the user, not another one of the device, put into the collection. */
  function ownCloudItems(collection: Collection): GameRecord[] {
    return cloudItemsOf(collection).filter((item) => item.account_id === accountId.value)
  }

  function toServerQuery(asked: Asked): RecordListParams {
    const { collectionId, search, tag, uncategorized, sort, kind } = asked
    return {
      collection_id: collectionId,
      search: search || undefined,
      tag,
      uncategorized: uncategorized || undefined,
      // What a collection of this device holds counts as filed.
      exclude_ids: uncategorized
        ? collections.value.flatMap(ownCloudItems).map((item) => item.id)
        : undefined,
      sort,
      kind,
    }
  }

  async function findManualPage(
    { collectionId, search, tag, uncategorized, sort, isWhole, window }: Asked,
    query: RecordListParams,
    deviceRows: readonly GameRecord[],
  ): Promise<RecordPage | null> {
    if (!collectionId || sort !== 'manual' || search || tag || uncategorized || isWhole) return null
    const server = serverRows(query)
    const index = await server.itemsIndex(collectionId)
    if (!index) return null
    const page = await readManualPage(deviceRows, index, server, window)
    if (!page) invalidate()
    return page
  }

  const keyOf = (query: RecordListParams) => JSON.stringify([accountId.value, query])

  function serverRows(query: RecordListParams): ServerRows {
    const key = keyOf(query)
    const known = kept.get(key)
    if (known) return known

    const rows = createServerRows(query, { ...api, checkAccount: accountTicket(accountId, t) })
    kept.set(key, rows)
    const [oldest = key] = kept.keys()
    if (kept.size > MOST_KEPT_QUERIES) kept.delete(oldest)
    return rows
  }

  return { list, all, readingItems, saveOrder, invalidate }
}

function withDefaults(options: ListOptions) {
  const { collectionId = null, page = 1, pageSize = 20, uncategorized = false } = options
  const start = page === 1 ? 0 : (page - 1) * pageSize
  const window: [start: number, end: number] = [start, start + pageSize]
  const usualKind: RecordKind | null = collectionId || uncategorized ? null : 'game'
  return {
    collectionId,
    page,
    pageSize,
    uncategorized,
    window,
    search: options.search ?? '',
    tag: options.tag ?? null,
    localOnly: options.localOnly ?? false,
    sort: options.sort ?? (collectionId ? 'manual' : 'created_at_desc'),
    isWhole: options.complete === true || pageSize === Infinity,
    kind: options.kind === undefined ? usualKind : options.kind,
  }
}

function searchText({ title, red_player, black_player }: GameRecord): string {
  return `${title} ${red_player} ${black_player}`.toLowerCase()
}
