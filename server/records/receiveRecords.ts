import { once } from 'node:events'
import type { Context } from 'hono'
import { Fields } from '../http/fields'
import { Refusal } from '../http/reply'
import { startThread } from '../thread'
import type { ReadingResult } from './readingWorker'
import { type ReceivedBody, type ReceivedGame, type ReceivedRecord, readBody } from './receivedBody'

/** A shorter body is read in a few milliseconds, sooner than a worker starts. */
const LONGEST_READ_HERE = 500_000

/** The fields of a record; its game is read already. */
export class RecordFields extends Fields {
  readonly game: ReceivedGame | null

  constructor({ values, game }: ReceivedRecord) {
    super(values)
    this.game = game
  }
}

export async function receiveRecord(c: Context): Promise<RecordFields> {
  return new RecordFields(await receiveBody(c))
}

export async function receiveRecords(c: Context) {
  const body = await receiveBody(c)
  return {
    fields: new Fields(body.values),
    records: body.records.map((record) => new RecordFields(record)),
  }
}

async function receiveBody(c: Context): Promise<ReceivedBody> {
  const text = await c.req.text()
  return text.length > LONGEST_READ_HERE ? readApart(text) : readBody(text)
}

let lastReading: Promise<unknown> = Promise.resolve()

/** A large game would hold up all other requests. One is read at a time: they take much memory. */
function readApart(text: string): Promise<ReceivedBody> {
  const reading = lastReading.then(() => readInWorker(text))
  lastReading = reading.catch(() => {})
  return reading
}

async function readInWorker(text: string): Promise<ReceivedBody> {
  const [result]: ReadingResult[] = await once(
    startThread(new URL('readingWorker.ts', import.meta.url), text),
    'message',
  )
  if ('body' in result) return result.body
  throw new Refusal(result.refused.wording, { values: result.refused.values })
}
