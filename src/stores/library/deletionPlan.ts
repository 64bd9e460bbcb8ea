import { collectionDeleteFate } from '@/core/records/collectionRecords'

/**
 * What a deletion of collections with their records has to mind beyond the server, which doesn't
 * know that collections of this device hold some of its records too.
 */
export interface DeletionPlan {
  /** Records that a surviving collection of this device holds, by the server collection that they
   * must leave before it is deleted. */
  rescued: Map<string, string[]>
  /** Records that only collections of this device held. */
  orphans: string[]
  /** What the server's own counts miss. */
  records: number
  kept: number
}

/** The collections of the server that hold a record; absent where that isn't known. */
export type Memberships = ReadonlyMap<string, readonly string[]>

export function planDeletion(
  subtree: ReadonlySet<string>,
  serverCollectionIds: readonly string[],
  /** The server records that collections of this device hold, with those collections. */
  holders: ReadonlyMap<string, readonly string[]>,
  memberships: Memberships,
): DeletionPlan {
  const plan: DeletionPlan = { rescued: new Map(), orphans: [], records: 0, kept: 0 }
  const rescue = (recordId: string, collectionIds: readonly string[]) => {
    for (const id of collectionIds)
      plan.rescued.set(id, [...(plan.rescued.get(id) ?? []), recordId])
  }
  for (const [recordId, deviceIds] of holders) {
    const serverIds = memberships.get(recordId)
    if (!serverIds) {
      if (deviceIds.some((id) => subtree.has(id))) plan.kept += 1
      if (deviceIds.some((id) => !subtree.has(id))) rescue(recordId, serverCollectionIds)
      continue
    }
    const serverFate = collectionDeleteFate(serverIds, subtree)
    const fate = collectionDeleteFate([...serverIds, ...deviceIds], subtree)
    plan.records += Number(fate === 'delete') - Number(serverFate === 'delete')
    plan.kept += Number(fate === 'keep') - Number(serverFate === 'keep')
    if (serverFate === 'delete' && fate !== 'delete') {
      rescue(
        recordId,
        serverIds.filter((id) => subtree.has(id)),
      )
    }
    if (serverFate !== 'delete' && fate === 'delete') plan.orphans.push(recordId)
  }
  return plan
}
