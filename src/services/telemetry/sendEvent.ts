import { platform } from '../platform'

const PLAIN_REQUEST_TIMEOUT_MS = 10_000
const HEADERS = { 'Content-Type': 'text/plain;charset=UTF-8' }

/** Sends by the first means that takes it; the first two go through while the page is being left. */
export function sendEvent(body: string): void {
  const url = `${platform.API_BASE}/client-events`
  if (navigator.sendBeacon?.(url, body)) return

  fetch(url, { method: 'POST', headers: HEADERS, body, keepalive: true }).catch(() =>
    sendPlain(url, body),
  )
}

function sendPlain(url: string, body: string): void {
  const request = new AbortController()
  setTimeout(() => request.abort(), PLAIN_REQUEST_TIMEOUT_MS)
  fetch(url, { method: 'POST', headers: HEADERS, body, signal: request.signal }).catch(() => {})
}
