/*
 * Posts forms to the feedback route of a running test server and reads the tables directly to see
 * what was kept. The accepted message comes from a signed-in user, the refused ones from nobody in
 * particular.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { TestServer } from '../../tests/support/testServer'
import { sql } from '../database/sql'

/**
 * Each character stands for one byte, and the first ones are the signature of the image type.
 */
const PICTURES = [
  ['image/png', '\x89PNG\r\n\x1a\n one'],
  ['image/jpeg', '\xff\xd8\xff two'],
] as const

let server: TestServer

beforeAll(async () => {
  server = await TestServer.start()
})
afterAll(() => server.stop())

function formOf(fields: Record<string, string>, pictures: readonly string[] = []) {
  const form = new FormData()
  for (const [name, value] of Object.entries(fields)) form.append(name, value)
  for (const bytes of pictures) {
    // The file carries no type and a name without an ending, so only its bytes can tell what it
    // is.
    form.append('images', new File([Buffer.from(bytes, 'latin1')], 'picture'))
  }
  return form
}

it('keeps a message whole, with its game and pictures', async () => {
  const user = await server.signUp()
  // As long as it may be, lines and characters of two halves included.
  const text = Array(20)
    .fill('象'.repeat(98) + '🐘')
    .join('\n')
  // The text has 20 × 99 characters and 19 line breaks, 1999 in all, but a length of 2019 in
  // JavaScript, which would exceed the limit.
  const sent = { text, contact: 'a@example.org', ctx: '{"os":""}', record: '[Game]\n1. 炮二平五\n' }
  const body = formOf(
    sent,
    PICTURES.map(([, bytes]) => bytes),
  )
  expect(await user.post('/feedback', body)).toMatchObject({ code: 0 })

  const [kept] = await server.database.rows(
    sql`SELECT id, user_id, text, contact, context, record FROM feedback`,
  )
  expect(kept).toMatchObject({
    user_id: user.signIn.user.id,
    text,
    contact: sent.contact,
    context: sent.ctx,
    record: sent.record.trim(),
  })
  const images = await server.database.rows<{ type: string; bytes: Uint8Array }>(
    sql`SELECT type, bytes FROM feedback_images ORDER BY place`,
  )
  expect(images.map(({ type, bytes }) => [type, Buffer.from(bytes).toString('latin1')])).toEqual(
    PICTURES,
  )
})

// The four elephants have a length of 8, so counting halves would let them pass the minimum of 5.
it.each([
  ['four characters', formOf({ text: '  🐘🐘🐘🐘  ' })],
  ['a page in place of a picture', formOf({ text: 'Look here' }, ['<script>'])],
])('refuses %s', async (_, body) => {
  expect(await server.ask('/feedback', { body })).toMatchObject({ code: 1 })
})
