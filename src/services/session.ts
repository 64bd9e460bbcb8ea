import { showToast } from 'vant'
import { type Ref, ref } from 'vue'
import { translate } from '@/locales'
import { sendRequest } from './httpRequest'
import { platform } from './platform'
import type { ServerReply } from './serverReply'
import { keepInTab, takeFromTab } from './tabNotes'
import { tokenExpiresWithin } from './tokenExpiry'

const REFRESH_TIMEOUT_MS = 10_000
/** A token that ends while its request is on the way would cost a second round. */
const REFRESH_AHEAD_SECONDS = 60
/** When the session of this tab ended, in milliseconds. */
const EXPIRED_KEY = 'QIVORA_SESSION_EXPIRED'
/** Whoever comes to the login page later has read the message. */
const UNREAD_MS = 5000

export interface TokenReply {
  access_token: string
  /** A refresh may leave the refresh token as it is. */
  refresh_token?: string
}

/** What requests need to know of the signed-in user, and may do to the session. */
export interface AccountSession {
  accessToken: Readonly<Ref<string | null>>
  refreshToken: Readonly<Ref<string | null>>
  /** Moves with every sign-in and sign-out. */
  session: Readonly<Ref<number>>
  setTokens(tokens: TokenReply): void
  expire(): void
}

let account: AccountSession = {
  accessToken: ref(null),
  refreshToken: ref(null),
  session: ref(0),
  setTokens() {},
  expire() {},
}
let pendingRefresh: Promise<boolean> | null = null

/** Takes the session in whose name requests go out. Until then nobody is signed in. */
export function provideSession(session: AccountSession): void {
  account = session
}

/** Remembers the session. The answer tells whether it is still the same. */
export function sessionTicket(): () => boolean {
  const { session } = account
  const before = session.value
  return () => session.value === before
}

/** The access token to send, renewed when it is about to end; null when nobody is signed in. */
export async function usableAccessToken(): Promise<string | null> {
  const { accessToken, refreshToken } = account
  const token = accessToken.value
  if (!token || !refreshToken.value || !tokenExpiresWithin(token, REFRESH_AHEAD_SECONDS)) {
    return token
  }
  const isSameSession = sessionTicket()
  await refreshAccessToken()
  return isSameSession() ? accessToken.value : null
}

/** Renews the access token; every caller meanwhile shares the one refresh. */
export function refreshAccessToken(): Promise<boolean> {
  pendingRefresh ??= refresh().finally(() => {
    pendingRefresh = null
  })
  return pendingRefresh
}

/** Signs the user out of this page because the server no longer knows the session. */
export function expireSession(): void {
  if (account.accessToken.value === null) return
  account.expire()
  keepInTab(EXPIRED_KEY, Date.now())
  tellExpired()
}

const tellExpired = () => showToast(translate('shellUi.sessionExpired'))

/** Many screens leave for the login page at once, before anybody could read why. */
export function tellRecentExpiry(): void {
  if (Date.now() - Number(takeFromTab(EXPIRED_KEY)) < UNREAD_MS) tellExpired()
}

async function refresh(): Promise<boolean> {
  const { refreshToken, setTokens } = account
  const isSameSession = sessionTicket()
  if (!refreshToken.value || tokenExpiresWithin(refreshToken.value)) {
    expireSession()
    return false
  }
  const reply = await requestTokens(refreshToken.value)
  // Signed out meanwhile, or in as somebody else: this reply belongs to nobody on this page.
  if (!reply || !isSameSession()) return false

  if (reply.code === 0 && reply.data?.access_token) {
    setTokens(reply.data)
    return true
  }
  expireSession()
  return false
}

/** null when the server couldn't be asked, which says nothing about the session. */
async function requestTokens(refreshToken: string): Promise<ServerReply<TokenReply> | null> {
  try {
    const { data } = await sendRequest<ServerReply<TokenReply> | undefined>({
      method: 'POST',
      url: `${platform.API_BASE}/auth/refresh`,
      body: { refresh_token: refreshToken },
      timeoutMs: REFRESH_TIMEOUT_MS,
      transport: platform.httpTransport,
    })
    return data ?? null
  } catch {
    return null
  }
}
