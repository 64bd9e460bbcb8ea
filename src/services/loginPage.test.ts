// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest'
import { goLogin, returnFromLogin } from './loginPage'

const assign = vi.fn()
const replace = vi.fn()

beforeEach(() => {
  // Calls are recorded here instead of leaving the page, so the tests can read the address that
  // was asked for.
  vi.stubGlobal('location', { assign, replace })
})

it('leaves for the login page with the way back and what the user was about to do', async () => {
  await goLogin({ redirect: '/records', pendingAction: 'save' })
  expect(assign).toHaveBeenCalledWith('/auth/#/login?redirect=%2Frecords&pendingAction=save')
})

it.each([
  ['stays where it is', 'the login page can’t be had', false],
  ['leaves all the same', 'the browser is wrong', true],
])('%s without a network, where %s', async (_, _reason, isReached) => {
  // Once is enough, as `goLogin` reads `onLine` a single time.
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValueOnce(false)
  vi.stubGlobal('fetch', () =>
    isReached ? Promise.resolve(new Response('')) : Promise.reject(new TypeError('no network')),
  )
  // The spy is shared, and the call of the test before would otherwise be counted here.
  assign.mockClear()
  await goLogin({})
  expect(assign).toHaveBeenCalledTimes(isReached ? 1 : 0)
})

// An empty `x` is dropped, `path=3` replaces `1 2`, only the first question mark splits, and a
// foreign address ends up behind the hash as a mere route.
it.each([
  ['/records?tab=mine', { page: 2, x: '' }, '/#/records?tab=mine&page=2'],
  ['/r/a?path=1+2', { path: '3' }, '/#/r/a?path=3'],
  ['/records/all?q=who?&sort=title_asc', {}, '/#/records/all?q=who%3F&sort=title_asc'],
  ['https://elsewhere.example', {}, '/#https://elsewhere.example'],
])('returns to %s inside the application', async (path, query, url) => {
  await returnFromLogin(path, query)
  expect(replace).toHaveBeenLastCalledWith(url)
})
