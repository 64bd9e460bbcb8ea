import { randomUUID } from 'node:crypto'
import { dataText } from '@/core/kestrune/info'
import { trimText } from '@/core/records/jsonValue'
import type { Viewer } from '../accounts/signIns'
import { addItems } from '../collections/items'
import type { Connection } from '../database/database'
import { joinSql, sql } from '../database/sql'
import { newShareToken } from '../shareToken'
import { holdLibrary } from './access'
import type { NewRecord } from './recordFields'

/** What became of one record of a request. */
export type CreationResult =
  | { kind: 'created' | 'uploadedBefore' | 'duplicate'; id: string; version: number }
  | { kind: 'deletedSince' }

interface KeptRecord {
  id: string
  version: number
}

interface AddedRecord extends NewRecord {
  id: string
  share_token: string | null
  place: number
}

/**
 * Creates records and puts each into its collection. A record that was uploaded before, told by its
 * client id, isn't made twice; nor is one whose game the user has, when duplicates are to be found.
 */
export async function createRecords(
  connection: Connection,
  viewer: Viewer,
  records: NewRecord[],
  findDuplicates: boolean,
): Promise<CreationResult[]> {
  await holdLibrary(connection, viewer)
  const uploads = await findUploads(connection, viewer, records)
  const games = findDuplicates
    ? await findGames(connection, viewer, records)
    : new Map<string, KeptRecord>()

  const added: AddedRecord[] = []
  const results = records.map((record): CreationResult => {
    const upload = record.client_id ? uploads.get(record.client_id) : undefined
    if (upload === 'deleted') return { kind: 'deletedSince' }
    if (upload) return { kind: 'uploadedBefore', ...upload }
    const game = games.get(gameKey(record))
    if (game) return { kind: 'duplicate', ...game }

    const created = { id: randomUUID(), version: 1 }
    added.push({
      ...record,
      id: created.id,
      share_token: record.visibility === 'private' ? null : newShareToken(),
      place: added.length,
    })
    if (record.client_id) uploads.set(record.client_id, created)
    if (findDuplicates) games.set(gameKey(record), created)
    return { kind: 'created', ...created }
  })
  await insertRecords(connection, viewer, added)
  await fileRecords(connection, viewer, records, results)
  return results
}

async function findUploads(
  connection: Connection,
  { userId }: Viewer,
  records: NewRecord[],
): Promise<Map<string, KeptRecord | 'deleted'>> {
  const uploads = new Map<string, KeptRecord | 'deleted'>()
  const clientIds = records.flatMap((record) => record.client_id ?? [])
  if (clientIds.length === 0) return uploads
  const deleted = await connection.rows<{ client_id: string }>(
    sql`SELECT client_id FROM deleted_records
        WHERE owner_id = ${userId} AND client_id = ANY(${clientIds})`,
  )
  const kept = await connection.rows<KeptRecord & { client_id: string }>(
    sql`SELECT client_id, id, version FROM records
        WHERE owner_id = ${userId} AND client_id = ANY(${clientIds})`,
  )
  for (const { client_id } of deleted) uploads.set(client_id, 'deleted')
  for (const { client_id, id, version } of kept) uploads.set(client_id, { id, version })
  return uploads
}

type PlayedGame = Pick<
  NewRecord,
  'tree_hash' | 'title' | 'red_player' | 'black_player' | 'result' | 'meta'
>

/**
 * The hash holds the kind as well as the tree. Short draws have the same moves, as have all games of
 * which only the result is known. A title may be the name of a file, so it counts only where nothing
 * else names the game. Letters and their marks may be stored apart.
 */
function gameKey({ tree_hash, title, red_player, black_player, result, meta }: PlayedGame): string {
  const { event, date, round } = JSON.parse(meta)
  return JSON.stringify([
    tree_hash,
    red_player,
    black_player,
    red_player || black_player ? '' : title,
    dataText(result.trim(), 'result'),
    ...[event, date, round].map(trimText),
  ]).normalize()
}

/** If several games are equal, the oldest counts. */
async function findGames(
  connection: Connection,
  { userId }: Viewer,
  records: NewRecord[],
): Promise<Map<string, KeptRecord>> {
  const hashes = records.map((record) => record.tree_hash)
  const rows = await connection.rows<KeptRecord & PlayedGame>(
    sql`SELECT tree_hash, title, red_player, black_player, result, meta, id, version FROM records
        WHERE owner_id = ${userId} AND tree_hash = ANY(${hashes})
        ORDER BY created_at DESC, id DESC`,
  )
  return new Map(rows.map((row) => [gameKey(row), { id: row.id, version: row.version }]))
}

/**
 * All at once, since a library is imported by the thousand. Each record is a little younger than the
 * one before it, so that lists by age show them in the order in which they came. One that was made while the
 * clock was far ahead is left out of that: all that follow would bear its date.
 */
async function insertRecords(connection: Connection, { userId }: Viewer, records: AddedRecord[]) {
  if (records.length === 0) return
  const copied = sql`id, client_id, kind, title, red_player, black_player, result, tags, visibility,
    share_token, meta, source, origin_record_id, origin_path, origin_ply, fen, cover_fen,
    move_count, tree_hash`
  const rows = records.map((record) => ({ ...record, content: undefined }))
  await connection.rows(
    sql`WITH added AS (
          SELECT * FROM json_to_recordset(${JSON.stringify(rows)}::text::json) AS record (
            id uuid, client_id text, kind text, title text, red_player text, black_player text,
            result text, tags text[], visibility text, share_token text, meta text, source text,
            origin_record_id uuid, origin_path text, origin_ply integer, fen text, cover_fen text,
            move_count integer, tree_hash text, place integer)
        ), youngest AS (
          SELECT GREATEST(now(), max(created_at)) AS made FROM records
          WHERE owner_id = ${userId} AND created_at < now() + interval '1 hour'
        )
        INSERT INTO records (owner_id, created_at, updated_at, ${copied})
        SELECT ${userId}::uuid, made + (place + 1) * interval '1 millisecond',
          made + (place + 1) * interval '1 millisecond', ${copied}
        FROM added, youngest`,
  )
  const contents = records.map(({ id, content }) => sql`(${id}::uuid, ${content})`)
  await connection.rows(
    sql`INSERT INTO record_contents (record_id, content) VALUES ${joinSql(contents, ', ')}`,
  )
}

async function fileRecords(
  connection: Connection,
  viewer: Viewer,
  records: NewRecord[],
  results: CreationResult[],
) {
  const filed = new Map<string, string[]>()
  for (const [index, { collection_id }] of records.entries()) {
    const result = results[index]
    if (!collection_id || result.kind === 'deletedSince') continue
    const others = filed.get(collection_id)
    if (others) others.push(result.id)
    else filed.set(collection_id, [result.id])
  }
  for (const [collectionId, recordIds] of filed) {
    await addItems(connection, viewer, collectionId, recordIds)
  }
}
