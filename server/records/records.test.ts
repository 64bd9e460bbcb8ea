/*
 * Runs the record, collection and study endpoints against a started test server with a real
 * database. Most tests create games through the API and check the replies; some first alter rows
 * by SQL, to reach states that requests can't easily produce, such as other dates, lost versions
 * or old hashes. One server and one user are shared by the whole run, so tests that depend on the
 * exact contents of a library sign up an owner of their own.
 */
import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest'
import { START_FEN } from '@/core/board/position'
import type { GameRecord } from '@/core/records/gameRecord'
import { migrate } from '../database/migrate'
import { sql } from '../database/sql'
import { TestServer, TestUser } from '../../tests/support/testServer'

let server: TestServer
let user: TestUser

beforeAll(async () => {
  server = await TestServer.start()
  user = await server.signUp()
})

afterAll(() => server.stop())

/**
 * One move, from column 7 to column 4 on row 7: the right cannon goes to the centre.
 */
const CANNON_OPENING = '7747'

/**
 * The pointer stays at the start position whatever the moves are, so a cover that shows the moved
 * cannon must come from the end of the main line.
 */
function contentOf(digits: string, comment = '') {
  return {
    v: 2,
    moveTree: `[DhtmlXQ_fen]${START_FEN}[/DhtmlXQ_fen][DhtmlXQ_movelist]${digits}[/DhtmlXQ_movelist][DhtmlXQ_comment0]${comment}[/DhtmlXQ_comment0]`,
    ptr: { fen: START_FEN, move: '', flipBoard: false, flipHorizontal: false },
  }
}

/**
 * `fields` may replace the content too, as it is spread last. Only `data` is returned, so tests of
 * a refusal post by themselves.
 */
async function create(fields: object = {}, owner = user): Promise<GameRecord> {
  const body = { content: contentOf(CANNON_OPENING), ...fields }
  return (await owner.post<GameRecord>('/game-records/create', body)).data
}

const listTitles = async (query: string, owner = user) => {
  const path = `/game-records/list?${query}`
  const { data } = await owner.get<{ items: GameRecord[]; total: number }>(path)
  return { titles: data.items.map((record) => record.title), total: data.total }
}

/** So large that the server reads the game apart from other requests. */
const LONG_COMMENT = '炮'.repeat(600_000)

it.each([
  ['small', ''],
  ['large', LONG_COMMENT],
])('gives back a %s game as it was, and shows its length and end in lists', async (_, more) => {
  const comment = `\0 \ud800 ，${more}`
  // Awkward on purpose: a NUL, half a surrogate pair, unusual keys and a number that JSON writes
  // as `1e+21`. The comparison below is of text, so a change in the order of keys would fail it as
  // well.
  const content = { ...contentOf(CANNON_OPENING, comment), z: 1, a: { 9: [], '-1': 1e21 } }
  const { id } = await create({ content, title: 'a\0b' })
  const { data } = await user.get<GameRecord>(`/game-records/detail?id=${id}`)
  expect(JSON.stringify(data.content)).toBe(JSON.stringify(content))
  // The NUL is dropped from the title, a plain text column, while the game keeps its own as an
  // escape within the JSON.
  expect(data).toMatchObject({ title: 'ab', move_count: 1, version: 1 })
  // The cannon's row changes from `1C5C1` to `1C2C4`.
  expect(data.cover_fen).toContain('1C2C4')
})

it('hands out large games a few at a time, so that a library of them can be exported', async () => {
  const ids = [(await create()).id, (await create()).id, (await create()).id]
  // Trailing spaces make each game 9 MB larger and leave it valid JSON.
  await server.database.rows(
    sql`UPDATE record_contents SET content = content || repeat(' ', 9000000)
        WHERE record_id = ANY(${ids}::uuid[])`,
  )
  const exported = async (wanted: string[]) => {
    const path = '/game-records/batch-export'
    const { data } = await user.post<{ records: GameRecord[] }>(path, { ids: wanted })
    return data.records.map((record) => record.id)
  }
  // Two games fit into one reply and the third doesn't; the client gets it by asking again for
  // what is missing.
  expect(await exported(ids)).toEqual(ids.slice(0, 2))
  expect(await exported(ids.slice(2))).toEqual(ids.slice(2))
})

