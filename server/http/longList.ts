import type { Context } from 'hono'

/**
 * A successful reply whose data is a list that may be too long to be held whole: each slice is read
 * once the client has taken the one before it. A failure after the first can only break the
 * connection, since the status is out by then.
 */
export async function sendSlices(c: Context, slices: AsyncIterable<unknown[]>) {
  const texts = replyTexts(slices)
  const encoder = new TextEncoder()
  let next = await texts.next()
  const body = new ReadableStream({
    async pull(controller) {
      if (next.done) return controller.close()
      controller.enqueue(encoder.encode(next.value))
      next = await texts.next()
    },
    async cancel() {
      await texts.return()
    },
  })
  return c.body(body, 200, { 'Content-Type': 'application/json' })
}

async function* replyTexts(slices: AsyncIterable<unknown[]>): AsyncGenerator<string, void, void> {
  const beginning = '{"code":0,"msg":"","data":['
  let before = beginning
  for await (const slice of slices) {
    if (slice.length === 0) continue
    yield before + slice.map((item) => JSON.stringify(item)).join()
    before = ','
  }
  yield before === beginning ? `${beginning}]}` : ']}'
}
