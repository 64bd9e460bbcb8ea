import type { Viewer } from '../accounts/signIns'
import type { Connection, Database } from '../database/database'
import { sql } from '../database/sql'
import { deleteInSlices } from './deletionSlice'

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

/** Deletes any number of the user's records slice by slice, and tells how many went. */
export async function deleteManyRecords(
  database: Database,
  viewer: Viewer,
  ids: string[],
): Promise<number> {
  let deleted = 0
  await deleteInSlices(database, viewer, 'records', ids, async (connection, slice) => {
    deleted += await deleteRecords(connection, viewer, slice)
  })
  return deleted
}
