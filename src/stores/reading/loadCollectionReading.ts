/*
 * Walks a collection on the server, and with recursive the collections inside it, and gathers the
 * items into one flat list without repeats. A stack holds the ids still to be read, and a set of
 * visited ids ends the walk even if collections contain each other. The account is checked after
 * each wait for the server, before the answers are used. Title and kind come from the first index
 * read, which is that of the collection asked for.
 */
import { storeToRefs } from 'pinia'
import type { GameRecord } from '@/core/records/gameRecord'
import { accountTicket } from '@/services/records/accountTicket'
import { apiData } from '@/services/records/apiData'
import {
  type CollectionDetail,
  type ItemsIndex,
  collectionsApi,
} from '@/services/records/collectionsApi'
import { useAuthStore } from '../auth'
import {
  type ReadingContext,
  type ReadingItem,
  collectionReading,
  toReadingItem,
} from './readingContext'

const PAGE_SIZE = 100

interface CollectionReadingOptions {
  readonly?: boolean
  /** Reads the collections inside too, each behind the one that holds it. */
  recursive?: boolean
  sort?: string
  /** The detail of the collection itself, when it is at hand. */
  rootDetail?: Pick<CollectionDetail, 'children'> | null
}

/** The reading of a collection that the server knows, such as one that somebody shared. */
export async function loadCollectionReading(
  collectionId: string,
  {
    readonly = false,
    recursive = false,
    sort = 'manual',
    rootDetail,
  }: CollectionReadingOptions = {},
): Promise<ReadingContext> {
  // Another order is refused before any request goes out.
  if (sort !== 'manual') throw new Error('readonly collection supports manual order only')
  const checkAccount = accountTicket(storeToRefs(useAuthStore()).session)
  const items = new Map<string, ReadingItem>()
  const visited = new Set<string>()
  const waiting = [collectionId]
  let root: ItemsIndex | null = null

  for (let id = waiting.pop(); id !== undefined; id = waiting.pop()) {
    if (visited.has(id)) continue
    visited.add(id)
    // The detail at hand belongs to the root alone; other collections have to ask for their
    // children.
    const [index, children] = await Promise.all([
      apiData(collectionsApi.itemsIndex(id, { sort }), 'items-index failed'),
      recursive ? readChildren(id, id === collectionId ? rootDetail : null) : [],
    ])
    checkAccount()
    root ??= index
    // A truncated index would lose the end of the collection, so its pages are read instead.
    const listed = index.truncated ? await readAllItems(id) : index.items
    checkAccount()
    for (const item of listed) {
      // A record that stands in several collections keeps its first place.
      if (!items.has(item.id)) items.set(item.id, toReadingItem(item))
    }
    // The stack gives back the last id first, hence the reversal. A root with A and B, where A
    // holds C, is read as root, A, C, B.
    waiting.push(...children.toReversed())
  }
  const collection = { id: collectionId, kind: root?.kind, title: root?.title }
  return { ...collectionReading(collection, [...items.values()]), readonly, recursive }
}

async function readChildren(
  id: string,
  detail: Pick<CollectionDetail, 'children'> | null | undefined,
): Promise<string[]> {
  // Just the children are needed, so the page asked for holds a single item.
  const { children = [] } =
    detail ?? (await apiData(collectionsApi.detail(id, 1, 1), 'collection detail failed'))
  return children.map((child) => child.id)
}

/** An index ends somewhere; the pages of a collection don't. */
async function readAllItems(id: string): Promise<GameRecord[]> {
  const items: GameRecord[] = []
  for (let page = 1; ; page += 1) {
    const next = await apiData(
      collectionsApi.detail(id, page, PAGE_SIZE),
      'collection detail failed',
    )
    items.push(...next.items)
    // With 250 items the third page is short and ends the loop. With exactly 200 the total ends it
    // after the second page, without an empty third request.
    if (next.items.length < PAGE_SIZE || items.length >= next.total) return items
  }
}
