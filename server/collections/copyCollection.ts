import type { Viewer } from '../accounts/signIns'
import { type Connection, firstRow } from '../database/database'
import { sql } from '../database/sql'
import { Refusal } from '../http/reply'
import { isReadableCollection } from '../records/access'
import { copyRecords } from '../records/copyRecords'
import { addItems } from './items'

/** Copies a collection that the viewer may read into the viewer's library, and answers the copy's id. */
export async function copyCollection(
  connection: Connection,
  viewer: Viewer,
  id: string,
): Promise<string> {
  const copy = await firstRow<{ id: string }>(
    connection,
    sql`INSERT INTO collections (owner_id, kind, title, description, meta)
        SELECT ${viewer.userId}::uuid, kind, title, description, meta FROM collections c
        WHERE c.id = ${id} AND ${isReadableCollection(viewer)} RETURNING id`,
  )
  if (!copy) throw new Refusal()
  const items = await connection.rows<{ record_id: string }>(
    sql`SELECT record_id FROM collection_records WHERE collection_id = ${id}
        ORDER BY place, record_id`,
  )
  const recordIds = items.map((item) => item.record_id)
  await addItems(connection, viewer, copy.id, await copyRecords(connection, viewer, recordIds))
  return copy.id
}
