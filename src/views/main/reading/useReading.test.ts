// @vitest-environment happy-dom
import { type Pinia, createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { createApp, watch } from 'vue'
import { type RouteLocationRaw, createMemoryHistory, createRouter } from 'vue-router'
import { libraryRecordsApi } from '@/library/libraryRecordsApi'
import { recentApi } from '@/services/records/recentApi'
import { useAuthStore } from '@/stores/auth'
import { useRecordChangesStore } from '@/stores/recordChanges'
import { buildReading } from '@/stores/reading/buildReading'
import { ensureReadingIndex } from '@/stores/reading/ensureReadingIndex'
import { collectionReading, listReading } from '@/stores/reading/readingContext'
import { loadReadingProgress } from '@/stores/reading/readingProgress'
import {
  collectionReadRoute,
  exactRoute,
  listReadRoute,
  readingSpecFromRoute,
} from '@/stores/reading/readingRoutes'
import { shortId } from '@/stores/reading/shortId'
import { useReading } from './useReading'

// Without a factory every exported function becomes a mock that returns undefined, so buildReading
// needs the implementation that beforeEach gives it.
vi.mock(import('@/stores/reading/buildReading'))
vi.mock(import('@/library/libraryRecordsApi'))

/**
 * The place fills the last twelve digits, so that places() can read it back: idOf(12) ends in
 * 000000000012.
 */
const idOf = (place: number) => `00000000-0000-0000-0000-${String(place).padStart(12, '0')}`
const BOOK = idOf(999)
const component = { render: () => null }

/** What the screen does with addresses, and a board that takes its time to open a record. */
async function openScreen() {
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { name: 'record', path: '/r/:rid', component },
      { name: 'collectionRead', path: '/c/:cid/:n', component },
      { name: 'allRead', path: '/all/:n', component },
      { name: 'main', path: '/:rest(.*)*', component },
    ],
  })
  const opened: string[] = []
  // The composable needs an active component for its injections and its clean-up, so it is created
  // in the setup of a small app and handed out from there.
  const reading = await new Promise<ReturnType<typeof useReading>>((resolve) => {
    const app = createApp({
      setup() {
        const screen = useReading({
          getBoardRecordId: () => opened.at(-1) ?? null,
          getCurrentRecordTitle: () => '',
        })
        // The same order as on a real screen: ask what the address leads to, open the record, then
        // report it as loaded. The watcher isn't immediate, so nothing is opened before the first
        // navigation.
        watch(router.currentRoute, async (route) => {
          const id = await screen.resolveReadingTarget(readingSpecFromRoute(route))
          if (!id) return
          await Promise.resolve()
          // A newer request during the wait has cleared the target, and this record must no longer
          // reach the board.
          if (!screen.isReadingTargetCurrent(id)) return
          if (screen.readingLoaded(id, { title: renamed })) opened.push(id)
        })
        resolve(screen)
        return () => null
      },
    })
    app.use(pinia).use(router).mount(document.createElement('div'))
    // Unmounting ends the scope, so the watchers of one test don't react in the next.
    onTestFinished(() => app.unmount())
  })
  const open = async (address: RouteLocationRaw) => {
    // Waits until one more record is on the board. An address that leads nowhere would therefore
    // time out here.
    const before = opened.length
    await router.push(address)
    await vi.waitFor(() => expect(opened.length).toBeGreaterThan(before))
  }
  return { router, reading, opened, open }
}

const places = (ids: readonly string[]) => ids.map((id) => Number(id.slice(-12)))
const itemsOf = (count: number, from = 0) =>
  Array.from({ length: count }, (_, place) => ({
    id: idOf(from + place),
    title: `Game ${from + place}`,
    kind: 'game',
  }))

let pinia: Pinia
/** What another device has called the game that is opened, since its list was loaded. */
let renamed: string | undefined

beforeEach(() => {
  localStorage.clear()
  renamed = undefined
  pinia = createPinia()
  // Tests reach the stores outside a component. They must get the same pinia as the app, or their
  // changes would never arrive in it.
  setActivePinia(pinia)
  vi.mocked(buildReading)
    .mockReset()
    .mockImplementation(async () => collectionReading({ id: BOOK, title: 'Book' }, itemsOf(60)))
})

it('counts quick steps from where the last one leads, and opens only that', async () => {
  const { reading, opened, open } = await openScreen()
  await open(collectionReadRoute(BOOK, 3))
  reading.stepReading(1)
  // The second step comes before the first has reached the router. It counts from 4, where the
  // first leads, and makes that one outdated, so 4 is never opened and the text shows index 5 as
  // 6.
  reading.stepReading(1)
  await vi.waitFor(() => expect(reading.readingPosText.value).toBe('6/60'))
  expect(places(opened)).toEqual([3, 5])
  // The step's own address finds the list at hand and doesn't build it again.
  expect(buildReading).toHaveBeenCalledOnce()
  expect(loadReadingProgress(BOOK)).toMatchObject({ index: 5, recordId: idOf(5) })
})

it('names games in the contents as they are called by now', async () => {
  const { reading, open } = await openScreen()
  renamed = 'Final'
  await open(collectionReadRoute(BOOK, 3))
  const player = { red_player: 'Lin', version: 2 }
  // The change is followed by a synchronous watcher, so the items can be read right away.
  useRecordChangesStore().change = { id: idOf(4), patch: player }
  const [, , , opened, next] = reading.readingCtx.value?.items ?? []
  expect([opened, next]).toMatchObject([{ title: 'Final' }, { title: 'Game 4', red_player: 'Lin' }])
})