// The long comment puts the first body over the 500,000 characters that are read in place, so a
// worker reads it. Both requests start together, and the small one must finish first although it
// was sent second.
it('answers others while it reads a large game', async () => {
  const answered: string[] = []
  const save = async (name: string, comment: string) => {
    await create({ content: contentOf(CANNON_OPENING, comment) })
    answered.push(name)
  }
  await Promise.all([save('large', LONG_COMMENT), save('small', '')])
  expect(answered).toEqual(['small', 'large'])
})

it('shows what a covered game points to, whatever stands there', async () => {
  const content = contentOf(CANNON_OPENING)
  // For this variant the pointer becomes the cover without being a checked position, so characters
  // that the database can't hold have to be removed on the way.
  const ptr = { ...content.ptr, fen: 'a\0b\ud800' }
  const fields = { content: { ...content, ptr }, meta: { variant: 'jieqi' } }
  expect(await create(fields)).toMatchObject({ cover_fen: 'ab' })
})

it('dates a game right though an earlier one was made while the clock was wrong', async () => {
  const owner = await server.signUp()
  // The first game is moved a year ahead; the second must still be dated by the present clock,
  // give or take a minute.
  const { id } = await create({}, owner)
  await server.database.rows(
    sql`UPDATE records SET created_at = now() + interval '1 year' WHERE id = ${id}`,
  )
  const { created_at } = await create({}, owner)
  expect(Math.abs(Date.parse(created_at) - Date.now())).toBeLessThan(60_000)
})

it('refuses what would make lists heavy or impossible, and says where it stands', async () => {
  const content = contentOf(CANNON_OPENING)
  const pointer = { ...content, ptr: { ...content.ptr, fen: 'r'.repeat(2000) } }
  // A thousand nested objects, put together as text and then parsed.
  const deep = JSON.parse(`${'{"a":'.repeat(1000)}1${'}'.repeat(1000)}`)
  // Each text is a part of the message that tells which field was refused. The fourth case is long
  // enough for the worker, so its wording has to survive the way between threads. The pointer of
  // 2000 characters exceeds the 1000 allowed for a cover and is refused without a wording of its
  // own, hence the empty text, which matches any message.
  const cases: [fields: object, msg: string][] = [
    [{ content, meta: { remark: 'x'.repeat(300_000) } }, 'meta'],
    [{ content, meta: deep }, 'meta'],
    [{ content: { ...content, analysis: deep } }, 'Game'],
    [{ content: { ...contentOf('', LONG_COMMENT), analysis: deep } }, 'Game'],
    [{ content: pointer, meta: { variant: 'jieqi' } }, ''],
    [{ content, red_player: 'x'.repeat(1001) }, 'Red'],
    [{ content, tags: ['x'.repeat(1001)] }, 'Tags'],
  ]
  for (const [fields, msg] of cases) {
    const answer = await user.post('/game-records/batch-create', { records: [fields] })
    // Refusals come with status 200; `code` 1 is what tells them from success.
    expect(answer).toMatchObject({ status: 200, code: 1, msg: expect.stringContaining(msg) })
  }
  expect(await user.post('/collections/create', { title: 't', meta: deep })).toMatchObject({
    status: 200,
    code: 1,
  })
})

