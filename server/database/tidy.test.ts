import { mkdirSync, mkdtempSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, it, vi } from 'vitest'
import { TestServer } from '../../tests/support/testServer'
import type { Database } from './database'
import { sql } from './sql'
import { tidyRegularly } from './tidy'

const dataFolder = mkdtempSync(join(tmpdir(), 'qivora-tidy-'))

afterAll(() => rmSync(dataFolder, { recursive: true, force: true }))

async function tidyOnce(database: Database) {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const end = tidyRegularly(database, dataFolder)
  vi.advanceTimersByTime(600_000)
  vi.useRealTimers()
  await end()
}

it('signs nobody out who was here in the last 90 days', async () => {
  const server = await TestServer.start()
  const user = await server.signUp()
  const answers: number[] = []
  for (const days of [89, 91]) {
    await server.database.rows(
      sql`UPDATE sign_ins SET used_at = now() - make_interval(days => ${days})`,
    )
    await tidyOnce(server.database)
    answers.push((await user.get('/users/me')).status)
  }
  expect(answers).toEqual([200, 401])
  await server.stop()
})

it('keeps the messages that nothing sent for a day', async () => {
  const server = await TestServer.start()
  const outbox = join(dataFolder, 'outbox')
  mkdirSync(outbox)
  for (const hours of [23, 25]) {
    const file = join(outbox, `${hours} hours`)
    writeFileSync(file, 'To: a@example.org')
    const time = Date.now() / 1000 - hours * 3600
    utimesSync(file, time, time)
  }
  await tidyOnce(server.database)
  expect(readdirSync(outbox)).toEqual(['23 hours'])
  await server.stop()
})
