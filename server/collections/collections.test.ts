/*
 * Tests collections through the requests a client would send, against one server started for all
 * tests here. Before each test a new user signs up, so libraries begin empty although the database
 * is shared. The helpers act as whoever `user` holds at the moment, and some tests put another
 * person there. Direct SQL appears where a request could not easily bring about the state, such as
 * very large texts.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { START_FEN } from '@/core/board/position'
import type { GameRecord } from '@/core/records/gameRecord'
import { sql } from '../database/sql'
import { featuredCollections } from '../featured/featuredCollections'
import { publishFeatured } from '../featured/publishFeatured'
import { PASSWORD, TestServer, type TestUser } from '../../tests/support/testServer'
import type { PresentedCollection } from './collectionRows'

let server: TestServer
let user: TestUser

beforeAll(async () => {
  server = await TestServer.start()
})

beforeEach(async () => {
  user = await server.signUp()
})

afterAll(() => server.stop())

async function createCollection(fields: object): Promise<string> {
  const body = { title: 'collection', ...fields }
  return (await user.post<{ id: string }>('/collections/create', body)).data.id
}

/**
 * The first collection is named when the record is created, the others are added one by one. With
 * no collection the record is left uncategorized.
 */
async function createRecord(title: string, ...collectionIds: string[]): Promise<string> {
  const ptr = { fen: START_FEN, move: '', flipBoard: false, flipHorizontal: false }
  const content = { v: 2, moveTree: `[DhtmlXQ_fen]${START_FEN}[/DhtmlXQ_fen]`, ptr }
  const body = { title, content, collection_id: collectionIds[0] }
  const { data } = await user.post<{ id: string }>('/game-records/create', body)
  for (const collection_id of collectionIds.slice(1)) {
    await user.post('/collections/add-item', { collection_id, game_record_id: data.id })
  }
  return data.id
}

async function readCollections(): Promise<PresentedCollection[]> {
  return (await user.get<PresentedCollection[]>('/collections/my')).data
}

async function readTitles(query: string): Promise<string[]> {
  const path = `/game-records/list?${query}`
  const { data } = await user.get<{ items: GameRecord[] }>(path)
  return data.items.map((record) => record.title)
}

it('lists every collection, however much they hold together', async () => {
  expect(await readCollections()).toEqual([])
  const titles = Array.from({ length: 12 }, (_, place) => `book ${place}`)
  // Twelve prefaces of 190,000 characters make 2,280,000 in one reply, which must still arrive
  // whole and in the order of creation.
  const meta = { preface: 'x'.repeat(190_000) }
  for (const title of titles) await createCollection({ title, meta })
  expect((await readCollections()).map((collection) => collection.title)).toEqual(titles)
})

it('lists what lies in a collection without the prefaces', async () => {
  const parent_id = await createCollection({})
  const preface = 'x'.repeat(50_000)
  // The long text is put in both the description and `meta`, 100,000 characters together, because
  // a list has to shorten each of them in its own way.
  await createCollection({ title: 'chapter', parent_id, description: preface, meta: { preface } })
  const { data } = await user.get<object>(`/collections/detail?id=${parent_id}`)
  expect(data).toMatchObject({ children: [{ title: 'chapter', description: 'x'.repeat(200) }] })
  // 200 characters of description and an empty `meta` fit well below this; either text in full
  // would exceed it tenfold.
  expect(JSON.stringify(data).length).toBeLessThan(5000)
})

it('moves what lies inside one level up when a collection alone is deleted', async () => {
  const top = await createCollection({})
  const middle = await createCollection({ parent_id: top })
  const inner = await createCollection({ parent_id: middle })
  await createRecord('game', middle)
  await user.post('/collections/delete', { id: middle })
  // `inner` has taken the place of `middle` under `top`, and the game, which lay in `middle`
  // alone, is kept without a collection.
  expect(await readCollections()).toMatchObject([{ id: top }, { id: inner, parent_id: top }])
  expect(await readTitles('uncategorized=true')).toEqual(['game'])
})

