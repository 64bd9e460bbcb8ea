import { i18n } from '@/locales'
import { clientHeaders } from './clientIdentity'
import { ConsentRequiredError, isConsentGranted } from './consent'
import { HttpError, type HttpResponse, isUnauthorized, sendRequest } from './httpRequest'
import { platform } from './platform'
import { type QueryParams, queryString } from './queryString'
import { type ServerReply, isServerReply } from './serverReply'
import { refreshAccessToken, sessionTicket, usableAccessToken } from './session'

const DEFAULT_TIMEOUT_MS = 15_000

export interface RequestOptions {
  timeoutMs?: number
  signal?: AbortSignal
}

export interface UpgradeRequired {
  update: object | null
}

interface ApiRequest extends RequestOptions {
  method: 'GET' | 'POST'
  path: string
  body?: unknown
}

type ApiResponse<Data> = HttpResponse<ServerReply<Data>>

const upgradeListeners: ((info: UpgradeRequired) => void)[] = []
let connectionFailed = () => {}

/** The way to the application's own server: identity, session and its renewal are taken care of. */
export const apiClient = {
  get<Data>(
    path: string,
    { params = {}, ...options }: RequestOptions & { params?: QueryParams } = {},
  ): Promise<ApiResponse<Data>> {
    return send({ method: 'GET', path: path + queryString(params), ...options })
  },

  /** A form goes out as multipart, anything else as JSON. */
  post<Data>(path: string, body?: unknown, options?: RequestOptions): Promise<ApiResponse<Data>> {
    return send({ method: 'POST', path, body, ...options })
  },
}

/** Called whenever the server refuses this client as too old. */
export function onUpgradeRequired(listener: (info: UpgradeRequired) => void): void {
  upgradeListeners.push(listener)
}

/** `watcher` is told of every request that found no server. */
export function reportConnectionFailuresTo(watcher: () => void): void {
  connectionFailed = watcher
}

export function upgradeRequiredInfo(status: number, body: unknown): UpgradeRequired | null {
  if (status !== 426) return null
  const data = isServerReply(body) ? body.data : null
  const update = typeof data === 'object' && data !== null && 'update' in data ? data.update : null
  return { update: typeof update === 'object' ? update : null }
}

async function send<Data>(request: ApiRequest, isReplay = false): Promise<ApiResponse<Data>> {
  if (!isConsentGranted()) throw new ConsentRequiredError()

  const isSameSession = sessionTicket()
  const token = await usableAccessToken()
  try {
    return await sendOnce(request, token)
  } catch (error) {
    reportFailure(error)
    // A request of an ended session must not be repeated under the name of whoever signed in since.
    if (!isUnauthorized(error) || !token || isReplay || !isSameSession()) throw error

    if (await refreshAccessToken()) return send(request, true)
    // Without an answer to the renewal, the session may well go on.
    if (isSameSession()) throw new HttpError('ERR_NETWORK', 'the session could not be renewed')
    throw error
  }
}

async function sendOnce<Data>(
  { method, path, body, signal, timeoutMs = DEFAULT_TIMEOUT_MS }: ApiRequest,
  token: string | null,
): Promise<ApiResponse<Data>> {
  // Refusals come worded for the user, who may have chosen another language than the browser's.
  const headers = { ...clientHeaders(), 'Accept-Language': i18n.global.locale.value }
  const response = await sendRequest<ServerReply<Data>>({
    method,
    url: platform.API_BASE + path,
    headers: token ? { ...headers, Authorization: `Bearer ${token}` } : headers,
    body,
    signal,
    timeoutMs,
  })
  if (!isServerReply(response.data)) {
    throw new HttpError('ERR_BODY', 'the reply is not from the server', response)
  }
  return response
}

function reportFailure(error: unknown): void {
  if (!(error instanceof HttpError)) return
  if (!error.response) {
    if (error.code !== 'ERR_CANCELED') connectionFailed()
    return
  }
  const upgrade = upgradeRequiredInfo(error.response.status, error.response.data)
  if (!upgrade) return
  for (const listener of upgradeListeners) {
    try {
      listener(upgrade)
    } catch (listenerError) {
      console.warn('[api] an upgrade listener failed', listenerError)
    }
  }
}
