import { createHash } from 'node:crypto'
import { collectionSubtreeIds } from '@/core/records/collectionTree'
import type { Viewer } from '../accounts/signIns'
import { type Connection, type Database, firstRow } from '../database/database'
import { sql } from '../database/sql'
import { Refusal } from '../http/reply'
import { checkOwnCollection, holdLibrary } from '../records/access'
import { deleteRecords } from '../records/deleteRecords'
import { takeSlice } from '../records/deletionSlice'
import { readTree } from './tree'

/** What a deletion with records takes: a record goes with the last collection that held it. */
export interface DeletionPlan {
  collectionIds: string[]
  recordIds: string[]
  /** Records that another collection still holds. */
  kept: number
}

export async function planDeletion(
  connection: Connection,
  viewer: Viewer,
  id: string,
): Promise<DeletionPlan> {
  await checkOwnCollection(connection, viewer, id)
  const collectionIds = [...collectionSubtreeIds(await readTree(connection, viewer), id)]
  const rows = await connection.rows<{ record_id: string; goes: boolean }>(
    sql`SELECT record_id, bool_and(collection_id = ANY(${collectionIds}::uuid[])) AS goes
        FROM collection_records
        WHERE record_id IN (SELECT record_id FROM collection_records
                            WHERE collection_id = ANY(${collectionIds}::uuid[]))
        GROUP BY record_id`,
  )
  const recordIds = rows.filter((row) => row.goes).map((row) => row.record_id)
  return { collectionIds, recordIds, kept: rows.length - recordIds.length }
}

/** Names a plan: whoever agreed to lose these records didn't agree to lose as many others. */
export function planName({ collectionIds, recordIds }: DeletionPlan): string {
  const ids = [...collectionIds, ...recordIds].toSorted()
  return createHash('sha256').update(ids.join()).digest('base64url')
}

/**
 * The records go slice by slice, and with the last ones the collections. What another request brings
 * between two slices stays. With the name of a plan, nothing goes if that is no longer the plan.
 */
export async function deleteWithRecords(
  database: Database,
  viewer: Viewer,
  id: string,
  agreedName: string,
): Promise<number> {
  let agreed: DeletionPlan | undefined
  let deleted = 0
  for (let isDone = false; !isDone;) {
    isDone = await database.transaction(async (connection) => {
      await holdLibrary(connection, viewer)
      const plan = await planDeletion(connection, viewer, id)
      if (!agreed && agreedName && planName(plan) !== agreedName)
        throw new Refusal('contentChanged')
      agreed ??= plan
      const recordIds = inBoth(plan.recordIds, agreed.recordIds)
      const slice = await takeSlice(connection, 'records', recordIds)
      const gone = await deleteRecords(connection, viewer, slice)
      deleted += gone
      if (gone > 0 && slice.length < recordIds.length) return false
      const collectionIds = inBoth(plan.collectionIds, agreed.collectionIds)
      // The outermost last: by it the next slice finds the others.
      return deleteFirst(connection, viewer, collectionIds.toReversed())
    })
  }
  return deleted
}

/** Deletes the first of the collections, whose prefaces may be long, and answers whether these were all. */
export async function deleteFirst(
  connection: Connection,
  { userId }: Viewer,
  ids: readonly string[],
): Promise<boolean> {
  const slice = await takeSlice(connection, 'collections', ids)
  await connection.rows(
    sql`DELETE FROM collections WHERE id = ANY(${slice}::uuid[]) AND owner_id = ${userId}`,
  )
  return slice.length === ids.length
}

function inBoth(ids: readonly string[], others: readonly string[]): string[] {
  const known = new Set(others)
  return ids.filter((id) => known.has(id))
}

/** The collections inside move up to where this one stood; the records stay. */
export async function deleteAlone(connection: Connection, viewer: Viewer, id: string) {
  await checkOwnCollection(connection, viewer, id)
  const collection = await firstRow<{ parent_id: string | null }>(
    connection,
    sql`SELECT parent_id FROM collections WHERE id = ${id}`,
  )
  await connection.rows(
    sql`UPDATE collections SET parent_id = ${collection?.parent_id ?? null} WHERE parent_id = ${id}`,
  )
  await connection.rows(sql`DELETE FROM collections WHERE id = ${id}`)
}
