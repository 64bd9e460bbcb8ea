import { createHash } from 'node:crypto'
import { collectionSubtreeIds } from '@/core/records/collectionTree'
import type { Viewer } from '../accounts/signIns'
import { type Connection, type Database, firstRow } from '../database/database'
import { type SqlText, sql } from '../database/sql'
import { Refusal } from '../http/reply'
import { checkOwnCollection } from '../records/access'
import { deleteRecords } from '../records/deleteRecords'
import { deleteInSlices } from '../records/deletionSlice'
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
  const isInside = sql`record_id IN (SELECT record_id FROM collection_records
                                     WHERE collection_id = ANY(${collectionIds}::uuid[]))`
  const rows = await findHeld(connection, isInside, collectionIds)
  const recordIds = rows.filter((row) => row.goes).map((row) => row.record_id)
  return { collectionIds, recordIds, kept: rows.length - recordIds.length }
}

/**
 * Records in collections. One goes with these collections if no other holds it. In the order in which they came,
 * records that lie together on the disk are deleted together.
 */
function findHeld(connection: Connection, condition: SqlText, collectionIds: string[]) {
  return connection.rows<{ record_id: string; goes: boolean }>(
    sql`SELECT record_id, bool_and(collection_id = ANY(${collectionIds}::uuid[])) AS goes
        FROM collection_records WHERE ${condition} GROUP BY record_id ORDER BY min(place)`,
  )
}

/** Names a plan: whoever agreed to lose these records didn't agree to lose as many others. */
export function planName({ collectionIds, recordIds }: DeletionPlan): string {
  const ids = [...collectionIds, ...recordIds].toSorted()
  return createHash('sha256').update(ids.join()).digest('base64url')
}

/**
 * The records go slice by slice, and then the collections. What another request brings or moves away between two
 * slices stays. With the name of a plan, nothing goes if that is no longer the plan.
 */
export async function deleteWithRecords(
  database: Database,
  viewer: Viewer,
  id: string,
  agreedName: string,
): Promise<number> {
  const plan = await planDeletion(database, viewer, id)
  if (agreedName && planName(plan) !== agreedName) throw new Refusal('contentChanged')
  const stillInside = async (connection: Connection, ids: string[]) => {
    const inside = collectionSubtreeIds(await readTree(connection, viewer), id)
    return ids.filter((collectionId) => inside.has(collectionId))
  }

  let deleted = 0
  await deleteInSlices(database, viewer, 'records', plan.recordIds, async (connection, slice) => {
    const collectionIds = await stillInside(connection, plan.collectionIds)
    const rows = await findHeld(connection, sql`record_id = ANY(${slice}::uuid[])`, collectionIds)
    const going = rows.filter((row) => row.goes).map((row) => row.record_id)
    deleted += await deleteRecords(connection, viewer, going)
  })
  // The outermost last: as long as it is there, a deletion that was cut short can be taken up again.
  const collectionIds = plan.collectionIds.toReversed()
  await deleteInSlices(database, viewer, 'collections', collectionIds, async (connection, slice) =>
    deleteCollections(connection, viewer, await stillInside(connection, slice)),
  )
  return deleted
}

/** Leaves their records. */
export function deleteManyCollections(database: Database, viewer: Viewer, ids: string[]) {
  return deleteInSlices(database, viewer, 'collections', ids, (connection, slice) =>
    deleteCollections(connection, viewer, slice),
  )
}

async function deleteCollections(connection: Connection, { userId }: Viewer, ids: string[]) {
  await connection.rows(
    sql`DELETE FROM collections WHERE id = ANY(${ids}::uuid[]) AND owner_id = ${userId}`,
  )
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
