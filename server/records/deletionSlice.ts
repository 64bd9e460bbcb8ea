import type { Connection } from '../database/database'
import { sql } from '../database/sql'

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
