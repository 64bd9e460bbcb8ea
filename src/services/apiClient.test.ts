// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { useAuthStore } from '@/stores/auth'
import { useNetStore } from '@/stores/net'
import { useAuth } from '@/stores/useAuth'
import { apiClient, onUpgradeRequired } from './apiClient'

type Answer = { status?: number; body?: unknown } | Error

/** A server in the place of the network: answers by path and keeps what it was asked. */
function serve(answer: (path: string, token: string | null) => Answer | Promise<Answer>) {
  const requests: { path: string; token: string | null }[] = []
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const token = new Headers(init.headers).get('Authorization')
    const path = url.replace('/api', '')
    requests.push({ path, token })
    const reply = await answer(path, token)
    if (reply instanceof Error) throw reply
    const { status = 200, body = { code: 0, msg: '', data: null } } = reply
    return new Response(JSON.stringify(body), { status })
  })
  const paths = () => requests.map(({ path }) => path)
  return { requests, paths }
}

const tokenEndingIn = (seconds: number) =>
  `h.${btoa(JSON.stringify({ exp: Date.now() / 1000 + seconds }))}.s`

const newTokens = (access: string) => ({
  body: { code: 0, msg: '', data: { access_token: access } },
})

function signIn({ access = 'old', refresh = 'refresh' } = {}) {
  const user = { id: '1' }
  useAuthStore().applyLoginResponse({ access_token: access, refresh_token: refresh, user })
}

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
    expect(requests.slice(1).every(({ token }) => token === 'Bearer new')).toBe(true)
  })

  it('ends the session when the refresh token has ended too', async () => {
    const { requests } = serve(() => ({}))
    signIn({ access: tokenEndingIn(-5), refresh: tokenEndingIn(-5) })
    await apiClient.get('/game-records/shared')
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
    expect(paths().toSorted()).toEqual(['/a', '/a', '/auth/refresh', '/b', '/b'])
  })

  it('fails for good when the replay is refused too, and keeps the session', async () => {
    const { paths } = serve((path) =>
      path === '/auth/refresh' ? newTokens('new') : { status: 401 },
    )
    signIn()
    await expect(apiClient.get('/a')).rejects.toMatchObject({ response: { status: 401 } })
    expect(paths()).toEqual(['/a', '/auth/refresh', '/a'])
    expect(useAuthStore().accessToken).toBe('new')
  })

  it('ends the session when the server refuses to renew it', async () => {
    serve((path) => (path === '/auth/refresh' ? { body: { code: 1, msg: '' } } : { status: 401 }))
    signIn()
    await expect(apiClient.get('/a')).rejects.toThrow()
    expect(useAuthStore().isLoggedIn).toBe(false)
  })

  it('leaves the session alone that another tab has begun since', async () => {
    serve((path) => (path === '/auth/refresh' ? { body: { code: 1, msg: '' } } : { status: 401 }))
    signIn()
    localStorage.setItem('refresh_token', 'of another tab')
    await expect(apiClient.get('/a')).rejects.toThrow()
    expect(useAuthStore().isLoggedIn).toBe(false)
    expect(localStorage.getItem('refresh_token')).toBe('of another tab')
  })

  it('is not repeated under the name of whoever signed in meanwhile', async () => {
    const { paths } = serve((path) => {
      if (path !== '/a') return {}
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
    useAuth().logout()
    return newTokens('new')
  })
  signIn({ access: tokenEndingIn(30) })
  await apiClient.get('/users/me')
  expect(useAuthStore().isLoggedIn).toBe(false)
  expect(localStorage.getItem('access_token')).toBeNull()
  expect(paths()).toContain('/auth/logout')
})

it('tells the network monitor of lost requests, but not of cancelled ones', async () => {
  const lost = vi.spyOn(useNetStore(), 'reportNetworkError')
  serve(() => new TypeError('Failed to fetch'))
  const cancelled = apiClient.get('/a', { signal: AbortSignal.abort() })
  await expect(cancelled).rejects.toMatchObject({ code: 'ERR_CANCELED' })
  expect(lost).not.toHaveBeenCalled()
  await expect(apiClient.get('/a')).rejects.toMatchObject({ code: 'ERR_NETWORK' })
  expect(lost).toHaveBeenCalledOnce()
})

it('hands a required update to its listeners', async () => {
  const listener = vi.fn()
  onUpgradeRequired(listener)
  const update = { latest_build: 7 }
  serve(() => ({ status: 426, body: { code: 1, msg: '', data: { update } } }))
  await expect(apiClient.get('/a')).rejects.toThrow()
  expect(listener).toHaveBeenCalledWith({ update })
})

it('takes a foreign page in the place of a reply for a failure', async () => {
  serve(() => ({ body: '<html>Please sign in to the hotel network</html>' }))
  await expect(apiClient.get('/a')).rejects.toMatchObject({ code: 'ERR_BODY' })
})

it('leaves absent query values out and repeats the key of a list', async () => {
  const { paths } = serve(() => ({}))
  await apiClient.get('/x', { params: { a: null, b: undefined, c: '', d: [1, 2] } })
  expect(paths()).toEqual(['/x?c=&d=1&d=2'])
})
