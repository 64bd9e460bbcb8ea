import { randomUUID } from 'node:crypto'
import type { Context } from 'hono'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import { type Wording, languageOf, word } from './wording'

/** PostgreSQL's code for it. */
const DISK_FULL = '53100'

/**
 * Throw this to refuse a request. The user reads `wording`; without it, the client says in its own words what
 * failed. Keep the status 200 unless there is a reason: the client takes any other for a broken connection, and
 * after a 401 it renews its token and asks again.
 */
export class Refusal extends Error {
  readonly values: Record<string, string>
  readonly errorCode: string | undefined
  readonly status: ContentfulStatusCode

  constructor(
    readonly wording?: Wording,
    options: {
      values?: Record<string, string>
      errorCode?: string
      status?: ContentfulStatusCode
    } = {},
  ) {
    super(wording ?? 'refused')
    this.values = options.values ?? {}
    this.errorCode = options.errorCode
    this.status = options.status ?? 200
  }
}

/**
 * JSON that is stored as text. The reply takes it as it is: to parse a large game and write it again would keep all
 * other users waiting.
 */
export class StoredJson {
  constructor(readonly text: string) {}
}

export function success(c: Context, data: unknown = null) {
  const json = writeJson({ code: 0, msg: '', data })
  return c.body(json, 200, { 'Content-Type': 'application/json' })
}

function writeJson(data: unknown): string {
  const stored: string[] = []
  const place = randomUUID()
  const json = JSON.stringify(data, (_name, value: unknown) => {
    if (!(value instanceof StoredJson)) return value
    stored.push(value.text)
    return place
  })
  const [beginning, ...rest] = json.split(`"${place}"`)
  return beginning + rest.map((piece, index) => stored[index] + piece).join('')
}

export function failure(c: Context, error: Error) {
  if (error instanceof Refusal) return refuse(c, error)
  // Not the error itself: a database error holds the values of its statement.
  if (!hasClientLeft(c, error)) {
    console.error(`[server] ${c.req.method} ${c.req.path}: ${error.stack ?? error.message}`)
  }
  if (hasCode(error, DISK_FULL)) return refuse(c, new Refusal('diskFull'))
  return c.json({ code: 1, msg: '', data: null }, 500)
}

function refuse(c: Context, { wording, values, errorCode, status }: Refusal) {
  const language = languageOf(c.req.header('Accept-Language'))
  const msg = wording ? word(wording, language, values) : ''
  return c.json({ code: 1, msg, data: errorCode ? { error_code: errorCode } : null }, status)
}

/** Phones often break off in the middle of a request. The server didn't fail then. */
function hasClientLeft(c: Context, error: Error): boolean {
  return c.req.raw.signal.aborted && hasCode(error, 'ECONNRESET')
}

function hasCode(error: Error, code: string): boolean {
  return 'code' in error && error.code === code
}
