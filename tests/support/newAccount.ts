import { readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { inject } from 'vitest'

export const PASSWORD = 'cannon on the fifth'

let accounts = 0
export const newEmail = () => `player${Date.now()}.${++accounts}@example.com`

/** The last code that the server sent to the address. */
export function readCode(email: string): string {
  const outbox = join(inject('dataFolder'), 'outbox')
  const messages = readdirSync(outbox)
    .toSorted()
    .map((name) => readFileSync(join(outbox, name), 'utf8'))
  const message = messages.findLast((text) => text.startsWith(`To: ${email}\n`)) ?? ''
  return /\b\d{6}\b/.exec(message)?.[0] ?? ''
}
