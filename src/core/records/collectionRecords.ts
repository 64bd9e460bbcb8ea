/** What the order and the fate of a record depend on. */
interface FiledRecord {
  id: string
  created_at?: string
  collection_ids?: readonly string[] | null
}

interface OrderedCollection {
  id?: string
  item_ids?: readonly string[]
}

/** Oldest first; ties go by id. */
export function compareByCreated(a: FiledRecord, b: FiledRecord): number {
  return (a.created_at ?? '').localeCompare(b.created_at ?? '') || a.id.localeCompare(b.id)
}

/** The records of a collection: those with a place in its manual order, then the rest by age. */
export function orderedCollectionRecords<T extends FiledRecord>(
  collection: OrderedCollection | null | undefined,
  records: readonly T[],
): T[] {
  const collectionId = collection?.id
  if (!collectionId) return []
  const members = new Map(
    records
      .filter((record) => record.collection_ids?.includes(collectionId))
      .map((record) => [record.id, record]),
  )
  const placed: T[] = []
  for (const id of collection.item_ids ?? []) {
    const record = members.get(id)
    if (!record) continue
    placed.push(record)
    members.delete(id)
  }
  return [...placed, ...[...members.values()].toSorted(compareByCreated)]
}

/** The manual order of a collection after records were added: new ones go to its end. */
export function appendCollectionItems(
  collection: OrderedCollection,
  records: readonly FiledRecord[],
  newIds: readonly string[],
): string[] {
  const present = orderedCollectionRecords(collection, records).map((record) => record.id)
  return [...new Set([...present, ...newIds])]
}

/**
 * What becomes of a record when collections are deleted with their records: it goes with the last
 * collection that held it, and only loses memberships ("keep") while another one still does.
 */
export function collectionDeleteFate(
  collectionIds: readonly string[] | null | undefined,
  deletedIds: ReadonlySet<string>,
): 'none' | 'delete' | 'keep' {
  const held = new Set((Array.isArray(collectionIds) ? collectionIds : []).filter(Boolean))
  const lost = [...held].filter((id) => deletedIds.has(id)).length
  if (lost === 0) return 'none'
  return lost === held.size ? 'delete' : 'keep'
}
