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
  return sql`(${row}.owner_id = ${viewerId(viewer)} OR ${row}.owner_id IS NULL
    OR ${isSharedCollection(row)})`
}

/** By a link of its own, or by that of a collection above which shares all that lies in it. */
function isSharedCollection(row: SqlText): SqlText {
  return sql`(${row}.is_public OR EXISTS (
    WITH RECURSIVE way AS (
      SELECT ${row}.parent_id, false AS is_open
      UNION
      SELECT above.parent_id, above.is_public AND above.shares_inner
      FROM way JOIN collections above ON above.id = way.parent_id)
    SELECT FROM way WHERE is_open))`
}

/**
 * One's own records, the featured ones, and what others share: by itself or within a collection.
 * Rows are named `r`.
 */
export function isReadableRecord(viewer: Viewer | null): SqlText {
  return sql`(r.owner_id = ${viewerId(viewer)} OR r.owner_id IS NULL OR r.visibility <> 'private'
    OR EXISTS (
      SELECT FROM collection_records shared JOIN collections holder ON holder.id = shared.collection_id
      WHERE shared.record_id = r.id AND ${isSharedCollection(sql`holder`)}))`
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
  if (!own) throw new Refusal('collectionMissing')
}
