import { expect, it, vi } from 'vitest'
import { TestServer } from '../../tests/support/testServer'
import { sql } from './sql'
import { tidyRegularly } from './tidy'

it('signs nobody out who was here in the last 90 days', async () => {
  const server = await TestServer.start()
  const user = await server.signUp()
  const answers: number[] = []
  for (const days of [89, 91]) {
    await server.database.rows(
      sql`UPDATE sign_ins SET used_at = now() - make_interval(days => ${days})`,
    )
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
    const end = tidyRegularly(server.database)
    vi.advanceTimersByTime(600_000)
    vi.useRealTimers()
    await end()
    answers.push((await user.get('/users/me')).status)
  }
  expect(answers).toEqual([200, 401])
  await server.stop()
})
