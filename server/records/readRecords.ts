import type { Viewer } from '../accounts/signIns'
import type { Connection } from '../database/database'
import { type SqlText, sql } from '../database/sql'
import { Refusal } from '../http/reply'
import { isReadableRecord } from './access'
import { type RecordRow, type SentRecord, presentRecords, recordColumns } from './recordRows'

/** Of games in one reply: a thousand of the largest would take more memory than a server has. */
const MOST_BYTES = 100 * 1024 * 1024

/** One record with its game. The condition says which, and whether the viewer may see it. */
export async function readRecord(
  connection: Connection,
  viewer: Viewer | null,
  condition: SqlText,
): Promise<SentRecord> {
  const [record] = await readWhere(connection, viewer, condition)
  if (!record) throw new Refusal()
  return record
}

/** Those of the records that the viewer may read, with their games, by their ids. */
export async function readRecordsById(
  connection: Connection,
  viewer: Viewer,
  ids: string[],
): Promise<Map<string, SentRecord>> {
  const [{ bytes }] = await connection.rows<{ bytes: number }>(
    sql`SELECT COALESCE(sum(octet_length(content)), 0)::float8 AS bytes FROM record_contents
        WHERE record_id = ANY(${ids}::uuid[])`,
  )
  if (bytes > MOST_BYTES) throw new Refusal('tooLarge')
  const condition = sql`r.id = ANY(${ids}::uuid[]) AND ${isReadableRecord(viewer)}`
  const records = await readWhere(connection, viewer, condition)
  return new Map(records.map((record) => [record.id, record]))
}

async function readWhere(
  connection: Connection,
  viewer: Viewer | null,
  condition: SqlText,
): Promise<SentRecord[]> {
  const rows = await connection.rows<RecordRow>(
    sql`SELECT ${recordColumns}, content FROM records r JOIN record_contents ON record_id = r.id
        WHERE ${condition}`,
  )
  return presentRecords(connection, viewer, rows)
}
