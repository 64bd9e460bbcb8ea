import { resolve } from 'node:path'
import { SHORTEST_SECRET } from './secrets'

export type CaptchaMode = 'off' | 'observe' | 'enforce'

/** Everything that can be set from outside. Without a single one of them the server runs too. */
export interface Settings {
  host: string
  port: number
  /** Secrets, the embedded database, and messages that nothing sends. */
  dataFolder: string
  /** An outside PostgreSQL in place of the embedded one. */
  databaseUrl: string | undefined
  /** Needed where several machines serve one application: they must share it. */
  secret: string | undefined
  /** The address that users see, without a slash at its end. */
  publicUrl: string | undefined
  /** How many reverse proxies stand before the server and name the client's address. */
  trustedProxies: number
  captcha: CaptchaMode
  mail: { smtpUrl: string; from: string } | undefined
  smsWebhook: string | undefined
  wechat: { appId: string; appSecret: string } | undefined
  /** An outside opening database that answers in place of the built-in table. */
  chessDbUrl: string | undefined
}

type Environment = Readonly<Record<string, string | undefined>>

export function readSettings(environment: Environment = process.env): Settings {
  const text = (name: string) => environment[name]?.trim() || undefined
  const smtpUrl = text('SMTP_URL')
  const appId = text('WECHAT_APP_ID')
  const appSecret = text('WECHAT_APP_SECRET')
  return {
    host: text('HOST') ?? '127.0.0.1',
    port: readWhole('PORT', text('PORT') ?? '8787'),
    dataFolder: resolve(text('DATA_DIR') ?? 'data'),
    databaseUrl: text('DATABASE_URL'),
    secret: readSecret(text('SECRET')),
    publicUrl: text('PUBLIC_URL')?.replace(/\/+$/, ''),
    trustedProxies: readWhole('TRUSTED_PROXIES', text('TRUSTED_PROXIES') ?? '0'),
    captcha: readCaptchaMode(text('CAPTCHA') ?? 'off'),
    mail: smtpUrl
      ? { smtpUrl, from: text('MAIL_FROM') ?? 'Qivora <no-reply@localhost>' }
      : undefined,
    smsWebhook: text('SMS_WEBHOOK'),
    wechat: appId && appSecret ? { appId, appSecret } : undefined,
    chessDbUrl: text('CHESSDB_URL'),
  }
}

function readWhole(name: string, value: string): number {
  if (!/^\d{1,5}$/.test(value)) throw new Error(`${name} must be a whole number, not "${value}".`)
  return Number(value)
}

function readSecret(value: string | undefined): string | undefined {
  if (value && value.length < SHORTEST_SECRET) {
    throw new Error(`SECRET must have ${SHORTEST_SECRET} characters or more.`)
  }
  return value
}

function readCaptchaMode(value: string): CaptchaMode {
  if (value === 'off' || value === 'observe' || value === 'enforce') return value
  throw new Error(`CAPTCHA must be "off", "observe" or "enforce", not "${value}".`)
}
