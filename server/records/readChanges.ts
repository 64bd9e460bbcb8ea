import type { Viewer } from '../accounts/signIns'
import type { Connection } from '../database/database'
import { sql } from '../database/sql'
import { type RecordRow, presentRecords, recordColumns } from './recordRows'

/** Of metadata, roughly. Some ten thousand usual records. */
const MOST_BYTES = 10 * 1024 * 1024

/**
 * What changed in the user's library since a time, for a copy that is kept elsewhere. Too much for one
 * reply ends early: `synced_at` is then the moment of the first change that is missing, from which the
 * next request goes on. Changes of one moment are never parted.
 */
export async function readChanges(connection: Connection, viewer: Viewer, since: Date) {
  const [{ now, next }] = await connection.rows<{ now: Date; next: Date | null }>(
    sql`SELECT now() AS now, min(updated_at) AS next FROM (
          SELECT updated_at, min(updated_at) OVER () AS first,
            sum(1000 + octet_length(meta) + octet_length(origin_path) + octet_length(tags::text))
              OVER (ORDER BY updated_at) AS bytes
          FROM records WHERE owner_id = ${viewer.userId} AND updated_at >= ${since}) sized
        WHERE bytes > ${MOST_BYTES} AND updated_at > first`,
  )
  const rows = await connection.rows<RecordRow>(
    sql`SELECT ${recordColumns} FROM records r
        WHERE r.owner_id = ${viewer.userId} AND r.updated_at >= ${since}
          AND (${next}::timestamptz IS NULL OR r.updated_at < ${next})
        ORDER BY r.updated_at, r.id`,
  )
  const deleted = await connection.rows<{ id: string }>(
    sql`SELECT id FROM deleted_records
        WHERE owner_id = ${viewer.userId} AND deleted_at >= ${since}
          AND (${next}::timestamptz IS NULL OR deleted_at < ${next})
        ORDER BY deleted_at, id`,
  )
  return {
    items: await presentRecords(connection, viewer, rows),
    deleted_ids: deleted.map((row) => row.id),
    synced_at: (next ?? now).toISOString(),
  }
}
