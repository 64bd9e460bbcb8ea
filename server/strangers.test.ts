/*
 * Runs one test server and plays the accounts against each other over HTTP: an owner, signed up
 * once and shared by the tests, and others who sign up inside a test. The first test fills the
 * owner's account with a marker text, sends each request that requests() builds, without a token
 * and then as a stranger, and compares what the owner sees before and after. The other two cover
 * sharing by link and filing into collections, with games of their own, so they don't need what
 * the first test leaves behind.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { START_FEN } from '@/core/board/position'
import { PASSWORD, TestServer, type TestUser } from '../tests/support/testServer'

/** Stands in everything that the owner keeps, so that any leak shows. */
const SECRET = 'owner secret'

let server: TestServer
let owner: TestUser

// The owner can only sign up once the server runs, so the two steps wait for each other.
beforeAll(async () => {
  server = await TestServer.start()
  owner = await server.signUp()
})

afterAll(() => server.stop())

/**
 * The marker sits in a comment inside the move tree, so a leak of the moves shows even where title
 * and description are left out. The requests that create or update games send this content too, so
 * an answer that echoes it fails the same check.
 */
const content = {
  v: 2,
  moveTree: `[DhtmlXQ_fen]${START_FEN}[/DhtmlXQ_fen][DhtmlXQ_comment0]${SECRET}[/DhtmlXQ_comment0]`,
  ptr: { fen: START_FEN, move: '', flipBoard: false, flipHorizontal: false },
}

/** Every request of a signed-in client that names something by its id. */
function requests(record: string, collection: string, view: string) {
  const records = { game_record_ids: [record], collection_id: collection }
  const item = { game_record_id: record, collection_id: collection }
  // The paths must be spelled as server.endpoints() gives them, since the first test compares the
  // two. "satisfies" checks the shape but keeps each path as a key of the type, which lets the
  // last test look up a body by its path.
  return {
    get: {
      '/collections/detail': { id: collection },
      '/collections/items-index': { id: collection },
      '/collections/delete-preview': { id: collection },
      '/collections/my': { parent_id: collection },
      '/collections/official': { parent_id: collection },
      '/collections/shared': { token: collection },
      '/game-records/detail': { id: record },
      '/game-records/list': { collection_id: collection },
      '/game-records/shared': { token: record },
      '/game-records/sync': { since: new Date(0).toISOString() },
      '/recent/list': {},
      '/study/due': { collection_id: collection, mode: 'all' },
      '/study/summary': { collection_id: collection },
      '/users/me': {},
    },
    post: {
      '/collections/add-item': item,
      '/collections/batch-add-items': records,
      '/collections/batch-remove-items': records,
      '/collections/create': { title: 'mine', parent_id: collection },
      '/collections/delete': { id: collection, delete_records: true },
      '/collections/fork-collection': { collection_id: collection },
      '/collections/fork-record': { game_record_id: record },
      '/collections/move-item': {
        game_record_id: record,
        from_collection_id: collection,
        to_collection_id: collection,
      },
      '/collections/remove-item': item,
      '/collections/reorder-items': { collection_id: collection, item_ids: [record] },
      '/collections/reorder-records': {
        collection_id: collection,
        record_ids: [record],
        expected_updated_at: new Date().toISOString(),
      },
      '/collections/set-item-collections': { game_record_id: record, collection_ids: [collection] },
      '/collections/update': { id: collection, title: 'taken', is_public: true },
      '/game-records/batch-create': { records: [{ content }], collection_id: collection },
      '/game-records/batch-delete': { ids: [record] },
      '/game-records/batch-detail': { ids: [record] },
      '/game-records/batch-export': { ids: [record] },
      '/game-records/create': { content, collection_id: collection },
      '/game-records/delete': { id: record },
      '/game-records/memberships': { ids: [record] },
      '/game-records/update': { id: record, title: 'taken', visibility: 'link', content },
      '/recent/clear': {},
      '/recent/delete': { id: view },
      '/recent/touch': { record_id: record },
      '/study/answer': { record_id: record, correct: true },
      '/users/delete-account': { method: 'password', password: PASSWORD },
    },
  } satisfies Record<string, Record<string, object>>
}

/** They take no id of anybody's rows; the user is who the token says. */
const WITHOUT_IDS =
  /^\/(?:auth|users|skins|health|client|client-events|feedback|board_recognition|chessdb\.php)(?:\/|$)/

/**
 * Reads the account through the owner's own requests, so a change counts when the owner would see
 * it. The time of the sync is blanked, as two readings may differ in it without any change to the
 * data.
 */
async function ownerState() {
  const paths = ['/collections/my', '/game-records/sync', '/recent/list', '/users/me']
  const answers = await Promise.all(paths.map((path) => owner.get<object>(path)))
  return answers.map(({ data }) => ({ ...data, synced_at: null }))
}

