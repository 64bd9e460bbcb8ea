import type { Viewer } from '../accounts/signIns'
import type { Connection } from '../database/database'
import { sql } from '../database/sql'

/** A deletion is noted in the database's log with whole pages of what goes. */
const PAGES_OF_RECORD = 16 * 1024
const MOST_BYTES = 32 * 1024 * 1024

/**
 * Those of the records that may go in one transaction. The log is cut short only between transactions, and
 * must not fill a disk on which somebody makes room.
 */
export async function takeSlice(connection: Connection, ids: string[]): Promise<string[]> {
  const rows = await connection.rows<{ id: string }>(
    sql`SELECT id FROM (
          SELECT id, row_number() OVER taken AS place,
            sum(${PAGES_OF_RECORD}::integer + COALESCE(octet_length(content), 0)) OVER taken AS bytes
          FROM records LEFT JOIN record_contents ON record_id = id WHERE id = ANY(${ids}::uuid[])
          WINDOW taken AS (ORDER BY id)) sized
        WHERE place = 1 OR bytes <= ${MOST_BYTES}`,
  )
  return rows.map((row) => row.id)
}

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