it('deletes with a tree of collections the records that nothing else holds', async () => {
  const top = await createCollection({})
  const inner = await createCollection({ parent_id: top })
  const other = await createCollection({})
  // Lies twice within the tree but must be counted and deleted once.
  await createRecord('in both', top, inner)
  await createRecord('inner', inner)
  await createRecord('held elsewhere', inner, other)
  await createRecord('free')

  const preview = await user.get(`/collections/delete-preview?id=${top}`)
  // The two collections are `top` and `inner`, the two records "in both" and "inner". "held
  // elsewhere" is the one kept, because `other` holds it too; "free" lies outside the tree and is
  // not counted.
  expect(preview.data).toMatchObject({ collections: 2, records: 2, kept: 1 })
  const deletion = await user.post('/collections/delete', { id: top, delete_records: true })
  expect(deletion.data).toEqual({ records: 2 })
  expect(await readTitles('sort=title_asc')).toEqual(['free', 'held elsewhere'])
  expect(await readCollections()).toMatchObject([{ id: other, item_count: 1 }])
})

it('deletes no other games than those that were agreed on, were they as many', async () => {
  const id = await createCollection({})
  const agreed = await createRecord('agreed on', id)
  const other = await createRecord('other')
  const path = `/collections/delete-preview?id=${id}`
  const { plan } = (await user.get<{ plan: string }>(path)).data
  // Swaps the one game for another, so the number to delete is still 1 and just the plan can
  // reveal the difference.
  await user.post('/collections/remove-item', { collection_id: id, game_record_id: agreed })
  await user.post('/collections/add-item', { collection_id: id, game_record_id: other })
  const remove = () => user.post('/collections/delete', { id, delete_records: true, plan })
  expect(await remove()).toMatchObject({ code: 1, msg: expect.stringMatching('changed') })

  // Puts the first state back. The same plan is valid again, so it depends on what would be
  // deleted and not on how often the collection was changed.
  await user.post('/collections/add-item', { collection_id: id, game_record_id: agreed })
  await user.post('/collections/remove-item', { collection_id: id, game_record_id: other })
  expect(await remove()).toMatchObject({ code: 0, data: { records: 1 } })
  expect(await readTitles('')).toEqual(['other'])
})

it.each([
  ['their collection', '/collections/delete', 5],
  ['the choice of all', '/game-records/batch-delete', 3],
  ['their account', '/users/delete-account', 6],
])(
  'deletes very large texts with %s step by step, so that the log stays short',
  async (_, path, steps) => {
    const id = await createCollection({})
    await createCollection({ parent_id: id })
    const ids = [await createRecord('first', id), await createRecord('second', id)]
    ids.push(await createRecord('third', id))
    // Postgres would otherwise compress ten million equal letters to a fraction of their size, and
    // the texts would no longer be large in storage.
    await server.database.script(`
    ALTER TABLE record_contents ALTER content SET STORAGE EXTERNAL;
    ALTER TABLE collections ALTER meta SET STORAGE EXTERNAL`)
    const large = sql`repeat('x', 10000000)`
    const owner = user.signIn.user.id
    await server.database.rows(
      sql`UPDATE record_contents SET content = ${large} WHERE record_id = ANY(${ids}::uuid[])`,
    )
    await server.database.rows(
      sql`UPDATE collections SET meta = ${large} WHERE owner_id = ${owner}`,
    )

    // Set up after the preparations, so their transactions are not counted. The spy still calls
    // the real method.
    const step = vi.spyOn(server.database, 'transaction')
    const proof = { method: 'password', password: PASSWORD }
    // One body serves all three paths, each of which takes the fields it knows: `ids` for the
    // chosen records, `id` for the collection, the proof for the account.
    expect(await user.post(path, { id, ids, delete_records: true, ...proof })).toHaveProperty(
      'code',
      0,
    )
    // Three records and two collections carry a large text. The records alone take 3 transactions,
    // with the collections it is 5, and the whole account takes 6.
    expect(step).toHaveBeenCalledTimes(steps)
    // The server is shared, so a spy left in place would go on counting in later tests.
    step.mockRestore()
    // Asks the database itself, since in the last case the user who could ask has been deleted.
    const left = sql`SELECT id FROM records WHERE owner_id = ${owner}`
    expect(await server.database.rows(left)).toEqual([])
  },
)

