import { collectionSubtreeIds } from '@/core/records/collectionTree'
import type { Viewer } from '../accounts/signIns'
import { type Connection, type Database, firstRow } from '../database/database'
import { sql } from '../database/sql'
import { checkOwnCollection, holdLibrary } from '../records/access'
import { deleteRecords, takeSlice } from '../records/deleteRecords'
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

/** The records go slice by slice, and with the last ones the collections. */
export async function deleteWithRecords(
  database: Database,
  viewer: Viewer,
  id: string,
): Promise<number> {
  let deleted = 0
  for (let isDone = false; !isDone;) {
    isDone = await database.transaction(async (connection) => {
      await holdLibrary(connection, viewer)
      const { collectionIds, recordIds } = await planDeletion(connection, viewer, id)
      const slice = await takeSlice(connection, recordIds)
      const gone = await deleteRecords(connection, viewer, slice)
      deleted += gone
      if (gone > 0 && slice.length < recordIds.length) return false
      await connection.rows(
        sql`DELETE FROM collections
            WHERE id = ANY(${collectionIds}::uuid[]) AND owner_id = ${viewer.userId}`,
      )
      return true
    })
  }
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
