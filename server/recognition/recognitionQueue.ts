import { once } from 'node:events'
import { startThread } from '../thread'
import type { RecognitionResult } from './recognitionWorker'

const MOST_WAITING = 8
/** A picture takes about a second; a server that is far slower has other worries. */
const LONGEST_MS = 20_000

let last: Promise<unknown> = Promise.resolve()
let waiting = 0

type Recognized = RecognitionResult | { kind: 'tooSlow' }

/** One picture after the other: each takes a core and much memory. */
export async function recognizeInTurn(jpeg: Uint8Array): Promise<Recognized | { kind: 'busy' }> {
  if (waiting >= MOST_WAITING) return { kind: 'busy' }
  waiting++
  const recognition = last.then(() => recognizeApart(jpeg))
  last = recognition.catch(() => {})
  try {
    return await recognition
  } finally {
    waiting--
  }
}

async function recognizeApart(jpeg: Uint8Array): Promise<Recognized> {
  const thread = startThread(new URL('recognitionWorker.ts', import.meta.url), jpeg)
  const signal = AbortSignal.timeout(LONGEST_MS)
  try {
    const [result]: RecognitionResult[] = await once(thread, 'message', { signal })
    return result
  } catch (error) {
    if (signal.aborted) return { kind: 'tooSlow' }
    throw error
  } finally {
    await thread.terminate()
  }
}
