/*
 * Runs in a thread of its own: unpacks the JPEG it was started with, looks for a board and posts
 * exactly one result, unless the recognition throws.
 */
import { parentPort, workerData } from 'node:worker_threads'
import { type Recognition, recognizeBoard } from './recognizeBoard'
import { unpackJpeg } from './unpackJpeg'

export type RecognitionResult =
  | { kind: 'position'; recognition: Recognition }
  | { kind: 'noBoard' }
  | { kind: 'unreadable' }

async function recognize(jpeg: Uint8Array): Promise<RecognitionResult> {
  // Only a failure to unpack becomes an answer.
  const picture = await unpackJpeg(jpeg).catch(() => null)
  if (!picture) return { kind: 'unreadable' }
  const recognition = recognizeBoard(picture)
  return recognition ? { kind: 'position', recognition } : { kind: 'noBoard' }
}

parentPort?.postMessage(await recognize(workerData))
