/*
 * Binds the HTTP paths for records to the functions that read, create, change, delete and export
 * them. Each handler reads its fields, from the query for GET and from the body for POST, hands
 * them on with the viewer, and wraps the outcome with `success`; what can't be done is thrown as a
 * `Refusal`. Only `/detail` and `/shared` accept visitors; the other paths go through `signedIn`.
 * Creating and updating run in a transaction, and the reply is put together after it.
 */
import { Hono } from 'hono'
import { countUse } from '../accounts/allowances'
import { sql } from '../database/sql'
import { Fields } from '../http/fields'
import { Refusal, success } from '../http/reply'
import { anybody, signedIn } from '../http/viewer'
import type { Services } from '../services'
import { isReadableRecord } from './access'
import { type CreationResult, createRecords } from './createRecords'
import { deleteManyRecords } from './deleteRecords'
import { exportRecords } from './exportRecords'
import { readChanges } from './readChanges'
import { readRecord, readRecordsById } from './readRecords'
import { receiveRecord, receiveRecords } from './receiveRecords'
import { readNewRecord } from './recordFields'
import { countRecords, queryRecords, readPage, readRecordQuery } from './recordQuery'
import { type RecordRow, presentRecords, readMemberships, recordColumns } from './recordRows'
import { updateRecord } from './updateRecord'

const PAGE_SIZE = 20
const MOST_IDS = 1000

