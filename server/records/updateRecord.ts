import type { RecordKind } from '@/core/records/gameRecord'
import type { Viewer } from '../accounts/signIns'
import { type Connection, firstRow } from '../database/database'
import { sql } from '../database/sql'
import type { Fields } from '../http/fields'
import { Refusal } from '../http/reply'
import { newShareToken } from '../shareToken'
import { readMetadata } from './metadata'
import { MOST_TAGS, type StoredGame, VISIBILITIES, readGame } from './recordFields'

interface KeptState {
  kind: RecordKind
  version: number
  meta: string
  parting_sign_in: string | null
  parting_version: number | null
}

const LAST_VERSION = 2 ** 31 - 1

/**
 * Changes the fields that the request carries. The version counts the writes of the game itself, so
 * that renaming or sharing a record in one tab never keeps another from saving its moves.
 *
 * A parting write is one that a page sends while it goes away. It never reads the answer.
 */
export async function updateRecord(
  connection: Connection,
  viewer: Viewer,
  fields: Fields,
  isParting: boolean,
) {
  const id = fields.id('id')
  const kept = await firstRow<KeptState>(
    connection,
    sql`SELECT kind, version, meta, parting_sign_in, parting_version FROM records
        WHERE id = ${id} AND owner_id = ${viewer.userId} FOR UPDATE`,
  )
  if (!kept) throw new Refusal()
  const version = fields.whole('version', LAST_VERSION)
  if (version !== null && !buildsOn(kept, version, viewer)) throw new Refusal('recordChanged')

  const game = fields.has('content')
    ? readGame(fields, kept.kind, fields.object('meta') ?? JSON.parse(kept.meta))
    : null
  await updateDetails(connection, id, fields)
  if (game) await updateGame(connection, id, game, isParting ? { viewer, version } : null)
}

/**
 * Whether the client knew what it writes over. The page that comes back after a parting write still
 * holds the version from before it, and knows that write's content all the same: it sent it.
 */
function buildsOn(kept: KeptState, version: number, viewer: Viewer): boolean {
  if (version === kept.version) return true
  return kept.parting_sign_in === viewer.signInId && kept.parting_version === version
}

async function updateGame(
  connection: Connection,
  id: string,
  game: StoredGame,
  parting: { viewer: Viewer; version: number | null } | null,
) {
  await connection.rows(
    sql`UPDATE records SET version = version + 1, cover_fen = ${game.cover_fen},
          move_count = ${game.move_count}, tree_hash = ${game.tree_hash},
          parting_sign_in = ${parting && parting.viewer.signInId},
          parting_version = ${parting && parting.version}
        WHERE id = ${id}`,
  )
  await connection.rows(
    sql`UPDATE record_contents SET content = ${game.content} WHERE record_id = ${id}`,
  )
}

async function updateDetails(connection: Connection, id: string, fields: Fields) {
  const text = (name: string) => (fields.has(name) ? fields.text(name) : null)
  const tags = fields.has('tags') ? fields.texts('tags', MOST_TAGS) : null
  const visibility = fields.oneOf('visibility', VISIBILITIES)
  await connection.rows(
    sql`UPDATE records SET
          title = COALESCE(${text('title')}, title),
          red_player = COALESCE(${text('red_player')}, red_player),
          black_player = COALESCE(${text('black_player')}, black_player),
          result = COALESCE(${text('result')}, result),
          tags = COALESCE(${tags}::text[], tags),
          meta = COALESCE(${readMetadata(fields)}, meta),
          visibility = COALESCE(${visibility}, visibility),
          share_token = CASE COALESCE(${visibility}, visibility)
            WHEN 'private' THEN NULL ELSE COALESCE(share_token, ${newShareToken()}) END,
          updated_at = now()
        WHERE id = ${id}`,
  )
}
