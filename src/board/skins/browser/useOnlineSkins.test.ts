// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { HttpError } from '@/services/httpRequest'
import { skinsApi } from '@/services/skinsApi'
import { useNetStore } from '@/stores/net'
import { useOnlineSkins } from './useOnlineSkins'

// Each test queues its own replies on this mock, so nothing goes over the network.
vi.mock('@/services/skinsApi', () => ({ skinsApi: { list: vi.fn() } }))

type Reply = Awaited<ReturnType<typeof skinsApi.list>>

const list = vi.mocked(skinsApi.list)
/**
 * The composable registers watchers and a dispose hook, which need a scope when no component is
 * there.
 */
let scope = effectScope()

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  scope = effectScope()
  list.mockReset()
})

afterEach(() => {
  // Stopping the scope cancels the pending request and the search timer, so neither reaches the
  // next test.
  scope.stop()
  vi.useRealTimers()
})

/**
 * A `code` other than 0 is a refusal, though the HTTP status stays 200.
 */
function page(names: readonly string[], total: number, code = 0): Reply {
  const items = names.map((name) => ({ name }))
  return { status: 200, data: { code, msg: '', data: { total, items } } }
}

async function open() {
  const skins = scope.run(() => useOnlineSkins('board'))
  if (!skins) throw new Error('The scope has ended')
  await settle()
  return { skins, names: () => skins.items.value.map(({ name }) => name).join(' ') }
}

/**
 * Even 0 ms lets waiting promises and watchers run.
 */
const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms)

test('goes on from page to page, and ends where one fails', async () => {
  list.mockResolvedValueOnce(page(['a', 'b'], 5))
  const { skins, names } = await open()
  // A new skin has moved "b" onto the next page.
  list.mockResolvedValueOnce(page(['b', 'c'], 6))
  skins.loadMore()
  // The list asks again while it waits.
  skins.loadMore()
  await settle()
  expect(names()).toBe('a b c')
  // One call is the first page. Of the two `loadMore` calls only one asks, because `loading` is
  // already true at the second.
  expect(list).toHaveBeenCalledTimes(2)

  list.mockResolvedValueOnce(page([], 0, 500))
  skins.loadMore()
  await settle()
  // A failed page ends the list, but gives no reason while there are skins to see.
  expect([names(), skins.finished.value, skins.loadError.value]).toEqual(['a b c', true, null])
})

test('asks once for a word that was typed and confirmed, and forgets what came too late', async () => {
  // The first request is answered after 2000 ms, when the search has long had its reply.
  const late = new Promise<Reply>((resolve) => setTimeout(resolve, 2000, page(['late'], 1)))
  list.mockReturnValueOnce(late).mockResolvedValueOnce(page(['found'], 1))
  const { skins, names } = await open()
  skins.searchInput.value = ' jade '
  await settle(100)
  // Confirming after 100 ms clears the timer that would have asked again at 300 ms.
  skins.resetAndLoad()
  await settle(1000)
  expect(list).toHaveBeenCalledTimes(2)
  expect(list).toHaveBeenLastCalledWith(expect.objectContaining({ search: 'jade', page: 1 }))

  await settle(2000)
  // The first reply has arrived by now and was dropped, as a newer request had begun.
  expect(names()).toBe('found')
})

test.each([
  [new HttpError('ERR_NETWORK', 'no network'), 'offline'],
  [page([], 0, 500), 'failed'],
])('says why there is nothing to see (%#)', async (outcome, reason) => {
  // An error without a response counts as offline, a refusal in the reply as failed.
  list.mockImplementationOnce(async () => {
    if (outcome instanceof Error) throw outcome
    return outcome
  })
  const { skins, names } = await open()
  expect(skins.loadError.value).toBe(reason)

  const net = useNetStore()
  // The reload hangs on coming back online, so the connection has to be lost first.
  net.navigatorOnline = false
  await settle()
  list.mockResolvedValueOnce(page(['back'], 1))
  net.navigatorOnline = true
  await settle()
  expect([names(), skins.loadError.value]).toEqual(['back', null])
})
