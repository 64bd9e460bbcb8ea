import type { Viewer } from '../accounts/signIns'
import { type Connection, firstRow } from '../database/database'
import { type SqlText, sql } from '../database/sql'
import { Refusal } from '../http/reply'

/** Comparing an owner with nobody is never true in SQL, so strangers own nothing. */
export function viewerId(viewer: Viewer | null): SqlText {
  return sql`${viewer?.userId ?? null}::uuid`
}

/** One's own collections, the featured ones, and those that their owners share. */
export function isReadableCollection(viewer: Viewer | null, row = sql`c`): SqlText {
  return sql`(${row}.owner_id = ${viewerId(viewer)} OR ${row}.owner_id IS NULL OR ${row}.is_public)`
}

/**
 * One's own records, the featured ones, and what others share: by itself or within a collection.
 * Rows are named `r`.
 */
export function isReadableRecord(viewer: Viewer | null): SqlText {
  return sql`(r.owner_id = ${viewerId(viewer)} OR r.owner_id IS NULL OR r.visibility <> 'private'
    OR EXISTS (
      SELECT FROM collection_records shared JOIN collections ON collections.id = shared.collection_id
      WHERE shared.record_id = r.id AND collections.is_public))`
}

/**
 * Lets one request after another change a user's library: places in a collection, client ids and
 * the shape of the tree all depend on what is there already.
 */
export async function holdLibrary(connection: Connection, { userId }: Viewer) {
  const user = await firstRow(
    connection,
    sql`SELECT id FROM users WHERE id = ${userId} FOR NO KEY UPDATE`,
  )
  // Deleted since the request came in.
  if (!user) throw new Refusal(undefined, { status: 401 })
}

export async function checkOwnCollection(connection: Connection, viewer: Viewer, id: string) {
  const own = await firstRow(
    connection,
    sql`SELECT id FROM collections WHERE id = ${id} AND owner_id = ${viewer.userId}`,
  )
  if (!own) throw new Refusal()
}
