// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { normalizeCollection } from '@/core/records/collection'
import { type RecentItem, recentApi } from '@/services/records/recentApi'
import { useAuthStore } from '@/stores/auth'
import { useLibraryStore } from '@/stores/library'
import { useLibraryHomeStore } from '@/stores/libraryHome'
import { rootsByChange, useLibraryHome } from './useLibraryHome'

const signIn = (id: string) =>
  useAuthStore().applyLoginResponse({ access_token: id, refresh_token: id, user: { id } })

/** What each account read last is named after it. */
const reply = (id: string) => {
  // The id of the account doubles as the id of the item, so a list shows whose reading it holds.
  const items: RecentItem[] = [{ id, type: 'record', viewed_at: '' }]
  return { status: 200, data: { code: 0, msg: '', data: { items } } }
}

beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
  signIn('lin')
  const library = useLibraryStore()
  vi.spyOn(library, 'refresh').mockResolvedValue()
  vi.spyOn(library, 'list').mockResolvedValue({ items: [], total: 3 })
  // The account is looked up when the request is made, not when the mock is set up.
  vi.spyOn(recentApi, 'list').mockImplementation(async () => reply(useAuthStore().user?.id ?? ''))
})

afterEach(() => void vi.restoreAllMocks())

const shown = ({ recent }: ReturnType<typeof useLibraryHome>) => recent.value.map(({ id }) => id)

// The second home is created after the first has loaded and shows the same data before its own
// visit, since both read one store.
test('a later visit asks the server only after something has changed, or the next day', async () => {
  await useLibraryHome().visit()
  const home = useLibraryHome()
  expect([shown(home), home.uncategorizedCount.value]).toEqual([['lin'], 3])
  await home.visit()
  expect(recentApi.list).toHaveBeenCalledTimes(1)
  useLibraryHomeStore().outdate()
  await home.visit()
  expect(recentApi.list).toHaveBeenCalledTimes(2)

  // The clock stands still 20 hours ahead. The first visit there asks again, and the second finds
  // a fresh answer, which makes three requests in all.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 20 * 3_600_000)
  await home.visit()
  await home.visit()
  expect(recentApi.list).toHaveBeenCalledTimes(3)
})

test('whoever was away sees what another device has read, but a glance at another page costs nothing', async () => {
  const home = useLibraryHome()
  await home.visit()
  const page = vi.spyOn(document, 'visibilityState', 'get')
  const now = vi.spyOn(Date, 'now')
  // Minutes spent away, and the requests made in total by then. A glance of 0 minutes leaves the
  // count at 1; an hour raises it to 2.
  for (const [minutes, requests] of [
    [0, 1],
    [60, 2],
  ]) {
    // The page has to be hidden before the clock moves, or the time away would be nothing.
    page.mockReturnValue('hidden')
    document.dispatchEvent(new Event('visibilitychange'))
    now.mockReturnValue(Date.now() + minutes * 60_000)
    page.mockReturnValue('visible')
    document.dispatchEvent(new Event('visibilitychange'))
    await home.visit()
    expect(recentApi.list).toHaveBeenCalledTimes(requests)
  }
})

test('nobody sees what another account has read, however late it comes', async () => {
  const home = useLibraryHome()
  let answer = () => {}
  // Holds back the first answer, which belongs to "lin" whoever is signed in when it arrives.
  vi.mocked(recentApi.list).mockImplementationOnce(
    () => new Promise((resolve) => (answer = () => resolve(reply('lin')))),
  )
  const first = home.visit()
  // A visit waits for other steps before it makes this request. Changing the account earlier would
  // end the visit before the request that is to come late.
  await vi.waitFor(() => expect(recentApi.list).toHaveBeenCalled())
  signIn('zhao')
  // The remembered data has another owner, so it disappears at once, before anything is loaded for
  // the new account.
  expect(shown(home)).toEqual([])
  const second = home.visit()
  answer()
  await Promise.all([first, second])
  expect(shown(home)).toEqual(['zhao'])
})

test('without an answer it says that it failed, and keeps what it knew', async () => {
  const home = useLibraryHome()
  await home.visit()
  // The refresh comes first in a load, so its failure ends the load before anything new is
  // remembered.
  vi.mocked(useLibraryStore().refresh).mockRejectedValue(new Error('offline'))
  expect(await home.load()).toMatchObject({ message: 'offline' })
  expect([home.state.value, shown(home)]).toEqual(['failed', ['lin']])
})

test('the collections changed last come first, also by what lies in them', () => {
  // "b" is the oldest by its own date, but the item inside it raises it to 4 January, ahead of "c"
  // with the 3rd and "a" with the 2nd.
  const collections = [
    { id: 'a', updated_at: '2026-01-02' },
    { id: 'b', updated_at: '2026-01-01' },
    { id: 'c', updated_at: '2026-01-03' },
    { id: 'in b', parent_id: 'b', updated_at: '2026-01-04' },
  ].flatMap((fields) => normalizeCollection(fields) ?? [])
  expect(rootsByChange(collections).map(({ id }) => id)).toEqual(['b', 'c', 'a'])
})
