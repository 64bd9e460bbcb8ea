import { showToast } from 'vant'
import { translate } from '@/locales'
import { type TokenReply, useAuthStore } from '@/stores/auth'
import { sendRequest } from './httpRequest'
import { platform } from './platform'
import type { ServerReply } from './serverReply'
import { tokenExpiresWithin } from './tokenExpiry'

const REFRESH_TIMEOUT_MS = 10_000

let pendingRefresh: Promise<boolean> | null = null

/** Renews the access token; every caller meanwhile shares the one refresh. */
export function refreshAccessToken(): Promise<boolean> {
  pendingRefresh ??= refresh().finally(() => {
    pendingRefresh = null
  })
  return pendingRefresh
}

/** Signs the user out of this page because the server no longer knows the session. */
export function expireSession(): void {
  const auth = useAuthStore()
  if (!auth.isLoggedIn) return
  auth.expire()
  showToast(translate('shellUi.sessionExpired'))
}

async function refresh(): Promise<boolean> {
  const auth = useAuthStore()
  const { refreshToken, session } = auth
  if (!refreshToken || tokenExpiresWithin(refreshToken)) {
    expireSession()
    return false
  }
  const reply = await requestTokens(refreshToken)
  // Signed out meanwhile, or in as somebody else: this reply belongs to nobody on this page.
  if (!reply || auth.session !== session) return false

  if (reply.code === 0 && reply.data?.access_token) {
    auth.setTokens(reply.data)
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