export function recordRoutes({ database, signIns, checkRoom }: Services) {
  const routes = new Hono()
  const member = signedIn(signIns)
  const visitor = anybody(signIns)

  routes.get('/list', member, async (c) => {
    const { viewer } = c.var
    const fields = Fields.ofQuery(c)
    const query = readRecordQuery(fields, viewer)
    const rows = await queryRecords(database, viewer, query, readPage(fields, PAGE_SIZE))
    return success(c, {
      items: await presentRecords(database, viewer, rows),
      total: await countRecords(database, viewer, query),
    })
  })

  routes.get('/detail', visitor, async (c) => {
    const id = Fields.ofQuery(c).id('id')
    // One condition covers both existence and access, so a hidden record is refused just like a
    // missing one.
    const condition = sql`r.id = ${id} AND ${isReadableRecord(c.var.viewer)}`
    return success(c, await readRecord(database, c.var.viewer, condition))
  })

  routes.get('/shared', visitor, async (c) => {
    const token = Fields.ofQuery(c).text('token')
    // The token alone decides here; visibility and owner play no part in the condition.
    return success(c, await readRecord(database, c.var.viewer, sql`r.share_token = ${token}`))
  })

  routes.post('/batch-detail', member, async (c) => {
    const { viewer } = c.var
    const ids = (await Fields.ofBody(c)).ids('ids', MOST_IDS)
    const records = await readRecordsById(database, viewer, ids)
    // Goes by the requested ids, not by the rows found: the reply keeps their order, and each id
    // that can't be read gets its own status.
    const items = ids.map((id) => {
      const record = records.get(id)
      return record ? { id, status: 'ok', record } : { id, status: 'unavailable' }
    })
    return success(c, { items })
  })

  routes.get('/sync', member, async (c) => {
    const fields = Fields.ofQuery(c)
    // Without `since` the copy starts from 1970 and so receives the whole library.
    const since = fields.has('since') ? fields.time('since') : new Date(0)
    return success(c, await readChanges(database, c.var.viewer, since))
  })

  routes.post('/create', member, async (c) => {
    const { viewer } = c.var
    const record = readNewRecord(await receiveRecord(c))
    // One record goes in, so the first result is the one that belongs to it.
    const [result] = await database.transaction((connection) =>
      createRecords(connection, viewer, [record], false),
    )
    if (result.kind === 'deletedSince') {
      throw new Refusal('recordDeleted', { errorCode: 'deleted' })
    }
    return success(c, await readRecord(database, viewer, sql`r.id = ${result.id}`))
  })

  routes.post('/batch-create', member, async (c) => {
    const { fields, records: received } = await receiveRecords(c)
    const collectionId = fields.optionalId('collection_id')
    // All records are read before the transaction opens, so one that is refused stops the batch
    // before anything is written. A collection named for the whole batch wins over the one a
    // record names.
    const records = received.map((record) => {
      const read = readNewRecord(record)
      return { ...read, collection_id: collectionId ?? read.collection_id }
    })
    const results = await database.transaction((connection) =>
      createRecords(connection, c.var.viewer, records, fields.flag('dedupe')),
    )
    // `ids` also holds the ids of records that existed before, but skips those deleted since. It
    // can therefore be shorter than `results` and must not be matched to the request by index.
    return success(c, {
      results: results.map(presentResult),
      ids: results.flatMap((result) => ('id' in result ? result.id : [])),
      duplicate_count: results.filter((result) => result.kind === 'duplicate').length,
    })
  })

  routes.post('/update', member, async (c) => {
    const { viewer } = c.var
    const fields = await receiveRecord(c)
    // A change of title or tags alone skips this, so it doesn't depend on the room that is left.
    if (fields.game || fields.has('meta')) await checkRoom('content')
    // The row is read in the transaction of the update, so the reply carries the version this save
    // made and not that of a later one.
    const rows = await database.transaction(async (connection) => {
      await updateRecord(connection, viewer, fields)
      return connection.rows<RecordRow>(
        sql`SELECT ${recordColumns} FROM records r WHERE r.id = ${fields.id('id')}`,
      )
    })
    const [record] = await presentRecords(database, viewer, rows)
    return success(c, record)
  })

  routes.post('/delete', member, async (c) => {
    const id = (await Fields.ofBody(c)).id('id')
    // A single deletion that hits nothing is refused; `/batch-delete` reports the number instead.
    if ((await deleteManyRecords(database, c.var.viewer, [id])) === 0) throw new Refusal()
    return success(c)
  })

  routes.post('/batch-delete', member, async (c) => {
    const ids = (await Fields.ofBody(c)).ids('ids', MOST_IDS)
    return success(c, { deleted: await deleteManyRecords(database, c.var.viewer, ids) })
  })

  routes.post('/memberships', member, async (c) => {
    const ids = (await Fields.ofBody(c)).ids('ids', MOST_IDS)
    // Ids of other owners' records drop out here and are missing from both maps. An own record
    // without a collection stays, with an empty list.
    const own = await database.rows<{ id: string; move_count: number }>(
      sql`SELECT id, move_count FROM records
          WHERE id = ANY(${ids}::uuid[]) AND owner_id = ${c.var.viewer.userId}`,
    )
    const ownIds = own.map((row) => row.id)
    const memberships = await readMemberships(database, ownIds)
    const collectionsOf = (id: string) =>
      (memberships.get(id) ?? []).map((membership) => membership.collection_id)
    return success(c, {
      items: Object.fromEntries(ownIds.map((id) => [id, collectionsOf(id)])),
      move_counts: Object.fromEntries(own.map((row) => [row.id, row.move_count])),
    })
  })

  routes.post('/batch-export', member, async (c) => {
    const { viewer } = c.var
    const ids = (await Fields.ofBody(c)).ids('ids', MOST_IDS)
    // The use is counted before the export begins, so the attempt that is refused has been counted
    // too.
    const { isExceeded } = await countUse(database, 'exports of a user', viewer.userId)
    if (isExceeded) throw new Refusal('tooManyTries', { status: 429 })
    return success(c, await exportRecords(database, viewer, ids))
  })

  return routes
}

/**
 * Both an upload that came before and a duplicate carry the id of the record already there.
 * `existing` marks the first, `duplicate_of` the second; a new record has neither.
 */
function presentResult(result: CreationResult) {
  if (result.kind === 'deletedSince') return { id: null, error: 'deleted' }
  const { kind, id, version } = result
  return {
    id,
    version,
    existing: kind === 'uploadedBefore',
    duplicate_of: kind === 'duplicate' ? id : null,
  }
}
