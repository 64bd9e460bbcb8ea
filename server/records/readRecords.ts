import type { GameRecord } from '@/core/records/gameRecord'
import type { Viewer } from '../accounts/signIns'
import type { Connection } from '../database/database'
import { type SqlText, sql } from '../database/sql'
import { Refusal } from '../http/reply'
import { type RecordRow, presentRecords, recordColumns } from './recordRows'

/** Whole records with their games. The condition says which, and whether the viewer may see them. */
export async function readRecords(
  connection: Connection,
  viewer: Viewer | null,
  condition: SqlText,
): Promise<GameRecord[]> {
  const rows = await connection.rows<RecordRow>(
    sql`SELECT ${recordColumns}, content FROM records r JOIN record_contents ON record_id = r.id
        WHERE ${condition}`,
  )
  return presentRecords(connection, viewer, rows)
}

export async function readRecord(
  connection: Connection,
  viewer: Viewer | null,
  condition: SqlText,
): Promise<GameRecord> {
  const [record] = await readRecords(connection, viewer, condition)
  if (!record) throw new Refusal()
  return record
}
