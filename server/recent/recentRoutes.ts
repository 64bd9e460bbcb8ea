/*
 * Keeps and serves a signed-in user's list of what they last read, collections and single records
 * alike. Touching something inserts an entry or renews the one that is there, and the list shows
 * entries newest first. The right to read is checked in SQL both when something is touched and
 * when the list is read, so an entry can be stored and yet not shown. Every statement is bound to
 * the viewer's own user id, which the `member` step has to put in place before a handler runs.
 */
import { Hono } from 'hono'
import type { Viewer } from '../accounts/signIns'
import { firstRow } from '../database/database'
import { sql } from '../database/sql'
import { Fields } from '../http/fields'
import { Refusal, success } from '../http/reply'
import { signedIn } from '../http/viewer'
import { isReadableCollection, isReadableRecord } from '../records/access'
import type { Services } from '../services'

const USUAL_LIMIT = 50
const LARGEST_LIMIT = 200
const LARGEST_INDEX = 1_000_000

/**
 * Both joins may miss, so the columns of a side mean something only where its id isn't null: check
 * `collection_id` or `record_id` before reading a title. `item_count` is 0 and not null without a
 * collection, since it counts rows that match nothing.
 */
interface RecentRow {
  id: string
  resume_index: number | null
  resume_record_id: string | null
  viewed_at: Date
  collection_id: string | null
  collection_title: string
  collection_kind: string
  item_count: number
  record_id: string | null
  record_title: string
  red_player: string
  black_player: string
}

/** What the user read lately. An entry goes with what it names, or with the right to read that. */
export function recentRoutes({ database, signIns }: Services) {
  const routes = new Hono()
  const member = signedIn(signIns)

  routes.get('/list', member, async (c) => {
    const { viewer } = c.var
    const limit = Fields.ofQuery(c).whole('limit', LARGEST_LIMIT) ?? USUAL_LIMIT
    // The right to read stands in the join conditions, so what may not be read comes back as null,
    // and WHERE then drops entries with neither side left. They stay in the table and show up
    // again if the right returns. The order by `v.id` settles equal times, so that LIMIT cuts at
    // the same place each time.
    const rows = await database.rows<RecentRow>(
      sql`SELECT v.id, v.resume_index, v.resume_record_id, v.viewed_at,
            c.id AS collection_id, c.title AS collection_title, c.kind AS collection_kind,
            (SELECT count(*)::integer FROM collection_records WHERE collection_id = c.id)
              AS item_count,
            r.id AS record_id, r.title AS record_title, r.red_player, r.black_player
          FROM recent_views v
          LEFT JOIN collections c ON c.id = v.collection_id AND ${isReadableCollection(viewer)}
          LEFT JOIN records r ON r.id = v.record_id AND ${isReadableRecord(viewer)}
          WHERE v.user_id = ${viewer.userId} AND (c.id IS NOT NULL OR r.id IS NOT NULL)
          ORDER BY v.viewed_at DESC, v.id LIMIT ${limit}`,
    )
    return success(c, { items: rows.map(presentRecent) })
  })

  routes.post('/touch', member, async (c) => {
    const { viewer } = c.var
    const fields = await Fields.ofBody(c)
    const collectionId = fields.optionalId('collection_id')
    // A collection goes first: `record_id` is read only if no collection is named, and is ignored
    // otherwise.
    const touched = collectionId
      ? await touchCollection(viewer, collectionId, fields)
      : await touchRecord(viewer, fields.id('record_id'))
    // No row came back, so the thing doesn't exist or may not be read. Both get the same refusal,
    // which doesn't tell them apart.
    if (!touched) throw new Refusal()
    return success(c)
  })

  routes.post('/delete', member, async (c) => {
    const id = (await Fields.ofBody(c)).id('id')
    // With the user's id in the condition, another user's entry is left alone. The answer is
    // success even if nothing was deleted, so a repeated request does no harm.
    await database.rows(
      sql`DELETE FROM recent_views WHERE id = ${id} AND user_id = ${c.var.viewer.userId}`,
    )
    return success(c)
  })

  routes.post('/clear', member, async (c) => {
    await database.rows(sql`DELETE FROM recent_views WHERE user_id = ${c.var.viewer.userId}`)
    return success(c)
  })

  /** The lock keeps what is touched from being deleted in between. */
  function touchRecord(viewer: Viewer, id: string) {
    // If the record is missing or unreadable, the SELECT gives nothing to insert and no id is
    // returned. A second touch only renews `viewed_at` and keeps the entry's id. DO UPDATE returns
    // that id too, whereas DO NOTHING would return no row and look like a refusal.
    return firstRow(
      database,
      sql`INSERT INTO recent_views (user_id, record_id)
          SELECT ${viewer.userId}::uuid, r.id FROM records r
          WHERE r.id = ${id} AND ${isReadableRecord(viewer)} FOR KEY SHARE OF r
          ON CONFLICT (user_id, record_id) DO UPDATE SET viewed_at = now() RETURNING id`,
    )
  }

  function touchCollection(viewer: Viewer, id: string, fields: Fields) {
    // `excluded` holds the values of this touch, so the place to resume is replaced even by null:
    // after a touch with index 12, one without an index forgets the 12.
    return firstRow(
      database,
      sql`INSERT INTO recent_views (user_id, collection_id, resume_index, resume_record_id)
          SELECT ${viewer.userId}::uuid, c.id, ${fields.whole('resume_index', LARGEST_INDEX)}::integer,
            ${fields.optionalId('resume_record_id')}::uuid
          FROM collections c WHERE c.id = ${id} AND ${isReadableCollection(viewer)}
          FOR KEY SHARE OF c
          ON CONFLICT (user_id, collection_id) DO UPDATE SET
            resume_index = excluded.resume_index, resume_record_id = excluded.resume_record_id,
            viewed_at = now()
          RETURNING id`,
    )
  }

  return routes
}

function presentRecent(row: RecentRow) {
  const view = {
    id: row.id,
    resume_index: row.resume_index,
    resume_record_id: row.resume_record_id,
    viewed_at: row.viewed_at.toISOString(),
  }
  // The query lets no row through without one of the two ids, so a row without a collection has a
  // record.
  if (row.collection_id === null) {
    const { record_id: id, record_title: title, red_player, black_player } = row
    return { ...view, type: 'record', record: { id, title, red_player, black_player } }
  }
  const { collection_id: id, collection_title: title, collection_kind: kind, item_count } = row
  return { ...view, type: 'collection', collection: { id, title, kind, item_count } }
}
