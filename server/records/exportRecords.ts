import { setImmediate } from 'node:timers/promises'
import { isRecordContent } from '@/core/records/gameRecord'
import type { Viewer } from '../accounts/signIns'
import type { Connection } from '../database/database'
import { readRecordsById } from './readRecords'
import type { SentRecord } from './recordRows'

type SkipReason = 'forked' | 'not_owner' | 'not_found'

/** The user's own games with their trees; copies of others' games stay out of bulk exports. */
export async function exportRecords(connection: Connection, viewer: Viewer, ids: string[]) {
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

function reasonToSkip(record: SentRecord | undefined): SkipReason | undefined {
  if (!record) return 'not_found'
  if (!record.is_owner) return 'not_owner'
  return record.source_record_id ? 'forked' : undefined
}

function toExport({ content, ...record }: SentRecord) {
  const game: unknown = content && JSON.parse(content.text)
  return { ...record, move_tree: isRecordContent(game) ? game.moveTree : '' }
}
