/*
 * Turns the fields of a list request into SQL, and runs it for one page or for the total.
 * `readRecordQuery` gathers conditions and an order without touching the database; `queryRecords`
 * and `countRecords` then build on the same `sourceOf`, so that page and total speak of the same
 * records. A query for a collection carries no condition on the owner; there, `checkReadable`
 * decides before either of them runs.
 */
import type { RecordKind } from '@/core/records/gameRecord'
import type { Viewer } from '../accounts/signIns'
import { type Connection, firstRow } from '../database/database'
import { type SqlText, joinSql, sql } from '../database/sql'
import type { Fields } from '../http/fields'
import { Refusal } from '../http/reply'
import { isReadableCollection } from './access'
import { RECORD_KINDS } from './recordFields'
import { type RecordRow, recordColumns } from './recordRows'

/** By code point, as the client sorts titles, whatever order the database was made with. */
const titleKey = sql`lower(r.title) COLLATE "C"`

/** What a list may be sorted by. The manual order is the one of a collection. */
const SORTS: Readonly<Record<string, SqlText>> = {
  created_at_desc: sql`r.created_at DESC`,
  created_at_asc: sql`r.created_at`,
  updated_at_desc: sql`r.updated_at DESC`,
  title_asc: titleKey,
  title_desc: sql`${titleKey} DESC`,
}

/**
 * Only valid where `sourceOf` joins `m`, that is with a collection; `readOrder` keeps to that.
 */
const manualOrder = sql`m.place`

/** New cards, which were never asked, are due since they were made. */
export const dueOrder = sql`COALESCE(r.due_at, r.created_at)`

/**
 * A position that was never asked has no `due_at` and counts as due; a game never does.
 */
export const isDue = sql`(r.kind = 'position' AND (r.due_at IS NULL OR r.due_at <= now()))`

/**
 * The conditions are joined with AND and name the record `r`.
 */
export interface RecordQuery {
  collectionId: string | null
  conditions: SqlText[]
  order: SqlText
}

export interface Page {
  limit: number
  offset: number
}

const LARGEST_PAGE = 200
/** That are looked up at once, to see which of them the user has as cards. */
const MOST_POSITIONS = 50
const LAST_PAGE = 1_000_000

/**
 * Pages count from 1, and a missing value or 0 means the usual one: page 3 of 20 gives offset 40.
 */
export function readPage(fields: Fields, usualSize: number): Page {
  const limit = fields.whole('page_size', LARGEST_PAGE) || usualSize
  const page = fields.whole('page', LAST_PAGE) || 1
  return { limit, offset: (page - 1) * limit }
}

/** The records that a list request asks for; in a collection all of it, else what the viewer owns. */
export function readRecordQuery(fields: Fields, viewer: Viewer): RecordQuery {
  const collectionId = fields.optionalId('collection_id')
  const kind = fields.oneOf('kind', RECORD_KINDS)
  const search = fields.text('search').trim()
  const tag = fields.text('tag')
  // Empty entries are dropped; if nothing else was sent, positions don't narrow the list.
  const fens = fields.texts('fen', MOST_POSITIONS).filter(Boolean)
  const excluded = fields.ids('exclude_ids', 10_000)

  const conditions: SqlText[] = []
  if (!collectionId) conditions.push(sql`r.owner_id = ${viewer.userId}`)
  if (kind) conditions.push(sql`r.kind = ${kind}`)
  // Only the pattern is lowered here, so `search_text` has to be in lower case already.
  if (search) conditions.push(sql`r.search_text LIKE lower(${`%${escapeLike(search)}%`})`)
  if (tag) conditions.push(sql`${tag} = ANY(r.tags)`)
  if (fens.length > 0) conditions.push(sql`r.fen = ANY(${fens})`)
  if (excluded.length > 0) conditions.push(sql`r.id <> ALL(${excluded}::uuid[])`)
  if (fields.flag('uncategorized')) {
    conditions.push(sql`NOT EXISTS (SELECT FROM collection_records WHERE record_id = r.id)`)
  }
  return { collectionId, conditions, order: readOrder(fields, collectionId, kind) }
}

export function readOrder(
  fields: Fields,
  collectionId: string | null,
  kind: RecordKind | null,
): SqlText {
  const sort = fields.text('sort')
  // A plain lookup would also find inherited names such as `constructor`.
  const chosen = Object.hasOwn(SORTS, sort) ? SORTS[sort] : undefined
  if (chosen) return chosen
  // Only a missing `sort` gives cards by due date; an unknown one falls through to the order
  // below.
  if (!sort && kind === 'position') return dueOrder
  return collectionId ? manualOrder : SORTS.created_at_desc
}

/** One page of the records. */
export async function queryRecords(
  connection: Connection,
  viewer: Viewer | null,
  query: RecordQuery,
  { limit, offset }: Page,
): Promise<RecordRow[]> {
  if (query.collectionId) await checkReadable(connection, viewer, query.collectionId)
  // The id settles ties, else records with equal titles could repeat or vanish between pages.
  return connection.rows<RecordRow>(
    sql`SELECT ${recordColumns} ${sourceOf(query)}
        ORDER BY ${query.order}, r.id LIMIT ${limit} OFFSET ${offset}`,
  )
}

export async function countRecords(
  connection: Connection,
  viewer: Viewer | null,
  query: RecordQuery,
): Promise<number> {
  if (query.collectionId) await checkReadable(connection, viewer, query.collectionId)
  const [{ total }] = await connection.rows<{ total: number }>(
    sql`SELECT count(*)::integer AS total ${sourceOf(query)}`,
  )
  return total
}

/**
 * The leading `true` keeps WHERE valid when a collection is listed without filters.
 */
function sourceOf({ collectionId, conditions }: RecordQuery): SqlText {
  const members = collectionId
    ? sql`JOIN collection_records m ON m.record_id = r.id AND m.collection_id = ${collectionId}`
    : sql``
  return sql`FROM records r ${members} WHERE ${joinSql([sql`true`, ...conditions], ' AND ')}`
}

async function checkReadable(connection: Connection, viewer: Viewer | null, collectionId: string) {
  const readable = await firstRow(
    connection,
    sql`SELECT c.id FROM collections c
        WHERE c.id = ${collectionId} AND ${isReadableCollection(viewer)}`,
  )
  // A missing collection and an unreadable one get the same answer.
  if (!readable) throw new Refusal()
}

function escapeLike(text: string): string {
  // `100%` becomes `100\%`, so that LIKE takes the sign literally.
  return text.replace(/[\\%_]/g, '\\$&')
}