it('keeps what another device brings and moves away while a large collection is deleted', async () => {
  const id = await createCollection({})
  const [inner, other] = [await createCollection({ parent_id: id }), await createCollection({})]
  const large = await createRecord('large', id, inner)
  await createRecord('deleted', id)
  const filed = await createRecord('filed elsewhere', id)
  const sorted = await createRecord('sorted into a new collection', id)
  await createRecord('in a collection that was moved away', inner)
  // Large enough that the deletion does not end with its first transaction, which gives the other
  // device a moment in between.
  await server.database.rows(
    sql`UPDATE record_contents SET content = repeat('x', 20000000) WHERE record_id = ${large}`,
  )

  const { transaction } = server.database
  // Replaces just the next transaction, the first of the deletion. It lets that one commit, then
  // acts as the other device before the deletion can go on. The requests sent meanwhile open
  // transactions too, and these run as usual because the replacement is already used up.
  vi.spyOn(server.database, 'transaction').mockImplementationOnce(async (work) => {
    const result = await transaction(work)
    const added = await createCollection({ parent_id: id })
    await createRecord('new', id)
    const filing = { collection_id: other, game_record_id: filed }
    await user.post('/collections/add-item', filing)
    const sorting = { from_collection_id: id, to_collection_id: added, game_record_id: sorted }
    await user.post('/collections/move-item', sorting)
    await user.post('/collections/update', { id: inner, parent_id: other })
    return result
  })
  const deletion = await user.post('/collections/delete', { id, delete_records: true })
  // Of the five records that were there at the start, "large" and "deleted" go. The others were
  // filed, sorted or moved away in time, and "new" was not there when the deletion began.
  expect(deletion.data).toEqual({ records: 2 })
  expect(await readTitles('sort=title_asc')).toEqual([
    'filed elsewhere',
    'in a collection that was moved away',
    'new',
    'sorted into a new collection',
  ])
  // `inner`, `other` and the collection added meanwhile remain; of four, just the deleted one is
  // missing.
  expect(await readCollections()).toHaveLength(3)
})

it('refuses a tree that closes a circle or grows too deep', async () => {
  const chain = [await createCollection({})]
  // Starts at 2 because the chain already holds its top. At the end it is 12 levels deep, the most
  // that is allowed.
  for (let level = 2; level <= 12; level++) {
    chain.push(await createCollection({ parent_id: chain.at(-1) }))
  }
  const move = (id: string | undefined, parent_id: string | undefined) =>
    user.post('/collections/update', { id, parent_id })
  const single = await createCollection({})
  // Below the twelfth level `single` would be the thirteenth.
  expect(await move(single, chain.at(-1))).toMatchObject({
    code: 1,
    msg: expect.stringMatching('12'),
  })
  // The moved collection brings its whole tree along: one level for `single` and 12 below it make
  // 13.
  expect(await move(chain[0], single)).toMatchObject({ code: 1, msg: expect.stringMatching('12') })
  // `chain[1]` lies inside `chain[0]`, so this move would close a circle.
  expect(await move(chain[0], chain[1])).toMatchObject({
    code: 1,
    msg: expect.stringMatching('itself'),
  })
  // `chain[3]` is the fourth level, so `single` becomes the fifth and is accepted.
  expect(await move(single, chain[3])).toMatchObject({ code: 0 })
})

