import { statfs } from 'node:fs/promises'
import { Refusal } from '../http/reply'
import type { Database } from './database'
import { sql } from './sql'

/** "change" is anything that the database has to note, such as a deletion. */
export type Need = 'change' | 'content'

const MEGABYTE = 1024 * 1024
/**
 * The database's log grows by 16 MB at a time, and where it can't, the database hangs for good; a single
 * request may need some such pieces. Content stops long before, so that users can still delete. What takes the
 * place of deleted games hardly needs more disk, and may come a while longer.
 */
const LEAST_FREE = {
  change: 64 * MEGABYTE,
  inPlaceOfDeleted: 128 * MEGABYTE,
  content: 200 * MEGABYTE,
}
/** More than most requests bring. What one brings beyond that takes its room from the disk. */
const LEAST_WITHIN = 4 * MEGABYTE
const PAUSE_MS = 60_000

/** Refuses in words what the disk of the embedded database has no room for. */
export function roomKeeper(database: Database, folder: string): (need: Need) => Promise<void> {
  let nextReclaim = 0
  let reclaiming = Promise.resolve()

  return async (need) => {
    if (await hasRoom(folder, need)) return
    if (Date.now() >= nextReclaim) {
      nextReclaim = Date.now() + PAUSE_MS
      console.error(`[database] the disk that holds ${folder} is nearly full.`)
      reclaiming = database.reclaim()
    }
    await reclaiming
    if (await hasRoom(folder, need)) return
    if ((await hasRoom(folder, 'inPlaceOfDeleted')) && (await hasRoomWithin(database))) return
    throw new Refusal((await hasRoom(folder, 'change')) ? 'noRoom' : 'diskFull')
  }
}

/**
 * Refuses a copy of so many bytes, each of which is written twice: to the log first. To be asked within the
 * transaction that copies, since others may have taken the room before it.
 */
export function copyKeeper(folder: string): (bytes: number) => Promise<void> {
  return async (bytes) => {
    if (!(await hasRoom(folder, 'content', 2 * bytes))) throw new Refusal('noRoom')
  }
}

/**
 * Deleted games leave room in the database's files, which become shorter only where it lies at their end. New
 * games take it first. Small games lie in one file and large ones in another: what counts is the room where most
 * are, since most new ones will go there. Less than a piece of a game fills is no room.
 */
async function hasRoomWithin(database: Database): Promise<boolean> {
  await database.script('CREATE EXTENSION IF NOT EXISTS pg_freespacemap SCHEMA pg_catalog')
  const [{ bytes }] = await database.rows<{ bytes: number }>(
    sql`SELECT COALESCE(sum(avail), 0)::float8 AS bytes
        FROM (SELECT file::regclass FROM pg_class t, unnest(ARRAY[t.oid, t.reltoastrelid]) AS file
              WHERE t.oid = 'record_contents'::regclass
              ORDER BY pg_relation_size(file) DESC LIMIT 1) AS fullest,
          pg_freespace(file)
        WHERE avail > 2048`,
  )
  return bytes >= LEAST_WITHIN
}

export async function hasRoom(
  folder: string,
  need: keyof typeof LEAST_FREE,
  besides = 0,
): Promise<boolean> {
  const { bavail, bsize } = await statfs(folder)
  return bavail * bsize >= LEAST_FREE[need] + besides
}
