import { readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import type { BrowserContextOptions, Page } from 'playwright-core'
import { inject } from 'vitest'
import type { LoginReply } from '@/services/authApi'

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

/** On the login page. */
export async function signInWithPassword(page: Page, email: string, password = PASSWORD) {
  await page.getByRole('radio', { name: 'Password' }).click()
  await page.getByLabel('Account').fill(email)
  await page.getByLabel('Password', { exact: true }).fill(password)
  await page.getByRole('button', { name: 'Sign in', exact: true }).click()
}

/** An account of its own, on the real server. */
export interface Account {
  email: string
  /** A browser in which the user is signed in already. */
  browser: BrowserContextOptions
  ask: <Data>(path: string, body?: object) => Promise<Data>
}

export async function newAccount(): Promise<Account> {
  const email = newEmail()
  await askServer('/auth/email/send-code', { email })
  const session = await askServer<LoginReply>('/auth/email/register', {
    email,
    code: readCode(email),
    password: PASSWORD,
    nickname: 'Lin',
  })
  const stored = {
    access_token: session.access_token,
    refresh_token: session.refresh_token ?? '',
    user_info: JSON.stringify(session.user),
  }
  const localStorage = Object.entries(stored).map(([name, value]) => ({ name, value }))
  const origins = [{ origin: inject('appUrl'), localStorage }]
  return {
    email,
    browser: { storageState: { cookies: [], origins } },
    ask: (path, body) => askServer(path, body, session.access_token),
  }
}

async function askServer<Data>(path: string, body?: object, token = ''): Promise<Data> {
  const reply = await fetch(`${inject('appUrl')}/api${path}`, {
    method: body ? 'POST' : 'GET',
    headers: { 'Content-Type': 'application/json', Authorization: token && `Bearer ${token}` },
    body: body && JSON.stringify(body),
  })
  const { code, msg, data } = await reply.json()
  if (code !== 0) throw new Error(`${path}: ${msg}`)
  return data
}
