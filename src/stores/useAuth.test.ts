// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it } from 'vitest'
import { apiClient } from '@/services/apiClient'
import { serve } from '../../tests/support/serve'
import { useAuthStore } from './auth'
import { useAuth } from './useAuth'

/**
 * Built like a JWT: the middle part is base64 JSON whose exp counts seconds, hence the division by
 * 1000. A negative argument gives a token that has already ended.
 */
const tokenEndingIn = (seconds: number) =>
  `h.${btoa(JSON.stringify({ exp: Date.now() / 1000 + seconds }))}.s`

/**
 * The reply that grants a renewal: code 0 and an access token, without a new refresh token.
 */
const newTokens = (access: string) => ({
  body: { code: 0, msg: '', data: { access_token: access } },
})

/**
 * Signs in through the store directly, so the recorded paths hold no login request. The default
 * tokens carry no end time, so in these tests it takes a 401 to start a renewal.
 */
function signIn({ access = 'old', refresh = 'refresh' } = {}) {
  const user = { id: '1' }
  useAuthStore().applyLoginResponse({ access_token: access, refresh_token: refresh, user })
}

// Tokens are kept in localStorage as well as in the store, so both start afresh; otherwise a
// session would pass into the next test.
beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
})

describe('an access token that is about to end', () => {
  it('is renewed once for all waiting requests', async () => {
    const { requests, paths } = serve((path) => (path === '/auth/refresh' ? newTokens('new') : {}))
    signIn({ access: tokenEndingIn(30) })
    await Promise.all(Array.from({ length: 10 }, () => apiClient.get('/users/me')))
    expect(paths().filter((path) => path === '/auth/refresh')).toHaveLength(1)
    // The first request is the renewal itself; slice(1) leaves those that waited for its token.
    expect(requests.slice(1).every(({ token }) => token === 'Bearer new')).toBe(true)
  })

  it('ends the session when the refresh token has ended too', async () => {
    const { requests } = serve(() => ({}))
    signIn({ access: tokenEndingIn(-5), refresh: tokenEndingIn(-5) })
    await apiClient.get('/game-records/shared')
    // With neither token usable, no renewal is tried and the request goes out without a token.
    expect(requests).toEqual([{ path: '/game-records/shared', token: null }])
    expect(localStorage.getItem('access_token')).toBeNull()
  })
})

describe('a request refused with 401', () => {
  it('is sent again once with a new token', async () => {
    const { paths } = serve((path, token) => {
      if (path === '/auth/refresh') return newTokens('new')
      return token === 'Bearer new' ? {} : { status: 401 }
    })
    signIn()
    await Promise.all([apiClient.get('/a'), apiClient.get('/b')])
    // Each path appears twice, refused and replayed, but one renewal serves both. Sorting makes
    // the check independent of the order in which parallel requests go out.
    expect(paths().toSorted()).toEqual(['/a', '/a', '/auth/refresh', '/b', '/b'])
  })

  it.each([
    ['no network', new TypeError('no network')],
    ['a server in trouble', { status: 500 }],
  ])('keeps the session when %s leaves its renewal open', async (_, answer) => {
    serve((path) => (path === '/auth/refresh' ? answer : { status: 401 }))
    signIn()
    // Neither answer says that the session is over, so the old token stays; the error carries no
    // response, not even the 401.
    await expect(apiClient.get('/a')).rejects.toMatchObject({ response: null })
    expect(localStorage.getItem('access_token')).toBe('old')
  })

  it('fails for good when the replay is refused too, and keeps the session', async () => {
    const { paths } = serve((path) =>
      path === '/auth/refresh' ? newTokens('new') : { status: 401 },
    )
    signIn()
    await expect(apiClient.get('/a')).rejects.toMatchObject({ response: { status: 401 } })
    // A second renewal after the refused replay would show up here as another /auth/refresh.
    expect(paths()).toEqual(['/a', '/auth/refresh', '/a'])
    expect(useAuthStore().accessToken).toBe('new')
  })

  it('ends the session when the server refuses to renew it', async () => {
    // Code 1 in the body is a clear refusal, unlike the 500 above, which settles nothing.
    serve((path) => (path === '/auth/refresh' ? { body: { code: 1, msg: '' } } : { status: 401 }))
    signIn()
    await expect(apiClient.get('/a')).rejects.toThrow()
    expect(useAuthStore().isLoggedIn).toBe(false)
  })

  it('leaves the session alone that another tab has begun since', async () => {
    serve((path) => (path === '/auth/refresh' ? { body: { code: 1, msg: '' } } : { status: 401 }))
    signIn()
    // Only the storage changes, as when another tab writes to it; the store here still holds its
    // own refresh token. Ending this session must not erase the other one.
    localStorage.setItem('refresh_token', 'of another tab')
    await expect(apiClient.get('/a')).rejects.toThrow()
    expect(useAuthStore().isLoggedIn).toBe(false)
    expect(localStorage.getItem('refresh_token')).toBe('of another tab')
  })

  it('is not repeated under the name of whoever signed in meanwhile', async () => {
    const { paths } = serve((path) => {
      if (path !== '/a') return {}
      // Signing in while /a is under way makes its 401 belong to a former session; a replay would
      // carry the new user's token.
      signIn({ access: 'somebody else' })
      return { status: 401 }
    })
    signIn()
    await expect(apiClient.get('/a')).rejects.toThrow()
    expect(paths()).toEqual(['/a'])
    expect(useAuthStore().accessToken).toBe('somebody else')
  })
})

it('stays signed out when a renewal ends after the sign-out', async () => {
  const { paths } = serve((path) => {
    if (path !== '/auth/refresh') return {}
    // The sign-out falls between the renewal request and its answer, so the token that arrives
    // afterwards must not be stored.
    useAuth().logout()
    return newTokens('new')
  })
  signIn({ access: tokenEndingIn(30) })
  await apiClient.get('/users/me')
  expect(useAuthStore().isLoggedIn).toBe(false)
  expect(localStorage.getItem('access_token')).toBeNull()
  // logout takes the refresh token before it clears the store, so it can still tell the server.
  expect(paths()).toContain('/auth/logout')
})
