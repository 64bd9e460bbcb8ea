import { statfs } from 'node:fs/promises'
import { Refusal } from '../http/reply'
import type { Database } from './database'

/** Deleting needs some itself, and so do the files that only the next tidying makes smaller. */
const LEAST_FREE_BYTES = 200 * 1024 * 1024
const RECLAIM_EVERY_MS = 60_000

/**
 * Answers what refuses new content while the disk of the embedded database is nearly full: on a full one
 * nothing works any more, and nobody could delete.
 */
export function roomKeeper(database: Database, folder: string): () => Promise<void> {
  let nextReclaim = 0
  let reclaiming = Promise.resolve()

  async function reclaim() {
    await database.reclaim()
    const free = await freeBytes(folder)
    if (free >= LEAST_FREE_BYTES) return
    const megabytes = Math.round(free / 1024 / 1024)
    console.error(`[database] ${megabytes} MB are free in ${folder}: nothing new is taken in.`)
  }

  return async () => {
    if ((await freeBytes(folder)) >= LEAST_FREE_BYTES) return
    if (Date.now() >= nextReclaim) {
      nextReclaim = Date.now() + RECLAIM_EVERY_MS
      reclaiming = reclaim()
    }
    await reclaiming
    if ((await freeBytes(folder)) < LEAST_FREE_BYTES) throw new Refusal('noRoom')
  }
}

async function freeBytes(folder: string): Promise<number> {
  const { bavail, bsize } = await statfs(folder)
  return bavail * bsize
}
