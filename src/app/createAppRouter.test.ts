// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory } from 'vue-router'
import { BOARD_ROUTE_NAMES } from '@/services/boardRouteNames'
import { useClientConfigStore } from '@/stores/clientConfig'
import { APP_ROUTES } from './appRoutes'
import { createAppRouter } from './createAppRouter'

/**
 * One empty screen takes the place of every route's own component, so no real screen has to load.
 * Routes without a component stay as they are.
 */
const screen = { render: () => null }

// createAppRouter reads its stores outside any component and so needs an active Pinia. A new one
// for each test keeps a required update from reaching the next.
beforeEach(() => {
  setActivePinia(createPinia())
  // The addresses are in question here, not the screens behind them.
  for (const route of APP_ROUTES) if (route.component) route.component = screen
})

/**
 * The push settles once guards and redirects are through, so callers can read the final route at
 * once. The memory history leaves the address of the test page alone.
 */
async function visit(address: string) {
  const router = createAppRouter(createMemoryHistory())
  await router.push(address)
  return router
}

// Each row holds the address, the name of the route it should end at, and the full path expected
// there. Redirects show as a changed path: "/settings/engine" ends at "/settings/analysis". With
// undefined as the third value the default applies, and the address must come out unchanged,
// "%20w" included.
test.each([
  ['/', 'main', '/'],
  ['/jieqi', 'main', '/'],
  ['//', 'main', '/'],
  ['/rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR%20w', 'main', undefined],
  ['/settings/foo', 'main', '/settings/foo'],
  ['/r/abc', 'record', '/r/abc'],
  ['/c/12/3', 'collectionRead', '/c/12/3'],
  ['/settings', 'settings', '/settings'],
  ['/settings/privacy', 'settings', '/settings/privacy'],
  ['/settings/engine', 'settings', '/settings/analysis'],
  ['/settings/cloud', 'settings', '/settings/play'],
  ['/settings/general', 'settings', '/settings/display'],
  ['/settings/changelog', 'settings', '/settings/about'],
  ['/settings/play/advanced', 'settingsAdvanced', '/settings/play/advanced'],
  ['/settings/sound/advanced', 'main', '/settings/sound/advanced'],
  ['/settings/skins/edit/7', 'skinEditor', '/settings/skins/edit/7'],
  ['/records/collection/12', 'collection', '/records/collection/12'],
  ['/records/folder/x', 'records', '/records?tab=files&root=x'],
  [
    '/records/folder/docs?path=a/b&page=3',
    'records',
    '/records?tab=files&root=docs&path=a/b&page=3',
  ],
  ['/study/card/5', 'studyCard', '/study/card/5'],
  ['/study', 'study', '/study'],
  ['/update-required', 'main', '/'],
])('%s shows %s', async (address, name, fullPath = address) => {
  const { currentRoute } = await visit(address)
  expect([currentRoute.value.name, currentRoute.value.fullPath]).toEqual([name, fullPath])
})

// The slashes of a position split it into ten segments of one repeated parameter, and "%20" is
// decoded, so the last segment "4K4%20b" arrives as "4K4 b".
test('a position keeps its segments and its blank', async () => {
  const { currentRoute } = await visit('/4k4/9/9/9/9/9/9/9/9/4K4%20b')
  const { fen } = currentRoute.value.params
  expect(fen).toEqual(['4k4', '9', '9', '9', '9', '9', '9', '9', '9', '4K4 b'])
  expect(BOARD_ROUTE_NAMES.has(currentRoute.value.name)).toBe(true)
})

// The query goes along to the other page. In the second row the slash of "/records" is encoded as
// "%2F", and the empty pendingAction is dropped.
test.each([
  ['/login', '/auth/#/login'],
  ['/login?redirect=/records&pendingAction=', '/auth/#/login?redirect=%2Frecords'],
  ['/setup-profile?pendingAction=save', '/auth/#/setup-profile?pendingAction=save'],
])('%s leaves for the login page', async (address, page) => {
  // The spy keeps the test page where it is. The guard then refuses the navigation, which is why
  // the router still stands at "/records" after the push.
  const replace = vi.spyOn(window.location, 'replace').mockImplementation(() => {})
  const router = await visit('/records')
  await router.push(address)
  expect(replace).toHaveBeenCalledWith(page)
  expect(router.currentRoute.value.path).toBe('/records')
})

test('a required update lets nothing else through until it is no longer required', async () => {
  const router = await visit('/records')
  const clientConfig = useClientConfigStore()
  clientConfig.markRequired(null, 'test')
  // The watcher on the store runs later, and nobody awaits the navigation it starts, so the test
  // has to poll. The push after it checks the guard instead of the watcher.
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('updateRequired'))
  await router.push('/study')
  expect(router.currentRoute.value.name).toBe('updateRequired')
  clientConfig.$dispose()
})
