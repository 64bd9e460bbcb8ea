import type { Viewer } from '../accounts/signIns'
import type { Connection, Database } from '../database/database'
import { type SqlText, sql } from '../database/sql'
import { holdLibrary } from './access'

/** A deletion is noted in the database's log with whole pages of what goes. */
const PAGES_OF_ROW = 16 * 1024
const MOST_BYTES = 16 * 1024 * 1024

const SIZES = {
  records: sql`SELECT id, pg_column_size(meta) + pg_column_size(tags) +
      COALESCE(pg_column_size(content), 0) AS bytes
    FROM records LEFT JOIN record_contents ON record_id = id`,
  collections: sql`SELECT id, pg_column_size(meta) + pg_column_size(description) AS bytes
    FROM collections`,
}

/**
 * The first of the rows, as many as may go in one transaction. The log is cut short only between transactions,
 * and must not fill a disk on which somebody makes room.
 */
export async function takeSlice(
  connection: Connection,
  table: keyof typeof SIZES,
  ids: readonly string[],
): Promise<string[]> {
  const first = ids.slice(0, MOST_BYTES / PAGES_OF_ROW)
  const rows = await connection.rows<{ id: string }>(
    sql`SELECT id FROM (
          SELECT id, row_number() OVER taken AS number,
            sum(${PAGES_OF_ROW}::integer + bytes) OVER taken AS total
          FROM unnest(${first}::uuid[]) WITH ORDINALITY AS chosen (id, place)
          JOIN (${SIZES[table]}) AS sized USING (id)
          WINDOW taken AS (ORDER BY place)) AS summed
        WHERE number = 1 OR total <= ${MOST_BYTES}`,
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
