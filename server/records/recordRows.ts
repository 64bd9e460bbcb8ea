/*
 * Defines the shape of a record row and turns rows into what clients receive. `recordColumns` is
 * the select list that `RecordRow` describes; queries that also want the game add `content`
 * themselves. `presentRecords` looks up the collections of the viewer's own rows in one query,
 * then builds each record with `presentOwn` or `presentShared`. Metadata and content pass through
 * as stored text, wrapped in `StoredJson` and not parsed here.
 */
import type { GameRecord } from '@/core/records/gameRecord'
import type { Viewer } from '../accounts/signIns'
import type { Connection } from '../database/database'
import { sql } from '../database/sql'
import { StoredJson } from '../http/reply'

/** What the database keeps as clients know it. */
type SharedFields =
  | 'id'
  | 'kind'
  | 'title'
  | 'red_player'
  | 'black_player'
  | 'result'
  | 'tags'
  | 'visibility'
  | 'share_token'
  | 'version'
  | 'cover_fen'
  | 'move_count'

/**
 * Has to agree with `recordColumns`: a field added only here is undefined at run time, though its
 * type promises a value.
 */
export interface RecordRow extends Pick<GameRecord, SharedFields> {
  owner_id: string | null
  meta: string
  source: string
  source_record_id: string | null
  origin_record_id: string | null
  origin_path: string
  origin_ply: number | null
  fen: string
  due_at: Date | null
  interval_days: number | null
  created_at: Date
  updated_at: Date
  /** Only where it was asked for. */
  content?: string
}

/** A record on its way to the client. */
export interface SentRecord extends Omit<GameRecord, 'meta' | 'content'> {
  meta: StoredJson
  content?: StoredJson
}

/** Rows are named `r`. */
export const recordColumns = sql`r.id, r.owner_id, r.kind, r.title, r.red_player, r.black_player,
  r.result, r.tags, r.visibility, r.share_token, r.version, r.meta, r.cover_fen, r.move_count,
  r.source, r.source_record_id, r.origin_record_id, r.origin_path, r.origin_ply, r.fen, r.due_at,
  r.interval_days, r.created_at, r.updated_at`

interface MembershipRow {
  record_id: string
  collection_id: string
  title: string
  kind: string
}

/** Records as clients know them. Where the owner keeps and studies them is the owner's business. */
export async function presentRecords(
  connection: Connection,
  viewer: Viewer | null,
  rows: RecordRow[],
): Promise<SentRecord[]> {
  // Without a viewer nothing is own, not even a row whose `owner_id` is null.
  const isOwn = (row: RecordRow) => viewer !== null && row.owner_id === viewer.userId
  const ownIds = rows.filter(isOwn).map((row) => row.id)
  const memberships = await readMemberships(connection, ownIds)
  return rows.map((row) =>
    isOwn(row) ? presentOwn(row, memberships.get(row.id) ?? []) : presentShared(row),
  )
}

/**
 * A record that is in no collection has no entry in the map, so callers supply the empty list.
 * Each list follows the creation of the collections.
 */
export async function readMemberships(
  connection: Connection,
  recordIds: string[],
): Promise<Map<string, MembershipRow[]>> {
  // Spares a query when none of the rows belong to the viewer.
  if (recordIds.length === 0) return new Map()
  const rows = await connection.rows<MembershipRow>(
    sql`SELECT m.record_id, m.collection_id, c.title, c.kind
        FROM collection_records m JOIN collections c ON c.id = m.collection_id
        WHERE m.record_id = ANY(${recordIds}::uuid[])
        ORDER BY c.created_at, c.id`,
  )
  const memberships = new Map<string, MembershipRow[]>()
  for (const row of rows) {
    const others = memberships.get(row.record_id)
    if (others) others.push(row)
    else memberships.set(row.record_id, [row])
  }
  return memberships
}

/**
 * The shared form is spread first, so that the fields after it win; `is_owner` depends on this
 * order. `study` is null only for a card without an interval: 0, which a wrong answer leaves,
 * still gives an object.
 */
function presentOwn(row: RecordRow, memberships: MembershipRow[]): SentRecord {
  return {
    ...presentShared(row),
    is_owner: true,
    collection_ids: memberships.map((membership) => membership.collection_id),
    collections: memberships.map(({ title, kind }) => ({ title, kind })),
    // With this id anybody can read the game that was copied, if that is shared.
    source_record_id: row.source_record_id,
    origin_record_id: row.origin_record_id,
    due_at: row.due_at?.toISOString() ?? null,
    study: row.interval_days === null ? null : { interval_days: row.interval_days },
  }
}

/**
 * Fields are listed one by one, so a new column reaches other people only when it is added here.
 * `due_at`, the interval and the ids of source and origin are left out. `content` is absent, not
 * null, where the query didn't select it.
 */
function presentShared(row: RecordRow): SentRecord {
  return {
    id: row.id,
    kind: row.kind,
    title: row.title,
    red_player: row.red_player,
    black_player: row.black_player,
    result: row.result,
    tags: row.tags,
    visibility: row.visibility,
    share_token: row.share_token,
    is_owner: false,
    version: row.version,
    meta: new StoredJson(row.meta),
    cover_fen: row.cover_fen,
    move_count: row.move_count,
    source: row.source,
    origin_path: row.origin_path,
    origin_ply: row.origin_ply,
    fen: row.fen,
    created_at: row.created_at.toISOString(),
    updated_at: row.updated_at.toISOString(),
    ...(row.content === undefined ? {} : { content: new StoredJson(row.content) }),
  }
}
