/*
 * Answers requests to read, change, copy and delete collections. Reading goes straight to the
 * database, and `/my` and `/delete-preview` need a sign-in while the other lists also serve
 * strangers. Changes are registered through `change`, which runs a step in one transaction while
 * it holds the viewer's library. Deletion stands apart, since removing the records too may take
 * several transactions.
 */
import { Hono } from 'hono'
import type { Viewer } from '../accounts/signIns'
import type { Connection } from '../database/database'
import { sql } from '../database/sql'
import { Fields } from '../http/fields'
import { sendSlices } from '../http/longList'
import { Refusal, success } from '../http/reply'
import { anybody, signedIn } from '../http/viewer'
import { holdLibrary } from '../records/access'
import { copyRecordOnce } from '../records/copyRecords'
import { readRecord } from '../records/readRecords'
import { readOrder, readPage } from '../records/recordQuery'
import type { Services } from '../services'
import { copyCollection, findFreshCopy } from './copyCollection'
import { deleteAlone, deleteWithRecords, planName, planDeletion } from './deleteCollection'
import { addItems, moveItem, removeItems, reorderItems, setFolders } from './items'
import {
  COLLECTION_PAGE_SIZE,
  readBreadcrumb,
  readChildren,
  readCollection,
  readCollectionSlices,
  readCollections,
  readItems,
} from './readCollections'
import { createCollection, updateCollection } from './saveCollection'

/**
 * Bounds the ids one request may name as well as the rows `/items-index` returns.
 */
const MOST_ITEMS = 50_000
/** In so many collections one record may be filed at once. */
const MOST_FOLDERS = 1000

/**
 * Runs inside the transaction that `change` opens, so it must query through the connection it is
 * given. What it returns becomes the data of the reply.
 */
type Step = (connection: Connection, viewer: Viewer, fields: Fields) => Promise<unknown>

