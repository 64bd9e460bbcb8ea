import type { Viewer } from '../accounts/signIns'
import { type Connection, firstRow } from '../database/database'
import { sql } from '../database/sql'
import { Refusal } from '../http/reply'
import { isReadableCollection } from '../records/access'
import { copyRecords, isFreshCopy } from '../records/copyRecords'
import { addItems } from './items'

/** Copies a collection that the viewer may read into the viewer's library, and answers the copy's id. */
export async function copyCollection(
  connection: Connection,
  viewer: Viewer,
  id: string,
  checkCopy: (bytes: number) => Promise<void>,
): Promise<string> {
  const copy = await firstRow<{ id: string }>(
    connection,
    sql`INSERT INTO collections (owner_id, kind, title, description, meta)
        SELECT ${viewer.userId}::uuid, kind, title, description, meta FROM collections c
        WHERE c.id = ${id} AND ${isReadableCollection(viewer)} RETURNING id`,
  )
  if (!copy) throw new Refusal('collectionMissing')
  await checkCopy(await sizeOf(connection, id))
  const items = await connection.rows<{ record_id: string }>(
    sql`SELECT record_id FROM collection_records WHERE collection_id = ${id}
        ORDER BY place, record_id`,
  )
  const recordIds = items.map((item) => item.record_id)
  await addItems(connection, viewer, copy.id, await copyRecords(connection, viewer, recordIds))
  return copy.id
}

/**
 * The copy that the viewer made a moment ago, if nobody has changed it or its original since: who heard no answer asks
 * for it again. A changed game has no name in the list of the copy, and no place in that of the original.
 */
export async function findFreshCopy(
  connection: Connection,
  viewer: Viewer,
  id: string,
): Promise<string | undefined> {
  const copy = await firstRow<{ id: string }>(
    connection,
    sql`SELECT copy.id FROM collections copy JOIN collections original ON original.id = ${id}
        WHERE copy.owner_id = ${viewer.userId} AND copy.title = original.title AND ${isFreshCopy}
          AND (SELECT array_agg(
                 CASE r.updated_at WHEN r.created_at THEN r.source_record_id END ORDER BY m.place)
               FROM collection_records m JOIN records r ON r.id = m.record_id
               WHERE m.collection_id = copy.id)
            = (SELECT array_agg(r.id ORDER BY m.place, r.id)
               FROM collection_records m JOIN records r ON r.id = m.record_id
               WHERE m.collection_id = original.id AND r.updated_at <= copy.created_at)`,
  )
  return copy?.id
}

/** Of its records, as the disk holds them. */
async function sizeOf(connection: Connection, collectionId: string): Promise<number> {
  const [{ bytes }] = await connection.rows<{ bytes: number }>(
    sql`SELECT COALESCE(sum(1000 + pg_column_size(content) + pg_column_size(meta)), 0)::float8 AS bytes
        FROM collection_records m JOIN records r ON r.id = m.record_id
        JOIN record_contents c ON c.record_id = r.id WHERE m.collection_id = ${collectionId}`,
  )
  return bytes
}
