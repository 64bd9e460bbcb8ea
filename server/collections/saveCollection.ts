/*
 * Creates a collection for the viewer, or changes one that they own. Both paths check the parent
 * against the viewer's tree before they write, and read titles and metadata through the same
 * helpers. An update settles ownership first, because the statements after it select by id alone,
 * then handles sharing apart from the other fields.
 */
import { LONGEST_DESCRIPTION } from '@/core/records/recordLimits'
import type { Viewer } from '../accounts/signIns'
import { type Connection, firstRow } from '../database/database'
import { sql } from '../database/sql'
import type { Fields } from '../http/fields'
import { Refusal } from '../http/reply'
import { checkOwnCollection } from '../records/access'
import { readMetadata } from '../records/metadata'
import { newShareToken } from '../shareToken'
import { checkPlace, readTree } from './tree'

/** Answers the id. An upload that comes twice, told by its client id, makes one collection. */
export async function createCollection(
  connection: Connection,
  viewer: Viewer,
  fields: Fields,
): Promise<string> {
  // Without a client id this is null, and since `client_id = NULL` matches no row in SQL, such a
  // request makes a new collection each time.
  const clientId = fields.text('client_id') || null
  const uploaded = await firstRow<{ id: string }>(
    connection,
    sql`SELECT id FROM collections WHERE owner_id = ${viewer.userId} AND client_id = ${clientId}`,
  )
  if (uploaded) return uploaded.id

  const parentId = fields.optionalId('parent_id')
  // The null stands where an update passes the id of the collection being moved; a new one has
  // none yet.
  checkPlace(await readTree(connection, viewer), parentId, null)
  const [{ id }] = await connection.rows<{ id: string }>(
    sql`INSERT INTO collections (owner_id, client_id, parent_id, kind, title, description, meta)
        VALUES (${viewer.userId}, ${clientId}, ${parentId},
          ${fields.oneOf('kind', ['folder', 'study']) ?? 'folder'}, ${readTitle(fields)},
          ${fields.text('description', LONGEST_DESCRIPTION)},
          ${readMetadata(fields) ?? '{}'})
        RETURNING id`,
  )
  return id
}

/** Changes the fields that the request carries. */
export async function updateCollection(connection: Connection, viewer: Viewer, fields: Fields) {
  const id = fields.id('id')
  await checkOwnCollection(connection, viewer, id)
  if (fields.has('is_public')) await shareCollection(connection, id, fields)

  // Null is a valid parent, the top level, so COALESCE couldn't tell a move there from a field
  // left out. The flag decides it in the CASE below.
  const isMoved = fields.has('parent_id')
  const parentId = fields.optionalId('parent_id')
  if (isMoved) checkPlace(await readTree(connection, viewer), parentId, id)
  const title = fields.has('title') ? readTitle(fields) : null
  const description = fields.has('description')
    ? fields.text('description', LONGEST_DESCRIPTION)
    : null
  const meta = readMetadata(fields)
  // A request that only shares ends here, so `updated_at` stays as it was.
  if (!isMoved && title === null && description === null && !meta) return
  await connection.rows(
    sql`UPDATE collections SET
          parent_id = CASE WHEN ${isMoved} THEN ${parentId}::uuid ELSE parent_id END,
          title = COALESCE(${title}, title),
          description = COALESCE(${description}, description),
          meta = COALESCE(${meta}, meta),
          updated_at = now()
        WHERE id = ${id}`,
  )
}

/**
 * A link that was taken back stays dead. Sharing doesn't count as a change: whoever sets the order
 * at that moment would be told that the list is not the one they started from.
 */
async function shareCollection(connection: Connection, id: string, fields: Fields) {
  // Sharing again keeps the existing token, and can turn `shares_inner` on but not off: true OR
  // false stays true. Only taking the link back resets both, so the next sharing gets a new token.
  await connection.rows(
    fields.flag('is_public')
      ? sql`UPDATE collections SET is_public = true,
              shares_inner = shares_inner OR ${fields.flag('shares_inner')},
              share_token = COALESCE(share_token, ${newShareToken()}) WHERE id = ${id}`
      : sql`UPDATE collections SET is_public = false, shares_inner = false,
              share_token = NULL WHERE id = ${id}`,
  )
}

function readTitle(fields: Fields): string {
  // Trimmed before the check, so a title of blanks alone is refused.
  const title = fields.text('title').trim()
  if (!title) throw new Refusal()
  return title
}
