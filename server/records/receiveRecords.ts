import { once } from 'node:events'
import { Worker } from 'node:worker_threads'
import type { Context } from 'hono'
import { Fields } from '../http/fields'
import { Refusal } from '../http/reply'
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
  const [result]: ReadingResult[] = await once(startWorker(text), 'message')
  if ('body' in result) return result.body
  throw new Refusal(result.refused.wording, { values: result.refused.values })
}

function startWorker(text: string): Worker {
  const isBuilt = !import.meta.url.endsWith('.ts')
  if (isBuilt) return new Worker(new URL('readingWorker.js', import.meta.url), { workerData: text })
  // A thread doesn't take over the loader for TypeScript under which the sources run.
  const source = new URL('readingWorker.ts', import.meta.url)
  const start = `import('tsx/esm/api').then((tsx) => { tsx.register(); return import('${source}') })`
  return new Worker(start, { eval: true, execArgv: [], workerData: text })
}