describe('saving over a game', () => {
  // An undefined `version` disappears from the JSON, so the request then names none at all.
  const save = (id: string, version: number | undefined, comment: string, marks = {}) =>
    user.post<GameRecord>('/game-records/update', {
      id,
      version,
      content: contentOf(CANNON_OPENING, comment),
      ...marks,
    })

  it('refuses who didn’t know the last version', async () => {
    const { id } = await create()
    expect(await save(id, 1, 'first')).toMatchObject({ code: 0 })
    expect(await save(id, 1, 'stale')).toMatchObject({
      status: 200,
      code: 1,
      msg: expect.stringContaining('elsewhere'),
    })
    // A save that names no version isn't compared with the last one and goes through.
    expect(await save(id, undefined, 'unchecked')).toMatchObject({ code: 0 })
  })

  it('lets only the page go on that saved while it went away, not another tab', async () => {
    const { id } = await create()
    await save(id, 1, 'leaving', { save_mark: 'first' })
    // Still names version 1, but is accepted because the last save bears the mark `first`. From
    // now on the last mark is `second`.
    await save(id, 1, 'leaving again', { save_mark: 'second', after_marks: ['first'] })
    // No mark, an empty one and the outdated `first` all fail to make up for the old version.
    for (const marks of [{}, { after_marks: [''] }, { after_marks: ['first'] }]) {
      expect(await save(id, 1, 'other tab', marks)).toMatchObject({ code: 1 })
    }
    // One matching mark is enough; the others may belong to saves that were lost on the way.
    const back = { after_marks: ['second', 'never arrived'] }
    expect(await save(id, 1, 'back', back)).toMatchObject({ code: 0 })
    // The save before bore no mark, so `second` is no longer the last one and the same request is
    // refused.
    expect(await save(id, 1, 'stale', back)).toMatchObject({ code: 1 })
  })

  it('takes names and moves from tabs that haven’t heard of each other', async () => {
    const { id } = await create()
    const rename = (title: string) => user.post('/game-records/update', { id, version: 1, title })
    // Renaming doesn't raise the version, so the save after it may still name version 1.
    await rename('new')
    const { data } = await save(id, 1, 'moves')
    expect(data.title).toBe('new')
    const { version } = data
    // The other way round, a rename with an outdated version is accepted and leaves the version
    // where the save put it.
    expect(await rename('newer')).toMatchObject({ code: 0, data: { title: 'newer', version } })
  })

  it('refuses a version that was lost with a backup, though others have saved again since', async () => {
    const { id } = await create()
    const { data: lost } = await save(id, 1, 'after the backup')
    // Puts the record back to the version it had in the backup, while one device still knows the
    // version that was lost.
    await server.database.rows(sql`UPDATE records SET version = 1 WHERE id = ${id}`)
    // Only `Date` is faked, so timers and the connection go on working. The save a minute later
    // must get another version than the lost one, though both follow version 1; with a plain count
    // both would be 2 and the second device would overwrite the first.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 })
    try {
      expect(await save(id, 1, 'from one device')).toMatchObject({ code: 0 })
      expect(await save(id, lost.version, 'from another')).toMatchObject({ code: 1 })
    } finally {
      // Later tests compare dates with the present and need the real clock.
      vi.useRealTimers()
    }
  })
})

