import type { Viewer } from '../accounts/signIns'
import { type SqlText, sql } from '../database/sql'
import { isReadableCollection, viewerId } from '../records/access'
import { isDue } from '../records/recordQuery'

export interface CollectionRow {
  id: string
  owner_id: string | null
  parent_id: string | null
  kind: string
  title: string
  description: string
  meta: string
  cover_fen: string | null
  is_public: boolean
  shares_inner: boolean
  share_token: string | null
  client_id: string | null
  created_at: Date
  updated_at: Date
  item_count: number
  children_count: number
  due_count: number
}

/** What is written about a collection, which may be a book's whole preface. */
const wholeTexts = sql`c.description, c.meta`
/** Its first line, for a row of a list. */
export const shortTexts = sql`left(c.description, 200) AS description, '{}' AS meta`

/** Rows are named `c`. What is due, and what else lies inside, is told to whom it concerns. */
export function collectionColumns(viewer: Viewer | null, texts = wholeTexts): SqlText {
  return sql`c.id, c.owner_id, c.parent_id, c.kind, c.title, ${texts},
    CASE WHEN c.owner_id IS NULL THEN c.meta::json ->> 'cover_fen' END AS cover_fen, c.is_public,
    c.shares_inner, c.share_token, c.client_id, c.created_at, c.updated_at,
    (SELECT count(*)::integer FROM collection_records WHERE collection_id = c.id) AS item_count,
    (SELECT count(*)::integer FROM collections child WHERE child.parent_id = c.id
      AND ${isReadableCollection(viewer, sql`child`)}) AS children_count,
    CASE WHEN c.kind = 'study' AND c.owner_id = ${viewerId(viewer)} THEN (
      SELECT count(*)::integer FROM collection_records m JOIN records r ON r.id = m.record_id
      WHERE m.collection_id = c.id AND ${isDue}) ELSE 0 END AS due_count`
}

export type PresentedCollection = ReturnType<typeof presentCollection>

/** A collection as clients know it. */
export function presentCollection(viewer: Viewer | null, row: CollectionRow) {
  const meta = JSON.parse(row.meta)
  const isOwner = viewer !== null && row.owner_id === viewer.userId
  return {
    id: row.id,
    title: row.title,
    kind: row.kind,
    type: row.owner_id === null ? 'official' : 'user',
    owner_id: row.owner_id,
    is_owner: isOwner,
    // Where a shared collection stands among the others is its owner's business.
    parent_id: isOwner || row.owner_id === null ? row.parent_id : null,
    description: row.description,
    date: meta.date ?? '',
    meta,
    is_public: row.is_public,
    shares_inner: row.shares_inner,
    share_token: row.share_token,
    item_count: row.item_count,
    children_count: row.children_count,
    due_count: row.due_count,
    client_id: isOwner ? row.client_id : null,
    cover_image: null,
    cover_fen: row.cover_fen,
    created_at: row.created_at.toISOString(),
    updated_at: row.updated_at.toISOString(),
  }
}
