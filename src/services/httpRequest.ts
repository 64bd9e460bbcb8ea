import { errorMessage } from '@/core/errorMessage'

export interface HttpResponse<Body = unknown> {
  status: number
  data: Body
}

export type HttpFailure = 'ERR_NETWORK' | 'ERR_TIMEOUT' | 'ERR_CANCELED' | 'ERR_STATUS' | 'ERR_BODY'

/** A request that brought no usable reply. `response` is there when the server answered at all. */
export class HttpError extends Error {
  override readonly name = 'HttpError'

  constructor(
    readonly code: HttpFailure,
    message: string,
    readonly response: HttpResponse | null = null,
    options?: ErrorOptions,
  ) {
    super(message, options)
  }
}

/** The server wants to know who asks, and no session could tell it. */
export function isUnauthorized(error: unknown): boolean {
  return error instanceof HttpError && error.response?.status === 401
}

export interface HttpRequest {
  method: 'GET' | 'POST'
  url: string
  headers?: Record<string, string>
  /** A form goes out as it is, anything else as JSON. */
  body?: unknown
  timeoutMs: number
  signal?: AbortSignal
  /** Returns a reply of any status. Without this, a status outside 200 to 299 is a failure. */
  anyStatus?: boolean
  /** The reply is plain text, not JSON. */
  asText?: boolean
  /** In the place of the page's own fetch. */
  transport?: typeof fetch | null
}

/** One plain request: no identity, no session, no retries. */
export async function sendRequest<Body = unknown>(
  request: HttpRequest,
): Promise<HttpResponse<Body>> {
  const { signal, timeoutMs } = request
  const abort = new AbortController()
  const cancel = () => abort.abort()
  let timedOut = false
  const timer = setTimeout(() => {
    timedOut = true
    abort.abort()
  }, timeoutMs)
  if (signal?.aborted) cancel()
  signal?.addEventListener('abort', cancel)

  try {
    return await exchange<Body>(request, abort.signal)
  } catch (error) {
    if (error instanceof HttpError) throw error
    if (timedOut) throw new HttpError('ERR_TIMEOUT', `no reply within ${timeoutMs} ms`)
    if (signal?.aborted) throw new HttpError('ERR_CANCELED', 'canceled')
    throw new HttpError('ERR_NETWORK', errorMessage(error), null, { cause: error })
  } finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', cancel)
  }
}

async function exchange<Body>(
  { method, url, headers = {}, body, anyStatus, asText, transport }: HttpRequest,
  signal: AbortSignal,
): Promise<HttpResponse<Body>> {
  const isForm = body instanceof FormData
  const hasJson = body !== undefined && !isForm
  const reply = await (transport ?? fetch)(url, {
    method,
    headers: hasJson ? { ...headers, 'Content-Type': 'application/json' } : headers,
    body: isForm ? body : hasJson ? JSON.stringify(body) : undefined,
    signal,
  })
  const text = await reply.text()
  if (!reply.ok && !anyStatus) {
    const response = { status: reply.status, data: parseJson(text) }
    throw new HttpError('ERR_STATUS', `HTTP status ${reply.status}`, response)
  }
  return { status: reply.status, data: asText ? text : parseJson(text) }
}

/** Undefined for a body that isn't JSON, like the page that a hotel's network puts in place of a reply. */
function parseJson(text: string) {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