describe('importing', () => {
  interface Import {
    results: { id: string | null; existing?: boolean; duplicate_of?: string; error?: string }[]
    duplicate_count: number
  }

  const importGames = async (body: object) =>
    (await user.post<Import>('/game-records/batch-create', body)).data

  // Three games arrive: one that is known, a new one, and the new one again. The second copy has
  // to be found within the batch itself, as it isn't in the library when the request comes.
  it('makes a game once, whether it comes twice or is there already', async () => {
    const { data: folder } = await user.post<{ id: string }>('/collections/create', { title: 'f' })
    const known = await create({ content: contentOf('7747', 'known') })
    const records = ['known', 'new', 'new'].map((comment) => ({
      content: contentOf('7747', comment),
    }))
    // As it comes back from a file that it was exported to.
    const [{ content }] = records
    // Changes the object inside `records`, so the request carries the longer position. The hash is
    // taken of the usual form, in which both ways of writing the position are the same.
    content.moveTree = content.moveTree.replace(START_FEN, `${START_FEN} - - 0 1`)
    const { results, duplicate_count } = await importGames({
      records,
      collection_id: folder.id,
      dedupe: true,
    })
    expect(results.map((result) => result.duplicate_of)).toEqual([known.id, null, results[1].id])
    expect(duplicate_count).toBe(2)
    // The known game is put into the folder along with the new one, which makes two.
    expect((await listTitles(`collection_id=${folder.id}`)).total).toBe(2)
    // Without `dedupe` the same three games are all created again.
    expect((await importGames({ records })).duplicate_count).toBe(0)
  })

  it('knows the games again that an earlier version stored', async () => {
    // The line ends are mixed: in the usual form the text becomes `old||note||of a Mac`.
    const old = { title: 'old', content: contentOf('7747', 'old\r\r||note\rof a Mac') }
    const many = Array.from({ length: 1000 }, (_, index) => ({ ...old, title: `old ${index}` }))
    // Holds a NUL and half a surrogate pair, which must not stop the migration.
    const torn = await create({ content: contentOf('7747', 'torn \0 \ud800') })
    for (let copies = 0; copies < 2; copies++) await importGames({ records: many })
    // Gives the rows the hash of the tree as it was written, without the usual form, as if stored
    // before that form was used.
    await server.database.rows(
      sql`UPDATE records SET tree_hash = encode(sha256(convert_to('game' || chr(10) || ${old.content.moveTree}, 'UTF8')), 'hex')
          WHERE title LIKE 'old%' OR id = ${torn.id}`,
    )
    // Takes back the schema steps after the fifth, so that `migrate` runs them again over these
    // rows.
    await server.database.script(`
      DELETE FROM schema_steps WHERE step > 5;
      ALTER TABLE records DROP COLUMN answered_at`)
    await migrate(server.database)
    const [first, second, ...others] = many
    const records = [
      ...others,
      { ...first, content: contentOf('7747', 'old||note||of a Mac') },
      { ...second, content: contentOf('7747', 'old||noteof a Mac') },
    ]
    // The 998 others match by their content as it was, and `first` matches in the usual form.
    // `second` lacks a line break and is a different game: 998 + 1 = 999.
    expect((await importGames({ records, dedupe: true })).duplicate_count).toBe(999)
  })

  // Every record has the same empty move list and comment, so only the fields beside the game can
  // tell them apart.
  it('keeps games apart that have the same moves, or none', async () => {
    const game = { title: 'a.xqf', red_player: 'Lin', result: '1-0', meta: { date: '2001' } }
    const unnamed = { title: 'Ván 1' }
    const others = [
      { ...game, red_player: 'Zhao' },
      { ...game, result: '0-1' },
      ...['event', 'date', 'round'].map((name) => ({ ...game, meta: { [name]: '7' } })),
      unnamed,
      { title: 'Ván 2' },
    ]
    // The first equals `game`: with a player named, the title doesn't count, and `Red wins` means
    // `1-0`. The second writes the title of `unnamed` with separate accents, which is the same
    // text to a reader.
    const again = [
      { ...game, title: 'b.xqf', result: 'Red wins' },
      { title: unnamed.title.normalize('NFD') },
    ]
    const records = [game, ...others, ...again].map((fields) => ({
      ...fields,
      content: contentOf('', 'forfeit'),
    }))
    // Gives pairs of the index of a duplicate and the index of the record that it repeats.
    const duplicates = async () => {
      const { results } = await importGames({ records, dedupe: true })
      const ids = results.map((result) => result.id)
      return results.flatMap(({ duplicate_of }, index) =>
        duplicate_of ? [[index, ids.indexOf(duplicate_of)]] : [],
      )
    }
    // In `records`, `game` is 0, the seven others are 1 to 7, and the repeated ones are 8 and 9;
    // `unnamed` is 6.
    expect(await duplicates()).toEqual([
      [8, 0],
      [9, 6],
    ])
    // The second time all of them are in the library, so each is a duplicate.
    expect(await duplicates()).toHaveLength(records.length)
  })

  it('knows an upload that comes again, also after its record was deleted', async () => {
    // The random part keeps the id from meeting uploads of earlier runs.
    const client_id = `local-${randomUUID()}`
    const records = [{ client_id, content: contentOf('7747') }]
    const [first] = (await importGames({ records })).results
    const [second] = (await importGames({ records })).results
    // The same `client_id` leads back to the first record even without `dedupe`.
    expect(second).toMatchObject({ id: first.id, existing: true })
    await user.post('/game-records/delete', { id: first.id })
    // The deletion is remembered, so a late repeat of the upload doesn't bring the record back.
    expect((await importGames({ records })).results).toEqual([{ id: null, error: 'deleted' }])
  })

  it('takes all of a batch or nothing', async () => {
    const before = await listTitles('')
    // The second content has no moves and is refused, and the good record before it must not be
    // saved either.
    const records = [{ content: contentOf('7747') }, { content: { v: 2 } }]
    expect(await user.post('/game-records/batch-create', { records })).toMatchObject({ code: 1 })
    expect(await listTitles('')).toEqual(before)
  })
})

