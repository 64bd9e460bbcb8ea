import { deleteOldMessages } from '../accounts/messenger'
import type { Database } from './database'
import { hasRoom } from './room'

const INTERVAL_MS = 10 * 60 * 1000

/**
 * What time has made useless. Codes and limits end by their own times and are only in the way. None lasts
 * longer than a day: what seems to was made while the clock was wrong, and would lock its user out until then.
 */
const TIDYING = `
  DELETE FROM codes WHERE ends_at NOT BETWEEN now() AND now() + interval '1 day';
  DELETE FROM allowances WHERE ends_at NOT BETWEEN now() AND now() + interval '1 day';
  DELETE FROM solved_challenges WHERE ends_at NOT BETWEEN now() AND now() + interval '1 day';
  DELETE FROM sign_ins WHERE used_at < now() - interval '90 days';
  DELETE FROM client_events WHERE created_at < now() - interval '30 days';
`

/** Answers how to end it. */
export function tidyRegularly(database: Database, dataFolder: string): () => Promise<void> {
  let running = Promise.resolve()
  const timer = setInterval(() => {
    running = tidy(database, dataFolder).catch((error: Error) => {
      console.error(`[database] tidying failed: ${error.message}`)
    })
  }, INTERVAL_MS)
  timer.unref()
  return () => {
    clearInterval(timer)
    return running
  }
}

async function tidy(database: Database, dataFolder: string) {
  deleteOldMessages(dataFolder)
  if (await hasRoom(dataFolder, 'change')) await database.script(TIDYING)
  await database.reclaim()
}
