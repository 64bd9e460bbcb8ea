import type { Collection, CollectionMeta } from '@/core/records/collection'
import type { GameRecord, RecordFields } from '@/core/records/gameRecord'

const SENT_FIELDS = [
  'content',
  'title',
  'meta',
  'tags',
  'red_player',
  'black_player',
  'result',
  'visibility',
] as const

/** What an upload sends of a record: the game and what is written about it, not where it is kept. */
export function fieldsToUpload(record: GameRecord): RecordFields {
  const { kind, title, red_player, black_player, result, tags, meta, content, cover_fen } = record
  const { source, fen, origin_record_id, origin_path, origin_ply } = record
  const game = { kind, title, red_player, black_player, result, tags, meta, content, cover_fen }
  return { ...game, source, fen, origin_record_id, origin_path, origin_ply }
}

/** The record as the server has it after its upload. */
export function asServerRecord(
  record: GameRecord,
  { id, version }: { id: string; version: number },
): GameRecord {
  return {
    ...record,
    id,
    version,
    is_owner: true,
    account_id: undefined,
    upload_owner: undefined,
    upload_cloud_id: undefined,
    upload_version: undefined,
    uploaded_id: undefined,
    upload_error: undefined,
  }
}

/** Whether two forms of a record hold the same game and say the same about it. */
export function isSameGame(a: RecordFields, b: RecordFields): boolean {
  return SENT_FIELDS.every((name) => jsonText(a[name]) === jsonText(b[name]))
}

export function isSamePlace(a: GameRecord, b: GameRecord): boolean {
  return jsonText(a.collection_ids) === jsonText(b.collection_ids)
}

/** The server's place for what a collection of this device keeps in fields of its own. */
export function collectionMeta({
  author: creator,
  source,
  date,
  origin,
}: Partial<Pick<Collection, 'author' | 'source' | 'date' | 'origin'>>): CollectionMeta {
  return { creator, source, date, origin }
}

function jsonText(value: unknown): string {
  return JSON.stringify(value || null)
}
