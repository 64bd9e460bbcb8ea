/*
 * Checks what regular tidying removes and what it keeps, with ages set just on either side of each
 * limit. Every test changes times in the database or on files, then lets `tidyOnce` run one round
 * to its end. The folder lies on the real disk, and with less than 64 MB free there the deletions
 * in the database would be skipped.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { TestServer } from '../../tests/support/testServer'
import { sql } from './sql'
import { tidyRegularly } from './tidy'

const dataFolder = mkdtempSync(join(tmpdir(), 'qivora-tidy-'))

let server: TestServer

beforeAll(async () => {
  server = await TestServer.start()
})

afterAll(async () => {
  await server.stop()
  rmSync(dataFolder, { recursive: true, force: true })
})

/**
 * Only the interval is faked, so that the database's own timers run on. 600,000 ms is exactly one
 * interval, hence one round; `end` answers with the promise of that round.
 */
async function tidyOnce() {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const end = tidyRegularly(server.database, dataFolder)
  vi.advanceTimersByTime(600_000)
  vi.useRealTimers()
  await end()
}

it('signs nobody out who was here in the last 90 days', async () => {
  const user = await server.signUp()
  const answers: number[] = []
  // 89 has to come first: the round at 91 deletes the sign-in.
  for (const days of [89, 91]) {
    await server.database.rows(
      sql`UPDATE sign_ins SET used_at = now() - make_interval(days => ${days})`,
    )
    await tidyOnce()
    answers.push((await user.get('/users/me')).status)
  }
  expect(answers).toEqual([200, 401])
})

it('lifts the limits that a wrong clock made last for years', async () => {
  const email = 'late@example.org'
  const askForCode = async () =>
    (await server.ask('/auth/email/send-code', { body: { email } })).code
  await askForCode()
  await tidyOnce()
  expect(await askForCode()).toBe(1)
  // A year ahead is beyond the one day that tidying accepts, so the allowance goes although it
  // hasn't ended.
  await server.database.rows(sql`UPDATE allowances SET ends_at = ends_at + interval '1 year'`)
  await tidyOnce()
  expect(await askForCode()).toBe(0)
})

it('keeps the messages that nothing sent for a day', async () => {
  const outbox = join(dataFolder, 'outbox')
  mkdirSync(outbox)
  for (const hours of [23, 25]) {
    const file = join(outbox, `${hours} hours`)
    writeFileSync(file, 'To: a@example.org')
    // `utimesSync` takes seconds, not milliseconds.
    const time = Date.now() / 1000 - hours * 3600
    utimesSync(file, time, time)
  }
  await tidyOnce()
  expect(readdirSync(outbox)).toEqual(['23 hours'])
})