it('keeps the manual order, and refuses one that was made for another list', async () => {
  const id = await createCollection({})
  const ids = [
    await createRecord('a', id),
    await createRecord('b', id),
    await createRecord('c', id),
  ]
  const reorder = async (record_ids: string[], expected_updated_at: string) =>
    await user.post('/collections/reorder-records', {
      collection_id: id,
      record_ids,
      expected_updated_at,
    })
  const [{ created_at, updated_at }] = await readCollections()
  // The home of the library shows first what has changed last.
  expect(updated_at > created_at).toBe(true)
  // Names two of the three records, so it is no order of the whole list and is refused although
  // the time is right.
  expect(await reorder(ids.slice(1), updated_at)).toMatchObject({ code: 1 })
  expect(await reorder(ids.toReversed(), updated_at)).toMatchObject({ code: 0 })
  // The order accepted just before has moved `updated_at` on, so the same time is now out of date.
  expect(await reorder(ids, updated_at)).toMatchObject({
    code: 1,
    msg: expect.stringMatching('changed'),
  })
  // A record filed after the sorting goes to the end and leaves the chosen order as it is.
  await createRecord('d', id)

  expect(await readTitles(`collection_id=${id}`)).toEqual(['c', 'b', 'a', 'd'])
  // Has to agree with the paged list above, as readers step through the collection by this index.
  const index = await user.get(`/collections/items-index?id=${id}&owner_only=true&sort=manual`)
  expect(index.data).toMatchObject({
    truncated: false,
    owner_only: true,
    sort: 'manual',
    items: [{ title: 'c' }, { title: 'b' }, { title: 'a' }, { title: 'd' }],
  })
})

it('leaves a record in its notebook when other folders are chosen for it', async () => {
  const notebook = await createCollection({ kind: 'study' })
  const [from, to] = [await createCollection({}), await createCollection({})]
  const record = await createRecord('card', notebook, from)
  await user.post('/collections/set-item-collections', {
    game_record_id: record,
    collection_ids: [to],
  })
  const { data } = await user.get<GameRecord>(`/game-records/detail?id=${record}`)
  // `to` has taken the place of `from`, while the notebook stays although the request did not name
  // it.
  expect(data.collection_ids).toEqual([notebook, to])
})

it('remembers where a collection was read, until the collection is gone', async () => {
  const collection = await createCollection({})
  const record = await createRecord('game', collection)
  await user.post('/recent/touch', { record_id: record })
  // Index 0 is a real place, the first record, and must come back as 0 instead of counting as no
  // place.
  await user.post('/recent/touch', {
    collection_id: collection,
    resume_index: 0,
    resume_record_id: record,
  })
  const list = async () => (await user.get<{ items: object[] }>('/recent/list')).data.items
  // Touched last, the collection comes first.
  expect(await list()).toMatchObject([
    { type: 'collection', resume_index: 0, collection: { id: collection, item_count: 1 } },
    { type: 'record', record: { id: record, title: 'game' } },
  ])
  await user.post('/collections/delete', { id: collection })
  // Just the entry of the collection goes; the game was read on its own too and keeps its entry.
  expect(await list()).toMatchObject([{ type: 'record' }])
})

it('shows a shared collection to whoever has its link, who may copy it', async () => {
  const id = await createCollection({ title: 'shared' })
  await createRecord('game', id)
  const { data } = await user.post<PresentedCollection>('/collections/update', {
    id,
    is_public: true,
  })
  // `server.ask` sends no sign-in, so the token alone opens the collection.
  const shared = await server.ask(`/collections/shared?token=${data.share_token}`)
  expect(shared.data).toMatchObject({ title: 'shared', total: 1, items: [{ title: 'game' }] })

  const owner = user
  // From here `readTitles` asks as the second person; `owner` still holds the first.
  user = await server.signUp()
  const copy = await user.post<{ id: string }>('/collections/fork-collection', {
    collection_id: id,
  })
  expect(await readTitles(`collection_id=${copy.data.id}`)).toEqual(['game'])
  await owner.post('/collections/update', { id, is_public: false })
  expect(await user.get(`/collections/detail?id=${id}`)).toMatchObject({ code: 1 })
  // The copy belongs to the reader, so it stays after the owner has closed the original.
  expect(await readTitles('')).toEqual(['game'])
})

