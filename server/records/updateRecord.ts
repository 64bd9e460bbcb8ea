import type { RecordKind } from '@/core/records/gameRecord'
import { MOST_SAVE_MARKS, MOST_TAGS } from '@/core/records/recordLimits'
import type { Viewer } from '../accounts/signIns'
import { type Connection, firstRow } from '../database/database'
import { sql } from '../database/sql'
import type { Fields } from '../http/fields'
import { Refusal } from '../http/reply'
import { newShareToken } from '../shareToken'
import { readMetadata } from './metadata'
import type { RecordFields } from './receiveRecords'
import { VISIBILITIES, readGame } from './recordFields'

interface KeptState {
  kind: RecordKind
  version: number
  meta: string
  parting_mark: string | null
  parting_version: number | null
}

const LAST_VERSION = 2 ** 31 - 1
/** From it on, seconds have room among the versions for a lifetime. */
const FIRST_SECOND = Date.UTC(2026, 0) / 1000
/** A random text, such as a UUID. */
const LONGEST_MARK = 100

/** Changes the fields that the request carries. */
export async function updateRecord(connection: Connection, viewer: Viewer, fields: RecordFields) {
  const id = fields.id('id')
  const kept = await firstRow<KeptState>(
    connection,
    sql`SELECT kind, version, meta, parting_mark, parting_version FROM records
        WHERE id = ${id} AND owner_id = ${viewer.userId} FOR UPDATE`,
  )
  if (!kept) throw new Refusal('recordMissing', { errorCode: 'missing' })
  if (fields.game) await updateGame(connection, id, kept, fields)
  await updateDetails(connection, id, fields)
}

/**
 * The version counts the writes of the game itself, and only they are checked against it: renaming or
 * sharing a record in one tab neither keeps another from saving its moves nor writes over them.
 */
async function updateGame(
  connection: Connection,
  id: string,
  kept: KeptState,
  fields: RecordFields,
) {
  const version = fields.whole('version', LAST_VERSION)
  const afterMarks = fields.texts('after_marks', MOST_SAVE_MARKS)
  if (version !== null && !buildsOn(kept, version, afterMarks)) throw new Refusal('recordChanged')

  const game = readGame(fields, kept.kind, fields.object('meta') ?? JSON.parse(kept.meta))
  const saveMark = fields.text('save_mark', LONGEST_MARK) || null
  await connection.rows(
    sql`UPDATE records SET version = ${nextVersion(kept.version)}, cover_fen = ${game.cover_fen},
          move_count = ${game.move_count}, tree_hash = ${game.tree_hash},
          parting_mark = ${saveMark}, parting_version = ${saveMark ? version : null}
        WHERE id = ${id}`,
  )
  await connection.rows(
    sql`UPDATE record_contents SET content = ${game.content} WHERE record_id = ${id}`,
  )
}

/**
 * Counting alone would give a version twice once a backup was put back: a device that still holds the first one would
 * write over what another has saved as the second.
 */
function nextVersion(version: number): number {
  return Math.max(version + 1, Math.floor(Date.now() / 1000) - FIRST_SECOND)
}

/**
 * Whether the client knew what it writes over. A page may never hear the answer to a save, as when it
 * goes away meanwhile, and comes back with the version from before. That save's mark tells it from
 * other tabs that hold the same version but not what was saved.
 */
function buildsOn(kept: KeptState, version: number, afterMarks: readonly string[]): boolean {
  if (version === kept.version) return true
  const { parting_version, parting_mark } = kept
  return version === parting_version && parting_mark !== null && afterMarks.includes(parting_mark)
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
