import { randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, rmSync, statSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { SendMessage } from './messenger'

const LIFE_MS = 24 * 60 * 60 * 1000

const outboxOf = (dataFolder: string) => join(dataFolder, 'outbox')

/** For the eyes of who runs the server alone: these messages hold codes that open accounts. */
export function outboxSender(dataFolder: string): SendMessage {
  const folder = outboxOf(dataFolder)
  return async ({ to, subject, text }) => {
    mkdirSync(folder, { recursive: true, mode: 0o700 })
    const time = new Date().toISOString().replaceAll(':', '-')
    const file = join(folder, `${time}-${randomBytes(3).toString('hex')}.txt`)
    await writeFile(file, `To: ${to.value}\nSubject: ${subject}\n\n${text}\n`, { mode: 0o600 })
  }
}

/** Their codes are long dead, but the addresses are somebody's. */
export function deleteOldMessages(dataFolder: string) {
  const folder = outboxOf(dataFolder)
  if (!existsSync(folder)) return
  for (const name of readdirSync(folder)) {
    const file = join(folder, name)
    const { mtimeMs = Infinity } = statSync(file, { throwIfNoEntry: false }) ?? {}
    if (Date.now() - mtimeMs > LIFE_MS) rmSync(file, { force: true })
  }
}