it('opens with a link what lies inside, once its owner was asked about that', async () => {
  const top = await createCollection({ title: 'top' })
  const middle = await createCollection({ title: 'middle', parent_id: top })
  const inner = await createCollection({ title: 'inner', parent_id: middle })
  const other = await createCollection({ title: 'other' })
  const [game, private_] = [await createRecord('game', inner), await createRecord('private', other)]
  const share = async (fields: object) => {
    const { data } = await user.post<PresentedCollection>('/collections/update', {
      id: top,
      ...fields,
    })
    return server.ask<{ children: object[] }>(`/collections/shared?token=${data.share_token}`)
  }
  // Answers in a fixed order: `middle`, `inner`, `other`, the game in `inner`, the game in
  // `other`. `top` is not among them, as it is opened through its own link.
  const openToStrangers = async () => {
    const paths = [middle, inner, other].map((id) => `/collections/detail?id=${id}`)
    paths.push(...[game, private_].map((id) => `/game-records/detail?id=${id}`))
    const answers = await Promise.all(paths.map((path) => server.ask(path)))
    return answers.map(({ code }) => code === 0)
  }

  // As it was shared before that question came up.
  expect((await share({ is_public: true })).data.children).toEqual([])
  expect(await openToStrangers()).toEqual([false, false, false, false, false])
  const shared = await share({ is_public: true, shares_inner: true })
  expect(shared.data.children).toMatchObject([{ title: 'middle', children_count: 1 }])
  // `middle`, `inner` and the game in `inner` lie below `top` and open with it. `other` and its
  // game stay closed.
  expect(await openToStrangers()).toEqual([true, true, false, true, false])

  // Moved out of the shared tree, `inner` closes again together with its game, while `middle`
  // stays open.
  await user.post('/collections/update', { id: inner, parent_id: other })
  expect(await openToStrangers()).toEqual([true, false, false, false, false])
  await share({ is_public: false })
  expect(await openToStrangers()).toEqual([false, false, false, false, false])
  // Sharing anew does not bring back the earlier consent: `shares_inner` was dropped when sharing
  // ended, so what lies inside stays closed until it is asked for again.
  await share({ is_public: true })
  expect(await openToStrangers()).toEqual([false, false, false, false, false])
})

it('copies a shared game once for who asks again, until the copy or the game has changed', async () => {
  const id = await createRecord('Final')
  const change = async (owner: TestUser, record: string) => {
    // Of a change within the same millisecond the times tell nothing.
    await sleep(5)
    await owner.post('/game-records/update', { id: record, visibility: 'link', title: 'new' })
  }
  // Also sets the visibility to `link`, without which the reader could not reach the game.
  await change(user, id)
  const reader = await server.signUp()
  const copy = async () => {
    const body = { game_record_id: id }
    return (await reader.post<GameRecord>('/collections/fork-record', body)).data.id
  }
  const copies = [await copy(), await copy()]
  await change(reader, copies[0])
  copies.push(await copy(), await copy())
  await change(user, id)
  copies.push(await copy())
  // Each number is the place where that copy's id first appeared. Asking twice gives 0, 0; after
  // the reader changed the copy a new one is made and found again, 2, 2; after the owner changed
  // the game another is made, 4.
  expect(copies.map((made) => copies.indexOf(made))).toEqual([0, 0, 2, 2, 4])
})

