import type { Viewer } from '../accounts/signIns'
import type { Connection, Database } from '../database/database'
import { type SqlText, sql } from '../database/sql'
import { holdLibrary } from './access'
import { takeSlice } from './deletionSlice'

/**
 * Deletes those of the records that the user owns and tells their number. What stays of each is its
 * id, so that other devices learn of it and an old upload doesn't bring it back.
 */
export async function deleteRecords(
  connection: Connection,
  { userId }: Viewer,
  ids: string[],
): Promise<number> {
  const deleted = await connection.rows(
    sql`WITH gone AS (
          DELETE FROM records WHERE id = ANY(${ids}::uuid[]) AND owner_id = ${userId}
          RETURNING id, owner_id, client_id
        )
        INSERT INTO deleted_records (id, owner_id, client_id)
        SELECT id, owner_id, client_id FROM gone RETURNING id`,
  )
  return deleted.length
}

/** Deletes any number of the user's records, slice by slice. Never while another request files the same ones. */
export async function deleteManyRecords(
  database: Database,
  viewer: Viewer,
  condition: SqlText,
): Promise<number> {
  let deleted = 0
  for (let isDone = false; !isDone;) {
    isDone = await database.transaction(async (connection) => {
      await holdLibrary(connection, viewer)
      const found = await connection.rows<{ id: string }>(
        sql`SELECT id FROM records WHERE owner_id = ${viewer.userId} AND ${condition}`,
      )
      const ids = found.map((record) => record.id)
      const slice = await takeSlice(connection, 'records', ids)
      deleted += await deleteRecords(connection, viewer, slice)
      return slice.length === ids.length
    })
  }
  return deleted
}
