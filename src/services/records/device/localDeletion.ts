import type { Collection } from '@/core/records/collection'
import { collectionDeleteFate } from '@/core/records/collectionRecords'
import { collectionSubtreeIds } from '@/core/records/collectionTree'
import type { GameRecord } from '@/core/records/gameRecord'
import type { DeletionCounts } from '../collectionsApi'

export interface DeletionScope {
  roots?: readonly string[]
  /** Collections that are deleted elsewhere at the same time. */
  inside?: readonly string[]
  account?: string
}

export interface LocalDeletionPlan {
  /** All collections that go, those of the server among them. */
  deletedIds: ReadonlySet<string>
  /** Those of this device. */
  removed: ReadonlySet<string>
  remaining: Collection[]
  /** Records that go. */
  doomed: string[]
  /** Records that stay and lose memberships. */
  stripped: string[]
  counts: DeletionCounts
}

/** What goes when collections of this device are deleted with their records. */
export function planLocalDeletion(
  collections: readonly Collection[],
  records: readonly GameRecord[],
  { roots = [], inside = [], account = '' }: DeletionScope,
): LocalDeletionPlan {
  const isOwn = ({ account_id }: { account_id?: string | null }) =>
    !account_id || account_id === account
  const deletedIds = collectionSubtreeIds(collections.filter(isOwn), [...roots, ...inside])
  const remaining = collections.filter(({ id }) => !deletedIds.has(id))
  const removed = new Set(collections.map(({ id }) => id).filter((id) => deletedIds.has(id)))

  const doomed: string[] = []
  const stripped: string[] = []
  let kept = 0
  for (const record of records) {
    const fate = collectionDeleteFate(record.collection_ids, deletedIds)
    if (fate === 'none') continue
    // The uploaded form of a record has its own fate, and others' records aren't the user's to delete.
    const isOnlyStripped = Boolean(record.uploaded_id) || !isOwn(record)
    if (fate === 'delete' && !isOnlyStripped) doomed.push(record.id)
    else stripped.push(record.id)
    if (fate === 'keep' && !isOnlyStripped) kept += 1
  }
  const counts = { collections: removed.size, records: doomed.length, kept }
  return { deletedIds, removed, remaining, doomed, stripped, counts }
}
