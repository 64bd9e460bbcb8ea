import { randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, rmSync, statSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { createTransport } from 'nodemailer'
import type { AccountKind } from '@/core/accountRules'
import type { Settings } from '../settings'
import type { Address } from './address'

export interface Message {
  to: Address
  subject: string
  text: string
}

export type SendMessage = (message: Message) => Promise<void>

/** How long a message stays in the outbox. */
const LIFE_MS = 24 * 60 * 60 * 1000

type Senders = Pick<Settings, 'mail' | 'smsWebhook'>

/**
 * Without any sender the outbox takes all codes, for who tries the application alone. Once one is set
 * there are users, who would wait in vain for what lies there.
 */
export function canSendTo(kind: AccountKind, { mail, smsWebhook }: Senders): boolean {
  if (!mail && !smsWebhook) return true
  return Boolean(kind === 'email' ? mail : smsWebhook)
}

/** For who starts the server. */
export function describeSending({ mail, smsWebhook }: Senders): string {
  if (mail && smsWebhook) return 'Login codes go out by mail and to phones.'
  if (mail) return 'Login codes go out by mail. Phones get none until SMS_WEBHOOK is set.'
  if (smsWebhook)
    return 'Login codes go out to phones. Mail addresses get none until SMTP_URL is set.'
  return 'Login codes are only written to the outbox: set SMTP_URL or SMS_WEBHOOK to send them.'
}

/** Mail goes out by SMTP, text messages by a web hook. */
export function createMessenger(settings: Settings): SendMessage {
  const outbox = outboxSender(settings.dataFolder)
  const senders = {
    email: settings.mail ? mailSender(settings.mail) : outbox,
    phone: settings.smsWebhook ? webhookSender(settings.smsWebhook) : outbox,
  }
  return (message) => senders[message.to.kind](message)
}

function mailSender({ smtpUrl, from }: NonNullable<Settings['mail']>): SendMessage {
  const transport = createTransport(smtpUrl)
  return async ({ to, subject, text }) => {
    await transport.sendMail({ from, to: { name: '', address: to.value }, subject, text })
  }
}

function webhookSender(url: string): SendMessage {
  return async ({ to, text }) => {
    const reply = await fetch(url, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ phone: to.value, text }),
      signal: AbortSignal.timeout(10_000),
    })
    if (!reply.ok) throw new Error(`The web hook for text messages answered ${reply.status}.`)
  }
}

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
