import type { Context } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { createMiddleware } from 'hono/factory'
import { Refusal } from './reply'

/** A client that sends even more in vain loses the connection. */
const MOST_READ_PAST = 64 * 1024 * 1024

/** A body of more bytes is refused in words: a plain 413 would look like a broken connection. */
export function limitBody(bytes: number) {
  return bodyLimit({
    maxSize: bytes,
    onError: () => {
      throw new Refusal('tooLarge')
    },
  })
}

/**
 * Reads to its end what an endpoint refused unread. Browsers look at an answer only once they have
 * sent everything: a connection that closes before is a broken one to them, whatever the answer says.
 */
export const readPastRefused = createMiddleware(async (c, next) => {
  await next()
  if (c.req.method === 'POST' && Number(c.req.header('Content-Length')) <= MOST_READ_PAST) {
    await readPast(c)
  }
})

async function readPast(c: Context) {
  const { body, bodyUsed } = c.req.raw
  if (!body || bodyUsed || body.locked) return
  try {
    await body.pipeTo(new WritableStream())
  } catch {
    // The client gave up, and waits for no answer.
  }
}
