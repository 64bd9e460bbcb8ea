/*
 * Runs the library stores and the reading code through a stubbed `fetch` that leads to one test
 * server shared by all tests. Before each test a fresh Pinia and a newly registered account are
 * set up, so totals count only what that test has created. Changes from another device are played
 * by calling the API modules directly, past the store. The last group also puts record files in
 * memory behind `platform`, which gives the stores a device to keep records on and upload them
 * from.
 */
import { randomUUID } from 'node:crypto'
import { createPinia, setActivePinia } from 'pinia'
import { afterAll, beforeAll, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { START_FEN } from '@/core/board/position'
import type { RecordFields } from '@/core/records/gameRecord'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { translate } from '@/locales'
import { type LoginReply, authApi } from '@/services/authApi'
import { platform } from '@/services/platform'
import { collectionsApi } from '@/services/records/collectionsApi'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { useAuthStore } from '@/stores/auth'
import { useLibraryStore } from '@/stores/library'
import { collectionSource, remoteCollectionSource } from '@/stores/library/collectionSource'
import { useLocalLibraryStore } from '@/stores/localLibrary'
import { buildReading } from '@/stores/reading/buildReading'
import { ensureReadingIndex } from '@/stores/reading/ensureReadingIndex'
import { listReading } from '@/stores/reading/readingContext'
import { useRecordChangesStore } from '@/stores/recordChanges'
import { memoryRecordFiles } from '../../tests/support/memoryRecordFiles'
import { PASSWORD, TestServer } from '../../tests/support/testServer'

/** The stores of the record library against the real server, without a page around them. */

let server: TestServer

beforeAll(async () => {
  server = await TestServer.start()
  vi.stubGlobal('fetch', server.fetch)
  // Reads give null and writes vanish, so no test finds anything that an earlier one stored.
  vi.stubGlobal('localStorage', { getItem: () => null, setItem: () => {}, removeItem: () => {} })
})
afterAll(() => server.stop())

beforeEach(async () => {
  // The new Pinia must be active before the auth store is asked for, or the login would land in
  // the store of the previous test.
  setActivePinia(createPinia())
  useAuthStore().applyLoginResponse(await signUp())
})

/**
 * The code that would be mailed is taken from the server itself. The login is returned and not
 * applied, so a test can hold a second user ready and switch at a moment of its choice.
 */
async function signUp(): Promise<LoginReply> {
  const email = `${randomUUID()}@example.org`
  await authApi.sendEmailCode(email, null)
  const { data: reply } = await authApi.registerEmail(email, server.codeFor(email), PASSWORD, 'Lin')
  if (!reply.data) throw new Error(`No account: ${reply.msg}`)
  return reply.data
}

/** A game that no other one equals. */
function game(title: string, fields: RecordFields = {}): RecordFields {
  // The title goes into the root's comment, so games with different titles differ in content, too.
  // The same title gives the same content again, which the import test uses to get duplicates.
  const root = new MoveTreeNode({ fen: START_FEN, comment: title })
  const ptr = { fen: START_FEN, move: '', flipBoard: false, flipHorizontal: false }
  return { title, content: { v: 2, moveTree: root.serialize(), ptr }, ...fields }
}

/**
 * Titles run "000", "001" and so on. The padding makes their order as text the same as their order
 * as numbers.
 */
const games = (count: number, fields?: RecordFields) =>
  Array.from({ length: count }, (_, place) => game(String(place).padStart(3, '0'), fields))

async function newFolder(title: string, parent_id: string | null = null): Promise<string> {
  return (await useLibraryStore().createCollection({ title, parent_id })).id
}

const titlesOf = (items: readonly { title: string }[]) => items.map(({ title }) => title)

it('pages, sorts and searches records, and knows which are filed', async () => {
  const library = useLibraryStore()
  const collection_id = await newFolder('Openings')
  await library.createRecords(games(45, { collection_id }))
  await library.createRecord(game('Alone', { red_player: 'Hu Ronghua', tags: ['cup'] }))

  // Pages hold 20 records unless told otherwise. Page 3 of 46 in falling order skips "Alone" and
  // "044" down to "006", which leaves six. In the collection, page 15 with three each skips 42 of
  // 45 and shows the last three.
  const cases: [options: Parameters<typeof library.list>[0], total: number, titles: string[]][] = [
    [{ pageSize: 2 }, 46, ['Alone', '044']],
    [{ page: 3, sort: 'title_desc' }, 46, ['005', '004', '003', '002', '001', '000']],
    [{ search: 'ronghua' }, 1, ['Alone']],
    [{ tag: 'cup' }, 1, ['Alone']],
    [{ uncategorized: true }, 1, ['Alone']],
    [{ collectionId: collection_id, page: 15, pageSize: 3 }, 45, ['042', '043', '044']],
  ]
  for (const [options, total, titles] of cases) {
    const page = await library.list(options)
    // The options stand on both sides so that a failure shows which case it belongs to.
    expect([options, page.total, titlesOf(page.items)]).toEqual([options, total, titles])
  }
  await library.refresh()
  expect(library.collections).toMatchObject([{ title: 'Openings', item_count: 45 }])
})

it('fetches a long list whole, in order and each record once', async () => {
  const library = useLibraryStore()
  const collectionId = await newFolder('Book')
  // With 420 records the list has to be put together from several requests. A page that is
  // skipped, repeated or out of place changes the titles compared below.
  await library.createRecords(games(420, { collection_id: collectionId }))
  await library.ensureCollectionsLoaded()
  const source = collectionSource(collectionId)
  await source.detail()
  const expected = titlesOf(games(420).map(({ title }) => ({ title: title ?? '' })))
  expect(titlesOf(await source.all())).toEqual(expected)
  // The source that asks the server directly must give the same list as the one chosen by
  // `collectionSource`.
  expect(titlesOf(await remoteCollectionSource(collectionId).all())).toEqual(expected)
})

it('saves a manual order, unless the collection has changed since the user started', async () => {
  const library = useLibraryStore()
  const collectionId = await newFolder('Endgames')
  await library.createRecords(games(3, { collection_id: collectionId }))
  // Refreshing first brings the collection's current `updated_at`, which `saveOrder` compares with
  // the time the user started from.
  const load = async () => {
    await library.refresh()
    const { items } = await library.list({ collectionId, pageSize: Infinity })
    return { items, ids: items.map(({ id }) => id), updatedAt: library.collections[0].updated_at }
  }
  const start = await load()
  const reversed = start.items.toReversed()
  // The ids and the time describe the list before it was rearranged, not the new order.
  await library.saveOrder(collectionId, reversed, start.ids, start.updatedAt)
  expect(titlesOf((await load()).items)).toEqual(['002', '001', '000'])
  expect(library.orderRevision).toBe(1)

  // The first save has moved the collection's time on, so the time from the start is now out of
  // date.
  const late = library.saveOrder(collectionId, start.items, start.ids, start.updatedAt)
  await expect(late).rejects.toThrow(translate('recordsUi.errors.collectionUpdatedRefresh'))
  // This time is fresh, but the record created next makes four where `start.ids` lists three. The
  // refusal is therefore about the list and has another message.
  const { updatedAt } = await load()
  await library.createRecord(game('new', { collection_id: collectionId }))
  const shorter = library.saveOrder(collectionId, start.items, start.ids, updatedAt)
  await expect(shorter).rejects.toThrow(translate('recordsUi.errors.listChanged'))
})

it('tells which records could not be deleted, and every view which are gone', async () => {
  const library = useLibraryStore()
  const { id } = await library.createRecord(game('Gone'))
  // One real record and 499 unknown ids make 500 that the server can accept, and the malformed id
  // is the 501st. Progress shows the split into 500 and 1, so the bad id fails without taking the
  // others along. Ids of records that don't exist count as deleted, since they are gone either
  // way.
  const others = Array.from({ length: 499 }, () => randomUUID())
  const progress = vi.fn()
  const result = await library.deleteRecords([id, ...others, 'no id of the server'], progress)
  expect(result).toEqual({ deleted: [id, ...others], failed: ['no id of the server'] })
  expect(progress.mock.calls).toEqual([
    [500, 501],
    [501, 501],
  ])
  // Views hear only of the ids that were deleted, not of the failed one.
  expect(useRecordChangesStore().change).toEqual({ removed: [id, ...others] })
  expect((await library.list()).total).toBe(0)
})

it('counts before a collection is deleted with its records, and takes exactly those', async () => {
  const library = useLibraryStore()
  const outer = await newFolder('Outer')
  const inner = await newFolder('Inner', outer)
  const other = await newFolder('Other')
  await library.createRecords(games(3, { collection_id: inner }))
  const kept = await library.createRecord(game('Kept', { collection_id: outer }))
  // The record now lies in "Outer" and in "Other", which is outside the tree to be deleted. That
  // is why it counts as kept, while the three in "Inner" count as records to delete.
  await library.addToCollection(other, [kept])

  const { plan, ...counts } = await library.deleteCollectionPreview(outer)
  expect(counts).toEqual({ collections: 2, records: 3, kept: 1 })
  // The plan from the preview is handed back, so the deletion works on what was counted.
  await library.deleteCollection(outer, { withRecords: true, plan })
  expect(titlesOf(library.collections)).toEqual(['Other'])
  expect(titlesOf((await library.list()).items)).toEqual(['Kept'])
})

it('knows which games another device has filed or gone on with since they were listed', async () => {
  const library = useLibraryStore()
  const folder = await newFolder('Kept')
  for (const title of ['filed', 'played', 'renamed', 'deleted']) {
    await library.createRecord(game(title))
  }
  const { items } = await library.list({ sort: 'title_asc' })
  // Sorted by title, the four come as deleted, filed, played and renamed, whatever order they were
  // created in.
  const [deleted, filed, played, renamed] = items.map(({ id }) => id)

  // From here on the API is called directly, so the store isn't told and `items` stays as it was
  // listed.
  await gameRecordsApi.delete(deleted)
  await collectionsApi.addItem(folder, filed)
  const root = new MoveTreeNode({ fen: START_FEN })
  root.addChild(new MoveTreeNode({ move: 'h2e2' }, root))
  const ptr = { fen: START_FEN, move: '', flipBoard: false, flipHorizontal: false }
  const content = { v: 2, moveTree: root.serialize(), ptr }
  await gameRecordsApi.update({ id: played, version: 1, content })
  await gameRecordsApi.update({ id: renamed, title: 'new name' })
  // A new title doesn't count as a change here, nor does a deletion. Only the filed game and the
  // one with a further move are reported. Both sides are sorted because the ids are random.
  expect((await library.findChanged(items)).toSorted()).toEqual([filed, played].toSorted())
})

it('reads a collection as it stands after a game has left it', async () => {
  const library = useLibraryStore()
  const collection_id = await newFolder('Openings')
  const [first] = [await library.createRecord(game('a', { collection_id }))]
  await library.createRecord(game('b', { collection_id }))
  // Reading once before the removal matters: a result kept from this call would show "a" again
  // below.
  expect(titlesOf(await library.readingItems(collection_id))).toEqual(['a', 'b'])
  await library.removeFromCollection(collection_id, [first])
  expect(titlesOf(await library.readingItems(collection_id))).toEqual(['b'])
})

it('makes one record of a save that is sent again, and keeps what changed in between', async () => {
  const library = useLibraryStore()
  // Both saves carry the same `client_id`, which makes the second one an update of the first
  // record. It takes the new title and, being private, loses the share token.
  const first = game('First', { client_id: randomUUID(), visibility: 'link', tags: ['cup'] })
  const { id } = await library.createRecord(first)
  const second = { ...first, title: 'Second', visibility: 'private' as const }
  expect(await library.createRecord(second)).toMatchObject({
    id,
    title: 'Second',
    share_token: null,
    tags: ['cup'],
  })
  expect((await library.list()).total).toBe(1)
})

it('says how many records were saved before an import broke off', async () => {
  const library = useLibraryStore()
  // This id belongs to no collection, so the third record is refused after two have been saved.
  const foreign = { collection_id: randomUUID() }
  const records = [...games(2), game('never', foreign)]
  await expect(library.createRecords(records)).rejects.toMatchObject({ saved: 2 })
  // "000" and "001" are there from the broken import and only "002" is new. Duplicates are
  // included in `saved`, hence 3 and not 1.
  expect(await library.createRecords(games(3))).toEqual({ saved: 3, pending: 0, duplicates: 2 })
})

describe('reading', () => {
  it('goes through a long list as far as it is asked', async () => {
    await useLibraryStore().createRecords(games(60))
    const context = listReading('all', { sort: 'title_asc' })
    // Both calls start before any page has arrived. Index 55 needs the second page, and the
    // context ends at page 2, so the two calls together don't load further than needed.
    const both = [ensureReadingIndex(context, 0), ensureReadingIndex(context, 55)]
    expect(await Promise.all(both)).toEqual([true, true])
    expect(context).toMatchObject({ total: 60, hasMore: false, page: 2 })
    expect(titlesOf(context.items)).toEqual(titlesOf(context.items).toSorted())
    // The last index of 60 records is 59, so there is nothing at 60 and nothing more to fetch.
    expect(await ensureReadingIndex(context, 60)).toBe(false)
  })

  it('goes through the collections inside, for their owner and for whom they are shared with', async () => {
    const library = useLibraryStore()
    const outer = await newFolder('Outer')
    const [first, second] = [await newFolder('First', outer), await newFolder('Second', outer)]
    // They are created in the reverse of the expected order. The result must follow the tree: the
    // outer collection's own records first, then "First", then "Second".
    await library.createRecords([
      game('c', { collection_id: second }),
      game('b', { collection_id: first }),
      game('a', { collection_id: outer }),
    ])
    await library.refresh()
    const items = await library.readingItems(outer, true)
    expect(items.map((item) => [item.title, item.collection_title])).toEqual([
      ['a', 'Outer'],
      ['b', 'First'],
      ['c', 'Second'],
    ])

    const asked = { source: 'collection', collectionId: outer, recursive: true, index: 0 } as const
    const spec = { ...asked, query: '', sort: 'title_desc', tag: null }
    expect(await buildReading(spec)).toMatchObject({ sort: 'title_desc', total: 3 })

    // "First" stays private, so the other user gets "a" and "c" but not "b". That user also gets
    // the manual order, although the spec asks for falling titles as it did for the owner.
    for (const id of [outer, second]) await collectionsApi.update({ id, is_public: true })
    useAuthStore().applyLoginResponse(await signUp())
    const shared = await buildReading(spec)
    expect(shared).toMatchObject({ title: 'Outer', sort: 'manual', readonly: true, total: 2 })
    expect(titlesOf(shared.items)).toEqual(['a', 'c'])
  })
})

it('shows nobody what a request of another user brings', async () => {
  const library = useLibraryStore()
  const collectionId = await newFolder('Secret')
  await library.createRecord(game('Secret', { collection_id: collectionId }))
  await library.refresh()
  // The second account is registered beforehand, because waiting for it later would give the
  // requests time to finish.
  const other = await signUp()

  const context = listReading('all')
  // Nothing is awaited between starting these and switching the account, so all of them are still
  // under way when the user changes.
  const requests = [
    library.list(),
    library.list({ collectionId, complete: true }),
    library.readingItems(collectionId),
    library.createRecord(game('Late')),
    ensureReadingIndex(context, 0),
  ]
  // Unlike the requests above, a refresh overtaken by the switch resolves. It must leave the
  // collections empty, though.
  const refreshing = library.refresh()
  useAuthStore().applyLoginResponse(other)
  const outcomes = await Promise.allSettled(requests)
  const message = translate('recordsUi.errors.accountSwitched')
  const refusal = { status: 'rejected', reason: expect.objectContaining({ message }) }
  expect(outcomes).toEqual(requests.map(() => refusal))
  await refreshing
  expect([library.collections, context.items]).toEqual([[], []])

  // The new user's own load has to work after the switch, and must not be mixed up with the one
  // just dropped.
  await library.ensureCollectionsLoaded()
  expect([library.loadedOwner, library.collections]).toEqual([other.user.id, []])
  expect(await library.list()).toEqual({ items: [], total: 0 })
  expect(await collectionSource(collectionId).detail()).toBeNull()
})

describe('with records on the device', () => {
  beforeEach(() => {
    platform.nativeRecordFiles = memoryRecordFiles()
    // `platform` is shared by the whole module, so the device has to be taken away again after
    // each test.
    onTestFinished(() => {
      platform.nativeRecordFiles = null
    })
  })

  it('uploads records with the collections around them, each once', async () => {
    const [library, local] = [useLibraryStore(), useLocalLibraryStore()]
    const outer = await library.createCollection({ title: 'Outer' }, 'local')
    const inner = await library.createCollection({ title: 'Inner', parent_id: outer.id }, 'local')
    await library.createRecords(games(3, { collection_id: inner.id }), 'local')
    await library.refresh()
    const ids = library.records.map(({ id }) => id)
    expect((await library.list({ collectionId: inner.id })).total).toBe(3)

    // The uploads overlap in the last two records. Both report success, yet the server ends up
    // with three records and not five.
    const both = [library.uploadRecords(ids), library.uploadRecords(ids.slice(1))]
    const done = { duplicates: 0, failed: 0, error: null }
    expect(await Promise.all(both)).toMatchObject([done, done])
    await library.refresh()
    expect(library.collections).toMatchObject([
      { title: 'Outer' },
      { title: 'Inner', item_count: 3 },
    ])
    const [{ id: outerId }, { id: innerId, parent_id }] = library.collections
    // The device's id of "Inner" still leads to the collection, now under the id that the server
    // gave it.
    expect([parent_id, library.canonicalId(inner.id)]).toEqual([outerId, innerId])
    const { data: reply } = await gameRecordsApi.list({ collection_id: innerId })
    expect(titlesOf(reply.data?.items ?? []).toSorted()).toEqual(['000', '001', '002'])
    // Uploaded records leave the library's list, while the device store still has them, marked
    // with their `uploaded_id`.
    expect([library.records, local.records.every((record) => record.uploaded_id)]).toEqual([
      [],
      true,
    ])
  })

  it('keeps a record that the user changed while it was uploaded, and brings the change after', async () => {
    const [library, local] = [useLibraryStore(), useLocalLibraryStore()]
    const { id } = await library.createRecord(game('before'), 'local')
    const send = gameRecordsApi.create
    vi.spyOn(gameRecordsApi, 'create').mockImplementationOnce(async (fields) => {
      // The change arrives after the fields were read and before they are sent. The server
      // therefore gets "before" while the device already has "after".
      await local.update({ id, title: 'after' })
      return send(fields)
    })
    const message = translate('recordsUi.errors.recordChangedRetryUpload')
    await expect(library.uploadRecord(id)).rejects.toThrow(message)
    expect(library.pending).toMatchObject([{ id, upload_error: message }])
    // The second attempt must update the record made by the first. A total of 1 shows that no
    // second one was created.
    await library.uploadPending()
    const { data: reply } = await gameRecordsApi.list({})
    expect(reply.data).toMatchObject({ total: 1, items: [{ title: 'after' }] })
  })

  it('brings what changed since an upload whose answer got lost', async () => {
    const [library, local] = [useLibraryStore(), useLocalLibraryStore()]
    const { id } = await library.createRecord(game('before'), 'local')
    const send = gameRecordsApi.batchCreate
    vi.spyOn(gameRecordsApi, 'batchCreate').mockImplementationOnce(async (...records) => {
      // The server does store the record, but the caller sees only the error and counts it as
      // failed. The next upload has to find that record and bring it the new title.
      await send(...records)
      throw new Error('The answer got lost')
    })
    expect(await library.uploadRecords([id])).toMatchObject({ failed: 1 })
    await local.update({ id, title: 'after' })
    await library.uploadRecords([id])
    const { data: reply } = await gameRecordsApi.list({})
    expect(titlesOf(reply.data?.items ?? [])).toEqual(['after'])
  })

  it('lists records as they are now once some turned out to have been filed elsewhere', async () => {
    const library = useLibraryStore()
    await library.createRecord(game('on the device'), 'local')
    await library.createRecord(game('on the server'), 'cloud')
    const folder = await newFolder('Kept')
    const { items } = await library.list()
    // Only the server's record is filed behind the store's back, so the one on the device must not
    // be reported.
    const filed = items.filter(({ title }) => title === 'on the server').map(({ id }) => id)
    await collectionsApi.addItem(folder, filed[0])
    expect(await library.findChanged(items)).toEqual(filed)
    // Listing again after the finding must give fresh records. Old ones would be reported as
    // changed once more.
    expect(await library.findChanged((await library.list()).items)).toEqual([])
  })

  it('keeps a record in its collection when another one takes it in, too', async () => {
    const library = useLibraryStore()
    const shelves = [
      await library.createCollection({ title: 'First' }, 'local'),
      await library.createCollection({ title: 'Second' }, 'local'),
    ]
    const record = await library.createRecord(game('a'), 'local')
    // The same record object, as it came from creation, is passed for both shelves. The second
    // filing must add to the first and not replace it.
    for (const { id } of shelves) await library.addToCollection(id, [record])
    for (const { id } of shelves) {
      expect((await library.list({ collectionId: id })).total).toBe(1)
    }
  })

  it('says how many records found room before the device was full', async () => {
    const files = memoryRecordFiles()
    let room = 2
    platform.nativeRecordFiles = {
      ...files,
      async write(name, value) {
        // Index files don't use up room, because the name is tested first. Of the other writes two
        // pass, with `room` at 2 and 1, and the third finds 0 and fails, so `saved` is 2.
        if (!name.includes('index') && room-- === 0) throw new Error('full')
        return files.write(name, value)
      },
    }
    const importing = useLibraryStore().createRecords(games(3), 'local')
    await expect(importing).rejects.toMatchObject({ saved: 2 })
  })

  it('spares a record of the server that a collection of the device holds', async () => {
    const library = useLibraryStore()
    const shelf = await library.createCollection({ title: 'Shelf' }, 'local')
    const folder = await library.createCollection({ title: 'Folder' }, 'cloud')
    await library.createRecords(games(2, { collection_id: folder.id }))
    const { items } = await library.list({ collectionId: folder.id })
    // A record of the server is put on a shelf that exists only on the device. The preview must
    // take this into account: of the folder's two records one may go and one is kept.
    await library.addToCollection(shelf.id, [items[0]])

    const { plan, ...counts } = await library.deleteCollectionPreview(folder.id)
    expect(counts).toEqual({ collections: 1, records: 1, kept: 1 })
    await library.deleteCollection(folder.id, { withRecords: true, plan })
    expect(titlesOf(library.collections)).toEqual(['Shelf'])
    // "000" is still on the shelf after its folder is gone, and it is the one record left in the
    // whole library.
    expect(titlesOf((await library.list({ collectionId: shelf.id })).items)).toEqual(['000'])
    expect((await library.list()).total).toBe(1)
  })
})
