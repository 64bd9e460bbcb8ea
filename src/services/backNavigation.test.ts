/*
 * Checks where `goUp` and `goBackOr` lead, and whether they get there by going back or by a new
 * entry. Both decide by the `back` path in the history state, which the tests set by hand.
 */
import { expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { goBackOr, goUp } from './backNavigation'

/** A router whose history has this entry before the present one, or none. */
async function routerAfter(back: string | null) {
  const history = createMemoryHistory()
  Object.defineProperty(history, 'state', { value: { back } })
  const routes = [{ path: '/:path(.*)*', component: { render: () => null } }]
  const router = createRouter({ history, routes })
  await router.push('/profile')
  // Navigates for real, so that the `afterEach` hook with which `goBackOr` drops a query still
  // runs.
  const returned = vi.spyOn(router, 'back').mockImplementation(() => void router.push(back ?? '/'))
  return { router, returned }
}

/**
 * Neither function returns its navigation, so a timer lets the pending promises finish first.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve))

it.each([
  ['/r/4mZ?path=h2e2', '/r/4mZ?path=h2e2'],
  ['/', '/'],
  ['/settings?x=1', '/'],
  [null, '/'],
])('leads up from a screen opened from %s to %s', async (back, path) => {
  const { router, returned } = await routerAfter(back)
  goUp(router)
  await settled()
  expect(router.currentRoute.value.fullPath).toBe(path)
  // For '/' the path alone would prove nothing, as the fallback leads there too.
  expect(returned).toHaveBeenCalledTimes(path === back ? 1 : 0)
})

// The first row goes back and then replaces the entry to lose `?from=menu`; the second keeps it.
it.each([
  ['/settings/about?from=menu', {}, true, '/settings/about'],
  ['/settings/about?from=menu', { keepQuery: true }, true, '/settings/about?from=menu'],
  ['/', {}, false, '/settings/about'],
])('returns to the screen before, %s, with %o', async (back, options, returns, path) => {
  const { router, returned } = await routerAfter(back)
  goBackOr(router, '/settings/about', options)
  await settled()
  expect(router.currentRoute.value.fullPath).toBe(path)
  expect(returned).toHaveBeenCalledTimes(returns ? 1 : 0)
})
