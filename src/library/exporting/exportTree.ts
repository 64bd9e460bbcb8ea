import type { GameRecord } from '@/core/records/gameRecord'
import { type CollectionView, collectionSource } from '@/stores/library/collectionSource'

const PAGE_SIZE = 100

/** A collection with what an export takes of it. */
export interface ExportTree {
  title: string
  records: GameRecord[]
  children: ExportTree[]
}

export interface CollectOptions {
  /** With the collections in it. */
  recursive?: boolean
  sort?: string
}

/** The records of a collection, and of those in it, each once. */
export async function collectCollectionRecords(
  id: string,
  options: CollectOptions = {},
): Promise<GameRecord[]> {
  const records = new Map<string, GameRecord>()
  const pending = [await collectCollectionTree(id, options)]
  for (let tree = pending.pop(); tree; tree = pending.pop()) {
    for (const record of tree.records) {
      if (!records.has(record.id)) records.set(record.id, record)
    }
    pending.push(...tree.children.toReversed())
  }
  return [...records.values()]
}

/** A collection with those in it, each once. A record stands in every collection that holds it. */
export async function collectCollectionTree(
  id: string,
  { recursive = false, sort = 'manual', title }: CollectOptions & { title?: string } = {},
): Promise<ExportTree> {
  const visited = new Set<string>()

  async function collect(collectionId: string, givenTitle?: string): Promise<ExportTree> {
    visited.add(collectionId)
    const { collection, children, records } = await readCollection(collectionId, sort)
    const tree: ExportTree = { title: givenTitle ?? collection.title, records, children: [] }
    for (const child of recursive ? children : []) {
      if (!visited.has(child.id)) tree.children.push(await collect(child.id, child.title))
    }
    return tree
  }

  return collect(id, title)
}

/** An export must not pass for whole when a part of the list didn't come. */
async function readCollection(
  id: string,
  sort: string,
): Promise<CollectionView & { records: GameRecord[] }> {
  const source = collectionSource(id)
  const detail = await source.detail()
  if (!detail) throw new Error('Collection unavailable')
  const records: GameRecord[] = []
  for (let page = 1; ; page += 1) {
    const asked = { page, pageSize: PAGE_SIZE, readonly: !detail.isOwner, sort }
    const { items, total } = await source.page(asked)
    records.push(...items)
    if (records.length >= total) return { ...detail, records }
    if (items.length === 0) throw new Error('Incomplete collection')
  }
}

/** Takes out the saved copies of other people's games, and answers how many there were. */
export function dropForkedRecords(root: ExportTree, isLocal: (id: string) => boolean): number {
  const dropped = new Set<string>()
  const isForked = ({ id, source_record_id }: GameRecord) =>
    !isLocal(id) && Boolean(source_record_id)
  const pending = [root]
  for (let tree = pending.pop(); tree; tree = pending.pop()) {
    for (const record of tree.records) if (isForked(record)) dropped.add(record.id)
    tree.records = tree.records.filter((record) => !isForked(record))
    pending.push(...tree.children)
  }
  return dropped.size
}
