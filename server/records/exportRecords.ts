import { setImmediate } from 'node:timers/promises'
import { isRecordContent } from '@/core/records/gameRecord'
import type { Viewer } from '../accounts/signIns'
import type { Connection } from '../database/database'
import { sql } from '../database/sql'
import { readRecordsById } from './readRecords'
import type { SentRecord } from './recordRows'

type SkipReason = 'forked' | 'not_owner' | 'not_found'

/** Of games in one reply. */
const MOST_BYTES = 20 * 1024 * 1024

/**
 * The user's own games with their trees; copies of others' games stay out of bulk exports. Where games are
 * so large that a reply can't hold all of them, it tells of the first ones only: the client asks again.
 */
export async function exportRecords(connection: Connection, viewer: Viewer, wanted: string[]) {
  const ids = await takeFitting(connection, wanted)
  const readable = await readRecordsById(connection, viewer, ids)
  const records = []
  const skipped: { id: string; reason: SkipReason }[] = []
  for (const id of ids) {
    // Games can be large, and others wait.
    await setImmediate()
    const record = readable.get(id)
    const reason = reasonToSkip(record)
    if (reason) skipped.push({ id, reason })
    else if (record) records.push(toExport(record))
  }
  return { records, skipped }
}

async function takeFitting(connection: Connection, ids: string[]): Promise<string[]> {
  const rows = await connection.rows<{ id: string; bytes: number }>(
    sql`SELECT record_id AS id, octet_length(content) AS bytes FROM record_contents
        WHERE record_id = ANY(${ids}::uuid[])`,
  )
  const sizes = new Map(rows.map(({ id, bytes }) => [id, bytes]))
  let bytes = 0
  const isTooMuch = (id: string) => (bytes += sizes.get(id) ?? 0) > MOST_BYTES
  const end = ids.findIndex((id, place) => isTooMuch(id) && place > 0)
  return end < 0 ? ids : ids.slice(0, end)
}

function reasonToSkip(record: SentRecord | undefined): SkipReason | undefined {
  if (!record) return 'not_found'
  if (!record.is_owner) return 'not_owner'
  return record.source_record_id ? 'forked' : undefined
}

function toExport({ content, ...record }: SentRecord) {
  const game: unknown = content && JSON.parse(content.text)
  return { ...record, move_tree: isRecordContent(game) ? game.moveTree : '' }
}
