/*
 * Reads one request body in a worker thread: the text arrives as `workerData`, and a single
 * message returns either the body or the wording and values of a refusal.
 */
import { parentPort, workerData } from 'node:worker_threads'
import { Refusal } from '../http/reply'
import { type ReceivedBody, readBody } from './receivedBody'

/** Between threads an error keeps nothing but its message. */
export type ReadingResult =
  | { body: ReceivedBody }
  | { refused: Pick<Refusal, 'wording' | 'values'> }

function read(text: string): ReadingResult {
  try {
    return { body: readBody(text) }
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    return { refused: { wording: error.wording, values: error.values } }
  }
}

parentPort?.postMessage(read(workerData))