export function collectionRoutes({ database, signIns, checkRoom, checkCopy }: Services) {
  const routes = new Hono()
  const member = signedIn(signIns)
  const visitor = anybody(signIns)

  routes.get('/my', member, async (c) => {
    const { viewer } = c.var
    const fields = Fields.ofQuery(c)
    const parentId = fields.optionalId('parent_id')
    const kind = fields.oneOf('kind', ['folder', 'study'])
    // A filter left out is null and its line is then true for each row: with `kind=study` alone,
    // studies at any depth are listed. The casts give Postgres a type that `IS NULL` by itself
    // does not tell.
    const slices = readCollectionSlices(
      database,
      viewer,
      sql`c.owner_id = ${viewer.userId}
          AND (${parentId}::uuid IS NULL OR c.parent_id = ${parentId})
          AND (${kind}::text IS NULL OR c.kind = ${kind})`,
    )
    return sendSlices(c, slices)
  })

  routes.get('/official', visitor, async (c) => {
    const fields = Fields.ofQuery(c)
    const parentId = fields.optionalId('parent_id')
    // Unlike in `/my`, no `parent_id` means the top level here, as `IS NOT DISTINCT FROM` takes
    // null for equal to null.
    const items = await readCollections(
      database,
      c.var.viewer,
      sql`c.owner_id IS NULL AND c.parent_id IS NOT DISTINCT FROM ${parentId}::uuid`,
      { page: readPage(fields, COLLECTION_PAGE_SIZE) },
    )
    return success(c, { items })
  })

  routes.get('/detail', visitor, async (c) => {
    const { viewer } = c.var
    const fields = Fields.ofQuery(c)
    const collection = await readCollection(database, viewer, sql`c.id = ${fields.id('id')}`)
    return success(c, {
      collection,
      children: await readChildren(database, viewer, collection.id),
      is_owner: collection.is_owner,
      ...(await readItems(database, viewer, collection.id, fields)),
      breadcrumb: await readBreadcrumb(database, viewer, collection.id),
    })
  })

  routes.get('/shared', visitor, async (c) => {
    const { viewer } = c.var
    const fields = Fields.ofQuery(c)
    const collection = await readCollection(
      database,
      viewer,
      sql`c.share_token = ${fields.text('token')}`,
    )
    // Later pages bring more items but leave `children` out: spreading `false` adds no key.
    const isFirstPage = readPage(fields, COLLECTION_PAGE_SIZE).offset === 0
    return success(c, {
      title: collection.title,
      ...(isFirstPage && { children: await readChildren(database, viewer, collection.id) }),
      ...(await readItems(database, viewer, collection.id, fields)),
    })
  })

  /** The whole order of a collection at once, for reading through it and for paging by hand. */
  routes.get('/items-index', visitor, async (c) => {
    const { viewer } = c.var
    const fields = Fields.ofQuery(c)
    const collection = await readCollection(database, viewer, sql`c.id = ${fields.id('id')}`)
    const isOwnerOnly = fields.flag('owner_only')
    // Being allowed to read the collection is not enough once `owner_only` is asked for.
    if (isOwnerOnly && !collection.is_owner) throw new Refusal()
    // One row more than is sent tells whether something was cut off: 50,001 rows give `truncated:
    // true` and 50,000 items, exactly 50,000 give false. Ordering by `r.id` last keeps records
    // with equal keys in a steady order.
    const items = await database.rows(
      sql`SELECT r.id, r.kind, r.title, r.red_player, r.black_player
          FROM collection_records m JOIN records r ON r.id = m.record_id
          WHERE m.collection_id = ${collection.id}
          ORDER BY ${readOrder(fields, collection.id, null)}, r.id LIMIT ${MOST_ITEMS + 1}`,
    )
    return success(c, {
      items: items.slice(0, MOST_ITEMS),
      truncated: items.length > MOST_ITEMS,
      owner_only: isOwnerOnly,
      sort: fields.text('sort') || 'manual',
      kind: collection.kind,
      title: collection.title,
    })
  })

  routes.get('/delete-preview', member, async (c) => {
    const { viewer } = c.var
    const id = Fields.ofQuery(c).id('id')
    const plan = await planDeletion(database, viewer, id)
    const { collectionIds, recordIds, kept } = plan
    const counts = { collections: collectionIds.length, records: recordIds.length, kept }
    // The client sends this `plan` back to `/delete`, which can then tell whether the same things
    // would still be deleted. The counts alone would not show that one game had been swapped for
    // another.
    return success(c, { ...counts, plan: planName(plan) })
  })

  change('/create', async (connection, viewer, fields) => {
    const id = await createCollection(connection, viewer, fields)
    return readCollection(connection, viewer, sql`c.id = ${id}`)
  })

  change('/update', async (connection, viewer, fields) => {
    await updateCollection(connection, viewer, fields)
    return readCollection(connection, viewer, sql`c.id = ${fields.id('id')}`)
  })

  routes.post('/delete', member, async (c) => {
    const { viewer } = c.var
    const fields = await Fields.ofBody(c)
    const id = fields.id('id')
    if (fields.flag('delete_records')) {
      // Gets the database and not a connection, as it divides the work into transactions of its
      // own. That is why this route cannot use `change`.
      const records = await deleteWithRecords(database, viewer, id, fields.text('plan'))
      return success(c, { records })
    }
    // Without `delete_records` the records stay, which is why the reply counts 0 of them.
    await database.transaction(async (connection) => {
      await holdLibrary(connection, viewer)
      await deleteAlone(connection, viewer, id)
    })
    return success(c, { records: 0 })
  })

  change('/add-item', (connection, viewer, fields) =>
    addItems(connection, viewer, fields.id('collection_id'), [fields.id('game_record_id')]),
  )

  change('/batch-add-items', (connection, viewer, fields) => {
    const recordIds = fields.ids('game_record_ids', MOST_ITEMS)
    return addItems(connection, viewer, fields.id('collection_id'), recordIds)
  })

  change('/remove-item', (connection, viewer, fields) =>
    removeItems(connection, viewer, fields.id('collection_id'), [fields.id('game_record_id')]),
  )

  change('/batch-remove-items', (connection, viewer, fields) => {
    const recordIds = fields.ids('game_record_ids', MOST_ITEMS)
    return removeItems(connection, viewer, fields.id('collection_id'), recordIds)
  })

  change('/move-item', (connection, viewer, fields) => {
    const [from, to] = [fields.id('from_collection_id'), fields.id('to_collection_id')]
    return moveItem(connection, viewer, fields.id('game_record_id'), from, to)
  })

  change('/set-item-collections', (connection, viewer, fields) => {
    const collectionIds = fields.ids('collection_ids', MOST_FOLDERS)
    return setFolders(connection, viewer, fields.id('game_record_id'), collectionIds)
  })

  change('/reorder-items', (connection, viewer, fields) => {
    const recordIds = fields.ids('item_ids', MOST_ITEMS)
    // With null there is no time to compare; `/reorder-records` below passes the one its client
    // has seen.
    return reorderItems(connection, viewer, fields.id('collection_id'), recordIds, null)
  })

  change('/reorder-records', (connection, viewer, fields) => {
    const recordIds = fields.ids('record_ids', MOST_ITEMS)
    // The `updated_at` the client read along with the list. If the collection has changed since,
    // the new order was made for another list and is refused.
    const expected = fields.time('expected_updated_at')
    return reorderItems(connection, viewer, fields.id('collection_id'), recordIds, expected)
  })

  change('/fork-record', async (connection, viewer, fields) => {
    const collectionId = fields.optionalId('to_collection_id')
    const id = await copyRecordOnce(connection, viewer, fields.id('game_record_id'))
    if (!id) throw new Refusal()
    // Copying and filing share one transaction: if the filing throws, the copy is undone as well.
    if (collectionId) await addItems(connection, viewer, collectionId, [id])
    return readRecord(connection, viewer, sql`r.id = ${id}`)
  })

  change('/fork-collection', async (connection, viewer, fields) => {
    const original = fields.id('collection_id')
    // Looks for an unchanged earlier copy first, so that asking twice does not fill the library.
    // Just when there is none does the right side run, and with it `checkCopy`.
    const id =
      (await findFreshCopy(connection, viewer, original)) ??
      (await copyCollection(connection, viewer, original, checkCopy))
    return readCollection(connection, viewer, sql`c.id = ${id}`)
  })

  /** Changes to one library happen one after another, each as a whole. */
  function change(path: string, step: Step) {
    routes.post(path, member, async (c) => {
      const { viewer } = c.var
      // The body is read before the transaction opens, so a slow sender does not keep the library
      // held.
      const fields = await Fields.ofBody(c)
      // A description or `meta` can be a whole preface, so any step that brings one needs room for
      // content, even on a path such as `/update` that is not guarded for it beforehand.
      if (fields.has('description') || fields.has('meta')) await checkRoom('content')
      const result = await database.transaction(async (connection) => {
        // Must come before the step: what the step reads is then not changed by another request
        // between its reading and its writing. A step that throws undoes all it wrote, and
        // `success` is sent after the commit.
        await holdLibrary(connection, viewer)
        return step(connection, viewer, fields)
      })
      return success(c, result)
    })
  }

  return routes
}
