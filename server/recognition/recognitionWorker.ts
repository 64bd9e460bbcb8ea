import { parentPort, workerData } from 'node:worker_threads'
import { recognizeBoard } from './recognizeBoard'
import type { Reading } from './settlePosition'
import { unpackJpeg } from './unpackJpeg'

export type RecognitionResult =
  | { kind: 'position'; reading: Reading }
  | { kind: 'noBoard' }
  | { kind: 'unreadable' }

async function recognize(jpeg: Uint8Array): Promise<RecognitionResult> {
  const picture = await unpackJpeg(jpeg).catch(() => null)
  if (!picture) return { kind: 'unreadable' }
  const reading = recognizeBoard(picture)
  return reading ? { kind: 'position', reading } : { kind: 'noBoard' }
}

parentPort?.postMessage(await recognize(workerData))
