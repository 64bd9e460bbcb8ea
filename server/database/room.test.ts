/*
 * Runs requests against a real test server while `statfs` reports made-up free space, so that each
 * threshold of the room keeper can be met without filling a disk. The first three tests fake the
 * disk and then restore it, since all share one server and one user; the last makes a query fail
 * instead. The keeper logs at most once in 60 seconds, so refusals in an earlier test could use up
 * the log that the first test counts.
 */
import { statfs } from 'node:fs/promises'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { START_FEN } from '@/core/board/position'
import { sql } from './sql'
import { TestServer, type TestUser } from '../../tests/support/testServer'

// With `spy` the real functions go on working until a test gives `statfs` a result, and again
// after `mockRestore`.
vi.mock('node:fs/promises', { spy: true })

let server: TestServer
let user: TestUser

beforeAll(async () => {
  server = await TestServer.start()
  user = await server.signUp()
})

afterAll(() => server.stop())

const ptr = { fen: START_FEN, move: '', flipBoard: false, flipHorizontal: false }
const content = { v: 2, moveTree: `[DhtmlXQ_fen]${START_FEN}[/DhtmlXQ_fen]`, ptr }

it('takes nothing new in while the disk is nearly full, and goes on deleting', async () => {
  const { data } = await user.post<{ id: string }>('/game-records/create', { content })
  const disk = vi.mocked(statfs)
  const whole = await statfs('.')
  // Blocks of 1024 bytes make the product come out in megabytes: 199 * 1024 blocks are 199 MB.
  const leave = (megabytes: number) =>
    disk.mockResolvedValue({ ...whole, bavail: megabytes * 1024, bsize: 1024 })
  // One megabyte below the 200 that content needs, yet above the 64 for a change. It is also above
  // 128, so the keeper looks for room left by deleted games, and finds less than the 4 MB it asks
  // for.
  leave(199)
  const log = vi.spyOn(console, 'error').mockReturnValue()

  const refused = { code: 1, msg: expect.stringContaining('no room') }
  expect(await user.post('/game-records/create', { content })).toMatchObject(refused)
  expect(await user.post('/game-records/update', { ...data, content })).toMatchObject(refused)
  expect(log).toHaveBeenCalledOnce()
  const described = { id: data.id, meta: { event: 'long' } }
  expect(await user.post('/game-records/update', described)).toMatchObject(refused)
  // Each may write 50,000 rows.
  for (const path of ['batch-add-items', 'reorder-items', 'reorder-records']) {
    // No body is sent, and still the answer has to be about room.
    expect(await user.post(`/collections/${path}`)).toMatchObject(refused)
  }
  const rename = { id: data.id, title: 'renamed', visibility: 'private' }
  expect(await user.post('/game-records/update', rename)).toMatchObject({ code: 0 })

  // The database would hang at its next piece of log.
  leave(39)
  // 39 MB is less than even a change needs, which turns the refusal from "noRoom" into "diskFull".
  const full = { code: 1, msg: expect.stringContaining('disk is full') }
  expect(await user.post('/game-records/delete', data)).toMatchObject(full)
  // A refusal would sign the user out.
  const { refresh_token } = user.signIn
  expect(await server.ask('/auth/refresh', { body: { refresh_token } })).toMatchObject({ code: 0 })
  leave(199)
  expect(await user.post('/game-records/delete', data)).toMatchObject({ code: 0 })

  disk.mockRestore()
  expect(await user.post('/game-records/create', { content })).toMatchObject({ code: 0 })
})

it('takes in new games where others were deleted, though no file becomes shorter by that', async () => {
  const create = () => user.post<{ id: string }>('/game-records/create', { content })
  const [early, late] = [(await create()).data, (await create()).data]
  // Uncompressed, since 20 million equal letters would otherwise shrink to almost nothing and free
  // too little. It applies only to values written later, so it comes before the updates.
  await server.database.script('ALTER TABLE record_contents ALTER content SET STORAGE EXTERNAL')
  for (const { id } of [early, late]) {
    await server.database.rows(
      sql`UPDATE record_contents SET content = repeat('x', 20000000) WHERE record_id = ${id}`,
    )
  }
  const whole = await statfs('.')
  const disk = vi.mocked(statfs).mockResolvedValue({ ...whole, bavail: 199 * 1024, bsize: 1024 })
  expect(await create()).toMatchObject({ code: 1 })
  // The later game stays behind the freed 20 MB, so the file can't be cut at its end.
  await user.post('/game-records/delete', early)
  // On a disk, the database does that by itself.
  await server.database.script('VACUUM record_contents')
  expect(await create()).toMatchObject({ code: 0 })
  disk.mockRestore()
})

it('copies no collection that would fill the disk', async () => {
  const { data } = await user.post<{ id: string }>('/collections/create', { title: 'large' })
  const collection_id = data.id
  await user.post('/game-records/create', { content, collection_id })
  const whole = await statfs('.')
  // Exactly 200 MB still passes for content; twice the bytes of the copy are what exceed it. An
  // empty collection would add nothing, hence the game in it.
  const disk = vi.mocked(statfs).mockResolvedValue({ ...whole, bavail: 200 * 1024, bsize: 1024 })

  const copy = () => user.post('/collections/fork-collection', { collection_id })
  expect(await copy()).toMatchObject({ code: 1, msg: expect.stringContaining('no room') })
  disk.mockRestore()
  expect(await copy()).toMatchObject({ code: 0 })
})

it('says so when the database finds its disk full', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  // PostgreSQL's code for a full disk.
  const full = Object.assign(new Error('No space left on device'), { code: '53100' })
  vi.spyOn(server.database, 'rows').mockRejectedValueOnce(full)
  expect(await server.ask('/auth/refresh', { body: { refresh_token: 'any' } })).toMatchObject({
    status: 200,
    msg: expect.stringContaining('disk is full'),
  })
})