it('sorts, searches and pages lists', async () => {
  const owner = await server.signUp()
  const players = { red_player: 'Hu 100%', black_player: 'Xu_Yinchuan' }
  // Created one after another, since the order by date depends on it.
  for (const title of ['b', 'C', 'a']) await create({ title, tags: [`tag ${title}`] }, owner)
  await create({ title: 'd', kind: 'position', fen: START_FEN, ...players }, owner)

  // `100_` must find nothing: as a wildcard the underscore would match the percent sign of `Hu
  // 100%`. An unknown sort falls back to the newest first, and of several positions one match is
  // enough.
  const cases: [query: string, titles: string[]][] = [
    ['', ['d', 'a', 'C', 'b']],
    ['sort=title_asc', ['a', 'b', 'C', 'd']],
    ['sort=title_desc&kind=game', ['C', 'b', 'a']],
    ['sort=created_at_asc&page_size=3&page=2', ['d']],
    ['sort=; DROP TABLE records', ['d', 'a', 'C', 'b']],
    ['search=hu 100%25', ['d']],
    ['search=100_', []],
    ['search=xu_y', ['d']],
    ['tag=tag a', ['a']],
    [`fen=${START_FEN}`, ['d']],
    [`fen=another&fen=${START_FEN}`, ['d']],
    ['fen=another', []],
  ]
  for (const [query, titles] of cases) {
    // The query is compared along with the titles, so that a failure names its case.
    expect([query, (await listTitles(query, owner)).titles]).toEqual([query, titles])
  }
})

it('tells another copy of a large library all changes, in replies that a server can hold', async () => {
  const owner = await server.signUp()
  // Lies far ahead so that the loop below can end: the last reply gives the present time as
  // `synced_at`, which is before this moment.
  const start = Date.UTC(2200, 0)
  // Four records share the first moment, about 12 MB of metadata together. That is over the limit
  // of 10 MB, yet they must come in one reply, as a moment is never parted.
  const moments = [0, 0, 0, 0, 1, 2, 2, 3].map((moment) => new Date(start + moment))
  for (const [place, moment] of moments.entries()) {
    const { id } = await create({ title: String(place) }, owner)
    await server.database.rows(
      sql`UPDATE records SET updated_at = ${moment}, meta = ${JSON.stringify({ a: 'x'.repeat(3e6) })}
          WHERE id = ${id}`,
    )
  }
  const { id: deletedId } = await create({}, owner)
  await owner.post('/game-records/delete', { id: deletedId })
  await server.database.rows(
    sql`UPDATE deleted_records SET deleted_at = ${new Date(start + 2)} WHERE id = ${deletedId}`,
  )

  interface Changes {
    items: GameRecord[]
    deleted_ids: string[]
    synced_at: string
  }
  const replies = []
  let since = new Date(start).toISOString()
  // Each round goes on from the `synced_at` of the last, as a client would.
  while (Date.parse(since) >= start) {
    const { data } = await owner.get<Changes>(`/game-records/sync?since=${since}`)
    // Within a moment the records come by their random ids, so the titles are sorted before they
    // are compared.
    replies.push([data.items.map((record) => record.title).toSorted(), data.deleted_ids])
    since = data.synced_at
  }
  // The second reply starts at moment 1 and holds three records of 3 MB; the eighth would make 12
  // MB, so it ends before moment 3. The deletion at moment 2 falls into the same span and comes
  // with it.
  expect(replies).toEqual([
    [['0', '1', '2', '3'], []],
    [['4', '5', '6'], [deletedId]],
    [['7'], []],
  ])
})