it('keeps strangers from reading and changing what an account holds', async () => {
  const named = { title: SECRET, description: SECRET, tags: [SECRET], kind: 'position', content }
  // The kind after the spread replaces 'position' from the shared fields; the game below keeps it
  // and so becomes a study card.
  const { data: collection } = await owner.post<{ id: string }>('/collections/create', {
    ...named,
    kind: 'study',
  })
  const { data: record } = await owner.post<{ id: string }>('/game-records/create', {
    ...named,
    collection_id: collection.id,
  })
  // This puts the game into the owner's recent list, which yields the id that '/recent/delete' is
  // tried with.
  await owner.post('/recent/touch', { record_id: record.id })
  const { data: recent } = await owner.get<{ items: { id: string }[] }>('/recent/list')
  const before = await ownerState()
  // Without the marker in this state, the comparison at the end could pass on an empty account.
  expect(JSON.stringify(before)).toContain(SECRET)

  const { get, post } = requests(record.id, collection.id, recent.items[0].id)
  const known = new Set([...Object.keys(get), ...Object.keys(post)])
  // A route that is neither listed in requests() nor matched by WITHOUT_IDS fails the test here.
  // Whoever adds one has to decide which of the two it belongs to.
  const unknown = server.endpoints().filter((path) => !known.has(path) && !WITHOUT_IDS.test(path))
  expect(unknown).toEqual([])

  const stranger = await server.signUp()
  // Empty headers stand for a visitor without a token; the second round carries a valid token of
  // another account.
  for (const headers of [{}, stranger.headers]) {
    const answers = [
      ...Object.entries(get).map(([path, query]) =>
        server.ask(`${path}?${new URLSearchParams(query)}`, { headers }),
      ),
      ...Object.entries(post).map(([path, body]) => server.ask(path, { headers, body })),
    ]
    for (const answer of await Promise.all(answers)) {
      // A refusal may come with status 200 and a code in the body, so the status alone doesn't
      // show that a request was turned down. It does rule out a wrong path or a crash, which would
      // otherwise look like a refusal.
      expect([200, 401]).toContain(answer.status)
      expect(JSON.stringify(answer)).not.toContain(SECRET)
    }
  }
  expect(await ownerState()).toEqual(before)
})

it('opens to others exactly what its owner shares, for as long as it is shared', async () => {
  const reader = await server.signUp()
  const { data: record } = await owner.post<{ id: string }>('/game-records/create', { content })
  // Sets who may see the game and hands back the answer, whose token is needed for the link.
  const share = (visibility: string) =>
    owner.post<{ share_token: string | null }>('/game-records/update', {
      id: record.id,
      visibility,
    })
  const { data: link } = await share('link')
  const shared = `/game-records/shared?token=${link.share_token}`
  // Asked without any token of an account: the link alone has to be enough.
  expect(await server.ask(shared)).toMatchObject({ code: 0, data: { is_owner: false, content } })
  const copy = await reader.post<{ id: string }>('/collections/fork-record', {
    game_record_id: record.id,
  })
  expect(copy).toMatchObject({ code: 0, data: { is_owner: true, source_record_id: record.id } })
  // Whoever sees the copy doesn't learn where to read the game itself.
  const { id } = copy.data
  // The copy is made public so that the next request, again without an account, can read it and be
  // searched for the id of the source.
  await reader.post('/game-records/update', { id, visibility: 'public' })
  const seen = await server.ask(`/game-records/detail?id=${id}`)
  expect(seen).toMatchObject({ code: 0, data: { content } })
  expect(JSON.stringify(seen)).not.toContain(record.id)

  // Withdrawing has to end both ways in: the link handed out before, and the id, even for the
  // reader who made a copy while the game was shared.
  await share('private')
  expect(await server.ask(shared)).toMatchObject({ code: 1 })
  expect(await reader.get(`/game-records/detail?id=${record.id}`)).toMatchObject({ code: 1 })
})

it('lets nobody take a foreign game into an own collection, or see where it is filed', async () => {
  const { data: folder } = await owner.post<{ id: string }>('/collections/create', { title: 'a' })
  const { data: record } = await owner.post<{ id: string }>('/game-records/create', {
    title: SECRET,
    content,
    collection_id: folder.id,
  })
  const stranger = await server.signUp()
  const { data: shelf } = await stranger.post<{ id: string }>('/collections/create', { title: 'b' })
  // The game is the owner's but the collection is the stranger's, so a refusal can't come from the
  // collection. The third id only fills '/recent/delete', which isn't sent here.
  const { post } = requests(record.id, shelf.id, shelf.id)
  const filing = [
    '/collections/add-item',
    '/collections/batch-add-items',
    '/collections/move-item',
    '/collections/set-item-collections',
  ] as const
  // The answers aren't looked at; what counts is that the stranger's collection is still empty
  // afterwards.
  for (const path of filing) await stranger.post(path, post[path])
  expect(await stranger.get(`/collections/detail?id=${shelf.id}`)).toMatchObject({
    data: { total: 0 },
  })
  const filed = await stranger.post('/game-records/memberships', { ids: [record.id] })
  // A foreign id is left out of the answer rather than reported, and the counts stay empty too.
  expect(filed.data).toEqual({ items: {}, move_counts: {} })
})
