import { chmodSync, mkdirSync, statSync } from 'node:fs'
import { join } from 'node:path'

/** What the server makes in its data folder. Whatever else lies there isn't ours to touch. */
const OWN_ENTRIES = ['database', 'outbox', 'running', 'secret']

/** Accounts, games and secrets are nobody else's on this machine, also where they were open before. */
export function prepareDataFolder(folder: string) {
  process.umask(0o077)
  try {
    mkdirSync(folder, { recursive: true })
  } catch (error) {
    throw new Error(`the data folder ${folder} can't be made. Set DATA_DIR to another.`, {
      cause: error,
    })
  }
  for (const name of OWN_ENTRIES) closeToOthers(join(folder, name))
}

/** What lies in a closed folder is closed with it. */
function closeToOthers(path: string) {
  const mode = statSync(path, { throwIfNoEntry: false })?.mode ?? 0
  if ((mode & 0o077) === 0) return
  try {
    chmodSync(path, mode & 0o700)
  } catch {
    // Its owner is another user, who shares it with the server.
  }
}