it('copies a shared collection once for who asks again, until something in one of them has changed', async () => {
  const shared = await createCollection({ title: 'shared' })
  // Holds the very same records as `shared`, to show that a copy is known by its collection and
  // not by the games in it.
  const withSameGames = await createCollection({ title: 'shared, too' })
  for (const title of ['first', 'second']) {
    const game_record_id = await createRecord(title, shared)
    await user.post('/collections/add-item', { collection_id: withSameGames, game_record_id })
  }
  for (const id of [shared, withSameGames]) {
    await user.post('/collections/update', { id, is_public: true })
  }
  const reader = await server.signUp()
  const copy = async (collection_id = shared) => {
    const body = { collection_id }
    return (await reader.post<{ id: string }>('/collections/fork-collection', body)).data.id
  }
  const change = async (owner: TestUser, collectionId: string) => {
    const path = `/game-records/list?collection_id=${collectionId}`
    // Changes a game inside and not the collection itself, which has to count as a change as well.
    const [{ id }] = (await owner.get<{ items: GameRecord[] }>(path)).data.items
    // Of a change within the same millisecond the times tell nothing.
    await sleep(5)
    await owner.post('/game-records/update', { id, title: 'new' })
  }
  const copies = [await copy(), await copy()]
  await change(reader, copies[0])
  copies.push(await copy(), await copy())
  await change(user, shared)
  copies.push(await copy())
  await sleep(5)
  // This time just the title of the copy changes, and its games stay as they were.
  await reader.post('/collections/update', { id: copies[4], title: 'mine' })
  copies.push(await copy(), await copy(withSameGames))
  // Read as above: 0, 0 for the repeated request, 2, 2 after a game in the copy changed, 4 after
  // one in the original did. 5 follows the renamed copy, and 6 is the other collection, which must
  // not be answered with a copy of the first.
  expect(copies.map((made) => copies.indexOf(made))).toEqual([0, 0, 2, 2, 4, 5, 6])
})

it('offers featured games to strangers, under the same address after every start', async () => {
  const official = async () =>
    (await server.ask<{ items: PresentedCollection[] }>('/collections/official')).data.items
  await publishFeatured(server.database)
  const before = await official()
  // As a new release does.
  await server.database.rows(sql`DELETE FROM featured_edition`)
  await publishFeatured(server.database)
  // Compares whole collections, ids included, so links to them keep working after they are
  // published again.
  expect(await official()).toEqual(before)
  expect(before).toHaveLength(featuredCollections.length)
  // The second featured collection is the one used for chapters, which are published as its
  // children.
  const [first, withChapters] = before

  const detail = await server.ask(`/collections/detail?id=${first.id}`)
  expect(detail.data).toMatchObject({
    collection: { type: 'official', title: featuredCollections[0].title },
    is_owner: false,
    breadcrumb: [{ id: first.id }],
    items: featuredCollections[0].games.map(({ title }) => ({ title })),
  })
  const { data } = await server.ask<{ children: PresentedCollection[] }>(
    `/collections/detail?id=${withChapters.id}`,
  )
  expect(data.children.map(({ title }) => title)).toEqual(
    featuredCollections[1].chapters?.map(({ title }) => title),
  )
})

it('answers every request when records are filed, read and deleted at the same moment', async () => {
  const collection_id = await createCollection({})
  // The records are there before the race starts, so that filing, reading and deleting meet on the
  // same rows: 40 records with 3 requests each, 120 at once.
  const ids = await Promise.all(Array.from({ length: 40 }, () => createRecord('game')))
  // They meet in an outside database only; the embedded one takes one after another.
  const answers = await Promise.all(
    ids.flatMap((id) => [
      user.post('/collections/add-item', { collection_id, game_record_id: id }),
      user.post('/recent/touch', { record_id: id }),
      user.post('/game-records/delete', { id }),
    ]),
  )
  // Looks at the HTTP status alone, because the order in which the three requests for a record
  // take effect is not fixed. One that finds its record gone may be refused in the body, but must
  // not fail as a server error.
  expect(new Set(answers.map((answer) => answer.status))).toEqual(new Set([200]))
})
