import { collectionSubtreeIds } from '@/core/records/collectionTree'
import type { Viewer } from '../accounts/signIns'
import { type Connection, firstRow } from '../database/database'
import { sql } from '../database/sql'
import { checkOwnCollection } from '../records/access'
import { deleteRecords } from '../records/deleteRecords'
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

export async function deleteWithRecords(
  connection: Connection,
  viewer: Viewer,
  id: string,
): Promise<number> {
  const { collectionIds, recordIds } = await planDeletion(connection, viewer, id)
  const deleted = await deleteRecords(connection, viewer, recordIds)
  await connection.rows(
    sql`DELETE FROM collections
        WHERE id = ANY(${collectionIds}::uuid[]) AND owner_id = ${viewer.userId}`,
  )
  return deleted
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