it('counts on from the board after a step that the user took back', async () => {
  const { router, reading, opened, open } = await openScreen()
  await open(collectionReadRoute(BOOK, 3))
  // A refused navigation leaves the board at 3. The step to 4 must be forgotten then, or the next
  // one would lead to 5.
  const stopAsking = router.beforeEach(() => false)
  await reading.openReadingIndex(4)
  stopAsking()
  reading.stepReading(1)
  await vi.waitFor(() => expect(places(opened)).toEqual([3, 4]))
})

it('finds a record where it stands now, and what follows one that has left', async () => {
  const { reading, opened, open } = await openScreen()
  await open(collectionReadRoute(BOOK, 3, false, 'manual', idOf(3)))
  vi.mocked(buildReading).mockImplementation(async () =>
    collectionReading({ id: BOOK, title: 'Book' }, itemsOf(50, 10)),
  )
  // The list now holds the games 10 to 59. Game 12 stands at index 2, which wins over the 3 in the
  // address. Game 3 is gone, so the place asked for counts, and index 3 holds game 13.
  await open(collectionReadRoute(BOOK, 3, false, 'manual', idOf(12)))
  expect(reading.readingPosText.value).toBe('3/50')
  await open(collectionReadRoute(BOOK, 3, false, 'manual', idOf(3)))
  expect(places(opened)).toEqual([3, 12, 13])
})

it('opens the record that was pressed in a list, also when it has left that since', async () => {
  const { reading, opened, open } = await openScreen()
  // The list ends at game 59. An exact address still opens game 99, but by itself, so no reading
  // context is left.
  await open(exactRoute(collectionReadRoute(BOOK, 3, false, 'manual', idOf(99))))
  expect([places(opened), reading.readingCtx.value]).toEqual([[99], null])
})

it('reads a record anew that is opened by itself: another device may have changed it', async () => {
  const { reading, open } = await openScreen()
  const detail = vi.mocked(libraryRecordsApi.detail)
  // The code 0 makes the cache keep the reply; otherwise the second request would prove nothing.
  detail.mockResolvedValue({ status: 200, data: { code: 0, msg: '', data: null } })
  await open(collectionReadRoute(BOOK, 3))
  await reading.readQueuedRecord(idOf(3))
  // An address without a list clears the cache, so the read that follows has to ask the server
  // again.
  await reading.resolveReadingTarget({ recordId: idOf(3), path: '', spec: null })
  await reading.readQueuedRecord(idOf(3))
  expect(detail).toHaveBeenCalledTimes(2)
})

it('loads a long list as far as it is read, and leads back to the place in it', async () => {
  vi.mocked(buildReading).mockImplementation(async () =>
    listReading('all', {
      // Pages count from one: with a size of 50, page 2 begins at game 50.
      fetchPage: async (page, size) => ({ items: itemsOf(size, (page - 1) * size), total: 300 }),
    }),
  )
  const { reading, open } = await openScreen()
  await open(listReadRoute('all', 49))
  reading.stepReading(1)
  await vi.waitFor(() => expect(reading.readingPosText.value).toBe('51/300'))
  expect(reading.readingReturnLocation.value).toEqual({
    path: '/records/all',
    query: { page: '3', focus: shortId(idOf(50)), sort: 'created_at_desc' },
  })
})

it.each([
  ['by few requests', [9000], 50],
  ['while the beginning is still loading', [0, 9000], 200],
])('reaches a game far down in a list of thousands %s', async (_, asked, most) => {
  const fetchPage = vi.fn(async (page: number, size: number) => ({
    items: itemsOf(size, (page - 1) * size),
    total: 20_000,
  }))
  const context = listReading('all', { fetchPage })
  // Both rows work on one context. In the second, the two requests start together and may not
  // spoil each other's items.
  expect(await Promise.all(asked.map((index) => ensureReadingIndex(context, index)))).not.toContain(
    false,
  )
  // The game must also stand at its own index, which a page loaded twice or left out would shift.
  expect(places([context.items[9000].id])).toEqual([9000])
  expect(fetchPage.mock.calls.length).toBeLessThan(most)
})

it('drops what another account read', async () => {
  const { reading, open } = await openScreen()
  await open(collectionReadRoute(BOOK, 3))
  const address = { name: 'collectionRead', params: { cid: BOOK, n: '9' }, query: {} }
  // Not awaited on purpose: the answer is still on its way when the account changes.
  const late = reading.resolveReadingTarget(readingSpecFromRoute(address))
  // The watcher of the user id runs synchronously and starts a newer request, so the late answer
  // becomes null instead of a record.
  useAuthStore().setUser({ id: 'another' })
  expect([await late, reading.readingCtx.value]).toEqual([null, null])
})

it('tells the account only of the game that stayed, with its place', async () => {
  const touch = vi.spyOn(recentApi, 'touch').mockRejectedValue(new Error('offline'))
  useAuthStore().applyLoginResponse({ access_token: 'token', user: { id: 'user' } })
  const { reading, open } = await openScreen()
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  // Both games are noted before their list is open, so the place in the report has to be looked up
  // when it is sent.
  reading.noteRecentView(idOf(3))
  vi.advanceTimersByTime(1000)
  // Game 4 takes over after a second, before game 3 was reported. Only game 4 then stays long
  // enough.
  reading.noteRecentView(idOf(4))
  await open(collectionReadRoute(BOOK, 4))
  vi.advanceTimersByTime(1500)
  expect(touch.mock.calls).toEqual([
    [{ collection_id: BOOK, resume_index: 4, resume_record_id: idOf(4) }],
  ])
})
