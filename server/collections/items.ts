import type { Viewer } from '../accounts/signIns'
import { type Connection, firstRow } from '../database/database'
import { sql } from '../database/sql'
import { Refusal } from '../http/reply'
import { checkOwnCollection } from '../records/access'

/**
 * Puts records at the end of a collection; those that it holds keep their place. A record that was
 * deleted meanwhile doesn't keep the others out.
 */
export async function addItems(
  connection: Connection,
  viewer: Viewer,
  collectionId: string,
  recordIds: string[],
) {
  await checkOwnCollection(connection, viewer, collectionId)
  const own = await connection.rows<{ id: string }>(
    sql`SELECT id FROM records WHERE id = ANY(${recordIds}::uuid[]) AND owner_id = ${viewer.userId}`,
  )
  if (own.length === 0 && recordIds.length > 0) throw new Refusal('recordMissing')
  const ownIds = new Set(own.map((record) => record.id))
  const added = await connection.rows(
    sql`INSERT INTO collection_records (collection_id, record_id, place)
        SELECT ${collectionId}::uuid, id, added.place + COALESCE(
          (SELECT max(place) FROM collection_records WHERE collection_id = ${collectionId}), 0)
        FROM unnest(${recordIds.filter((id) => ownIds.has(id))}::uuid[]) WITH ORDINALITY
          AS added (id, place)
        ON CONFLICT DO NOTHING RETURNING record_id`,
  )
  if (added.length > 0) await noteChange(connection, collectionId)
}

async function noteChange(connection: Connection, collectionId: string) {
  await connection.rows(sql`UPDATE collections SET updated_at = now() WHERE id = ${collectionId}`)
}

export async function removeItems(
  connection: Connection,
  viewer: Viewer,
  collectionId: string,
  recordIds: string[],
) {
  await checkOwnCollection(connection, viewer, collectionId)
  const removed = await connection.rows(
    sql`DELETE FROM collection_records
        WHERE collection_id = ${collectionId} AND record_id = ANY(${recordIds}::uuid[])
        RETURNING record_id`,
  )
  if (removed.length > 0) await noteChange(connection, collectionId)
}

export async function moveItem(
  connection: Connection,
  viewer: Viewer,
  recordId: string,
  fromId: string,
  toId: string,
) {
  await addItems(connection, viewer, toId, [recordId])
  if (fromId !== toId) await removeItems(connection, viewer, fromId, [recordId])
}

/**
 * Files a record in exactly these folders. Study notebooks keep it unless they are named: the
 * screens that choose folders don't show them.
 */
export async function setFolders(
  connection: Connection,
  viewer: Viewer,
  recordId: string,
  collectionIds: string[],
) {
  await connection.rows(
    sql`DELETE FROM collection_records m USING collections c
        WHERE m.record_id = ${recordId} AND c.id = m.collection_id AND c.kind = 'folder'
          AND c.owner_id = ${viewer.userId} AND c.id <> ALL(${collectionIds}::uuid[])`,
  )
  for (const id of collectionIds) await addItems(connection, viewer, id, [recordId])
}

/**
 * Sets the manual order. It is refused when the collection changed since the user started, or when
 * the new order isn't one of exactly the records that are there.
 */
export async function reorderItems(
  connection: Connection,
  viewer: Viewer,
  collectionId: string,
  recordIds: string[],
  expectedUpdate: Date | null,
) {
  await checkOwnCollection(connection, viewer, collectionId)
  const stale = await firstRow(
    connection,
    sql`SELECT id FROM collections
        WHERE id = ${collectionId} AND updated_at <> COALESCE(${expectedUpdate}, updated_at)`,
  )
  if (stale) throw new Refusal('listChanged')
  const placed = await connection.rows(
    sql`UPDATE collection_records SET place = wanted.place
        FROM unnest(${recordIds}::uuid[]) WITH ORDINALITY AS wanted (id, place)
        WHERE collection_id = ${collectionId} AND record_id = wanted.id
        RETURNING record_id`,
  )
  const [{ count }] = await connection.rows<{ count: number }>(
    sql`SELECT count(*)::integer AS count FROM collection_records
        WHERE collection_id = ${collectionId}`,
  )
  if (placed.length !== recordIds.length || count !== placed.length) {
    throw new Refusal('listChanged')
  }
  await noteChange(connection, collectionId)
}
