// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { watch } from 'vue'
import { useAuthStore } from './auth'

// The fake clock lets `storeElsewhere` run the timers that the storage events start before it
// returns, so a test can read the store straight after.
beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  setActivePinia(createPinia())
})
afterEach(() => vi.useRealTimers())

/** What another tab of the application stores, one key after another. */
function storeElsewhere(entries: Record<string, string>) {
  // Keys that `entries` leaves out are gone afterwards, which is how `{}` stands for a sign-out.
  localStorage.clear()
  for (const [key, text] of Object.entries(entries)) {
    localStorage.setItem(key, text)
    // A page gets no storage event for its own writes, so the test sends it by hand.
    window.dispatchEvent(new StorageEvent('storage', { key }))
  }
  window.dispatchEvent(new StorageEvent('storage', { key: null }))
  vi.runAllTimers()
}

const lin = { access_token: 'a', refresh_token: 'r', user_info: '{"id":"lin"}' }

it('follows another tab that signs in, renews its token and signs out', () => {
  const auth = useAuthStore()
  storeElsewhere(lin)
  expect(auth.user).toEqual({ id: 'lin' })
  const { session } = auth

  // The refresh token is still `r`, so `follow` leaves the session number alone. Below, `s`
  // replaces `r` and the number rises.
  storeElsewhere({ ...lin, access_token: 'renewed' })
  expect([auth.accessToken, auth.session]).toEqual(['renewed', session])

  storeElsewhere({ access_token: 'b', refresh_token: 's', user_info: '{"id":"wen"}' })
  expect(auth.user).toEqual({ id: 'wen' })
  expect(auth.session).toBeGreaterThan(session)

  storeElsewhere({})
  expect([auth.isLoggedIn, auth.user]).toEqual([false, null])
})

it('hears of a deleted account before somebody else is there, also where a tab in the background hears of both late', () => {
  const auth = useAuthStore()
  storeElsewhere(lin)
  const seen: unknown[] = []
  // With `sync` the watcher runs at each assignment in `follow`. Batched, it would see only the
  // final state and miss that `deleted` changes while the user is still `lin`.
  watch([() => auth.deleted, () => auth.user?.id], (now) => seen.push(now), { flush: 'sync' })
  storeElsewhere({ ...lin, user_info: '{"id":"wen"}', deleted_user: 'lin' })
  expect(seen).toEqual([
    [['lin'], 'lin'],
    [['lin'], 'wen'],
  ])
})