it('asks a study card again the later the more answers in a row were right', async () => {
  const owner = await server.signUp()
  const { id } = await create({ kind: 'position' }, owner)
  const dueCount = async () => (await owner.get<{ due: number }>('/study/summary')).data.due
  const answer = async (correct: boolean) => {
    await owner.post('/study/answer', { record_id: id, correct })
    const { data } = await owner.get<GameRecord>(`/game-records/detail?id=${id}`)
    return data.study?.interval_days
  }
  // Moves the due date back instead of waiting.
  const wait = (time: string) =>
    server.database.rows(
      sql`UPDATE records SET due_at = due_at - ${time}::interval WHERE id = ${id}`,
    )
  // A new card is due at once.
  expect(await dueCount()).toBe(1)
  const intervals = []
  for (let round = 0; round < 7; round++) {
    // The second answer comes before the card is due again and must not lengthen the interval.
    intervals.push(await answer(true), await answer(true))
    // Sixty days is the longest interval, so the card is due again after each wait. The last round
    // leaves it out, and the card is then not due.
    if (round < 6) await wait('60 days')
  }
  expect(intervals).toEqual([1, 3, 7, 14, 30, 60, 60].flatMap((days) => [days, days]))
  expect(await dueCount()).toBe(0)
  // A wrong answer sets the interval back to 0, but the card is due again only after a few
  // minutes, not at once.
  expect(await answer(false)).toBe(0)
  expect(await dueCount()).toBe(0)
  await wait('10 minutes')
  expect(await dueCount()).toBe(1)
  expect(await answer(true)).toBe(1)
  // An interval of one day is over before 24 hours have passed, so a card can be studied a little
  // earlier the next day.
  await wait('20 hours')
  expect(await dueCount()).toBe(1)
})

it('counts an answer from when it was given, unless the card was answered since', async () => {
  const owner = await server.signUp()
  const { id } = await create({ kind: 'position' }, owner)
  // The card has to be older than the answers below, which are dated up to 80 hours back.
  await server.database.rows(
    sql`UPDATE records SET created_at = created_at - interval '100 days' WHERE id = ${id}`,
  )
  const HOUR = 3600
  /** Days until the card is asked again, and the hours that are left of them. */
  const answer = async (correct: boolean, seconds_ago?: number) => {
    await owner.post('/study/answer', { record_id: id, correct, seconds_ago })
    const { data } = await owner.get<GameRecord>(`/game-records/detail?id=${id}`)
    const hours = (Date.parse(data.due_at ?? '') - Date.now()) / (HOUR * 1000)
    return [data.study?.interval_days, Math.round(hours)]
  }
  // One day counts as 18 hours here: 80 hours ago plus 18 is 62 hours ago.
  expect(await answer(true, 80 * HOUR)).toEqual([1, -62])
  // The same again, as from another tab.
  expect(await answer(true, 80 * HOUR)).toEqual([1, -62])
  // The card was due 62 hours ago, so this answer counts and leads to 3 days, less 6 hours: 66 −
  // 20 = 46 hours are left.
  expect(await answer(true, 20 * HOUR)).toEqual([3, 46])
  // Given 30 hours ago, before the answer of 20 hours ago, so it changes nothing.
  expect(await answer(false, 30 * HOUR)).toEqual([3, 46])
  // Before it is due, a right answer only tells that the card was asked.
  expect(await answer(true, 10 * HOUR)).toEqual([3, 46])
  // Later than the last answer that moved the interval, but the card was asked again 10 hours ago,
  // and that outdates this one.
  expect(await answer(false, 15 * HOUR)).toEqual([3, 46])
  // The newest answer so far. A wrong one counts even before the card is due, and its few minutes
  // have long passed after 5 hours.
  expect(await answer(false, 5 * HOUR)).toEqual([0, -5])
  // By a clock that was set meanwhile, it was given before there was a card.
  expect(await answer(true, 1e15)).toEqual([1, 18])
})
