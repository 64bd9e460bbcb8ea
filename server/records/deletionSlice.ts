import type { Viewer } from '../accounts/signIns'
import type { Connection, Database } from '../database/database'
import { sql } from '../database/sql'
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

type DeleteSlice = (connection: Connection, ids: string[]) => Promise<void>

/**
 * Deletes any number of a user's rows, as many in one transaction as its log may hold. The log is cut short only
 * between transactions, and must not fill a disk on which somebody makes room. Other requests get in between.
 */
export async function deleteInSlices(
  database: Database,
  viewer: Viewer,
  table: keyof typeof SIZES,
  ids: string[],
  deleteSlice: DeleteSlice,
) {
  for (let rest = ids; rest.length > 0;) {
    rest = await database.transaction(async (connection) => {
      await holdLibrary(connection, viewer)
      const count = await countFitting(connection, table, rest)
      await deleteSlice(connection, rest.slice(0, count))
      return rest.slice(count)
    })
  }
}

/** How many of the first rows may go together. Those that are gone already count as nothing. */
async function countFitting(
  connection: Connection,
  table: keyof typeof SIZES,
  ids: string[],
): Promise<number> {
  const first = ids.slice(0, MOST_BYTES / PAGES_OF_ROW)
  const [{ count }] = await connection.rows<{ count: number }>(
    sql`SELECT count(*)::integer AS count FROM (
          SELECT place, sum(${PAGES_OF_ROW}::integer + COALESCE(bytes, 0)) OVER (ORDER BY place) AS total
          FROM unnest(${first}::uuid[]) WITH ORDINALITY AS chosen (id, place)
          LEFT JOIN (${SIZES[table]}) AS sized USING (id)) AS summed
        WHERE place = 1 OR total <= ${MOST_BYTES}`,
  )
  return count
}
