import { randomUUID } from 'node:crypto'
import { readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import type { BrowserContextOptions } from 'playwright-core'
import type { LoginReply } from '@/services/authApi'

export const PASSWORD = 'cannon on the fifth'

/** A running application. */
export interface Place {
  appUrl: string
  /** Where its server keeps its data, and the messages that nothing sends. */
  dataFolder: string
}

export const newEmail = () => `player.${randomUUID()}@example.com`

/** The last code that the server sent to the address. */
export function readCode(email: string, { dataFolder }: Pick<Place, 'dataFolder'>): string {
  const outbox = join(dataFolder, 'outbox')
  const messages = readdirSync(outbox)
    .toSorted()
    .map((name) => readFileSync(join(outbox, name), 'utf8'))
  const message = messages.findLast((text) => text.startsWith(`To: ${email}\n`)) ?? ''
  return /\b\d{6}\b/.exec(message)?.[0] ?? ''
}

/** An account of its own, on the real server. */
export interface Account {
  email: string
  /** What a browser stores of the signed-in user. */
  stored: Record<string, string>
  /** A browser in which the user is signed in already. */
  browser: BrowserContextOptions
  ask: <Data>(path: string, body?: object) => Promise<Data>
}

/** Signs a new user up. */
export async function createAccount(place: Place): Promise<Account> {
  const { appUrl } = place
  const email = newEmail()
  await askServer(appUrl, '/auth/email/send-code', { email })
  const session = await askServer<LoginReply>(appUrl, '/auth/email/register', {
    email,
    code: readCode(email, place),
    password: PASSWORD,
    nickname: 'Lin',
  })
  const stored = {
    access_token: session.access_token,
    refresh_token: session.refresh_token ?? '',
    user_info: JSON.stringify(session.user),
  }
  const localStorage = Object.entries(stored).map(([name, value]) => ({ name, value }))
  const origins = [{ origin: appUrl, localStorage }]
  return {
    email,
    stored,
    browser: { storageState: { cookies: [], origins } },
    ask: (path, body) => askServer(appUrl, path, body, session.access_token),
  }
}

export async function askServer<Data>(
  appUrl: string,
  path: string,
  body?: object,
  token = '',
): Promise<Data> {
  const reply = await fetch(`${appUrl}/api${path}`, {
    method: body ? 'POST' : 'GET',
    headers: { 'Content-Type': 'application/json', Authorization: token && `Bearer ${token}` },
    body: body && JSON.stringify(body),
  })
  const { code, msg, data } = await reply.json()
  if (code !== 0) throw new Error(`${path}: ${msg}`)
  return data
}
