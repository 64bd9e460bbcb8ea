import { randomUUID } from 'node:crypto'
import type { Viewer } from '../accounts/signIns'
import { type Connection, firstRow } from '../database/database'
import { sql } from '../database/sql'
import { isReadableRecord } from './access'

/**
 * Copies records that the viewer may read into the viewer's library, in their order. The copy of
 * somebody else's game keeps that game's id: such copies can't be exported in bulk.
 */
export async function copyRecords(
  connection: Connection,
  viewer: Viewer,
  ids: string[],
): Promise<string[]> {
  const newIds = ids.map(() => randomUUID())
  const copied = sql`kind, title, red_player, black_player, result, tags, meta, cover_fen,
    move_count, tree_hash, source, origin_path, origin_ply, fen`
  const rows = await connection.rows<{ id: string }>(
    sql`WITH pairs AS (
          SELECT *, now() + place * interval '1 millisecond' AS made FROM unnest(${ids}::uuid[], ${newIds}::uuid[]) WITH ORDINALITY
            AS pair (old_id, new_id, place)
        ), copies AS (
          INSERT INTO records (id, owner_id, visibility, source_record_id, origin_record_id,
            created_at, updated_at, ${copied})
          SELECT new_id, ${viewer.userId}::uuid, 'private',
            CASE WHEN r.owner_id = ${viewer.userId} THEN r.source_record_id ELSE r.id END,
            CASE WHEN r.owner_id = ${viewer.userId} THEN r.origin_record_id END,
            made, made, ${copied}
          FROM pairs JOIN records r ON r.id = old_id
          WHERE ${isReadableRecord(viewer)}
          RETURNING id
        ), contents AS (
          INSERT INTO record_contents (record_id, content)
          SELECT new_id, content FROM pairs
          JOIN copies ON copies.id = new_id
          JOIN record_contents ON record_id = old_id
        )
        SELECT id FROM copies JOIN pairs ON new_id = id ORDER BY place`,
  )
  return rows.map((row) => row.id)
}

/** Of a `copy` and its `original`: it was made a moment ago, and nobody has changed either of them since. */
export const isFreshCopy = sql`copy.created_at > now() - interval '10 minutes'
  AND copy.updated_at = copy.created_at AND original.updated_at <= copy.created_at`

/**
 * Who reloaded the page or heard no answer asks for the same copy again. One that was made a moment ago, and that
 * nobody has changed or filed since, is that copy.
 */
export async function copyRecordOnce(
  connection: Connection,
  viewer: Viewer,
  id: string,
): Promise<string | undefined> {
  const copy = await firstRow<{ id: string }>(
    connection,
    sql`SELECT copy.id FROM records copy JOIN records original ON original.id = copy.source_record_id
        WHERE copy.owner_id = ${viewer.userId} AND copy.source_record_id = ${id} AND ${isFreshCopy}
          AND NOT EXISTS (SELECT FROM collection_records WHERE record_id = copy.id)`,
  )
  return copy?.id ?? (await copyRecords(connection, viewer, [id])).at(0)
}
