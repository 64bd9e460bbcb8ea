// @vitest-environment happy-dom
import { createPinia } from 'pinia'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createApp, defineComponent, nextTick, toRef } from 'vue'
import { RouterView, createMemoryHistory, createRouter } from 'vue-router'
import type { Collection } from '@/core/records/collection'
import { HttpError } from '@/services/httpRequest'
import { studyApi } from '@/services/records/studyApi'
import { type CollectionView, collectionSource } from '@/stores/library/collectionSource'
import { sampleRecord } from '../../../tests/support/sampleRecord'
import { type CollectionState, useCollection } from './useCollection'

// Without a factory the exports become empty mocks, so open() must supply the source before the
// screen is mounted.
vi.mock('@/stores/library/collectionSource')

const named = (id: string): Collection => ({
  id,
  title: id,
  kind: 'folder',
  type: 'user',
  parent_id: null,
  description: '',
  author: '',
  source: '',
  date: '',
  origin: null,
  item_ids: [],
})

/**
 * One call for a page. It stays pending until answer() is called, which lets a test settle calls
 * in another order than they were made.
 */
interface Request {
  id: string
  page: number
  sort?: string
  search?: string
  answer: (total: number) => void
}

/** A collection that somebody shares, on its screen. Its pages come when the test answers. */
async function open(path: string, findDetail?: () => Promise<CollectionView | null>) {
  const asked: Request[] = []
  vi.mocked(collectionSource).mockImplementation((id) => ({
    local: false,
    detail: findDetail ?? (async () => ({ collection: named(id), children: [], isOwner: true })),
    page: ({ page, sort, search }) =>
      new Promise((resolve) => {
        // The record carries the id of the collection that was asked, so a test can tell whose
        // page is shown.
        const answer = (total: number) => resolve({ items: [sampleRecord({ id })], total })
        asked.push({ id, page, sort, search, answer })
      }),
    all: async () => [],
    update: async () => {},
    remove: async () => {},
    removePreview: async () => ({ collections: 1, records: 0, kept: 0 }),
  }))

  let state: CollectionState | undefined
  // The id comes from the route. Going from /a to /b keeps this component and changes its prop, so
  // the state has to start over by itself instead of being set up again.
  const screen = defineComponent({
    props: { id: { type: String, required: true } },
    setup(props) {
      state = useCollection(toRef(props, 'id'))
      return () => null
    },
  })
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/:id', component: screen, props: true }],
  })
  // Done before mounting, so that setup already finds the id and the query in place.
  await router.push(path)
  const app = createApp(RouterView)
  app.use(createPinia()).use(router).mount(document.createElement('div'))
  onTestFinished(() => app.unmount())
  if (!state) throw new Error('The screen did not open')
  const { shown } = state
  // Waits for an exact number of calls, not for at least that many: one call too many makes it
  // fail.
  const request = (place: number) =>
    vi.waitFor(() => {
      expect(asked.length).toBe(place + 1)
      return asked[place]
    })
  const isShown = (page: object) => vi.waitFor(() => expect(shown.value).toMatchObject(page))
  return { state, router, request, isShown }
}

test('a page beyond the end becomes the last one, and another page and sort load once', async () => {
  const { router, request, isShown } = await open('/a?page=9')
  const first = await request(0)
  expect(first.page).toBe(9)
  first.answer(25)
  const second = await request(1)
  // Page 9 of 25 records, at 20 a page, turns into page 2. That page is asked for by a second call
  // and needs an answer of its own.
  second.answer(25)
  await isShown({ page: 2, sort: 'manual' })
  expect(router.currentRoute.value.query).toEqual({ page: '2' })

  // Leaving out the page means page 1, so page and sort change together, yet only one request may
  // follow.
  await router.replace({ query: { sort: 'title_asc' } })
  const third = await request(2)
  third.answer(25)
  await isShown({ page: 1, sort: 'title_asc' })
  // Asks for the same place again: it holds only if the number of calls is still three.
  await request(2)
})

test('an answer that comes late changes nothing', async () => {
  const { state, router, request, isShown } = await open('/a')
  const first = await request(0)
  first.answer(60)
  await isShown({ page: 1 })
  await router.replace({ query: { page: '2' } })
  const late = await request(1)
  await router.replace({ query: { page: '3' } })
  const wanted = await request(2)
  wanted.answer(60)
  // A total of 1 would send the screen back to page 1 if this answer were used.
  late.answer(1)
  await isShown({ page: 3, total: 60 })

  await router.replace({ query: { page: '2' } })
  const ofEarlier = await request(3)
  await router.push('/b')
  // The earlier collection has to be gone before anything of the next one has arrived.
  expect([state.status.value, state.shown.value]).toEqual(['loading', null])
  const ofNext = await request(4)
  // Belongs to the collection that was left, and comes while the page of the next one is still
  // awaited.
  ofEarlier.answer(60)
  ofNext.answer(7)
  await isShown({ total: 7, items: [expect.objectContaining({ id: 'b' })] })
})

test('of two counts of due cards the later one holds', async () => {
  const counts: ((due: number) => void)[] = []
  const summary = vi.spyOn(studyApi, 'summary').mockImplementation(
    () =>
      new Promise((resolve) => {
        counts.push((due) => resolve({ status: 200, data: { code: 0, msg: '', data: { due } } }))
      }),
  )
  onTestFinished(() => summary.mockRestore())
  // Due cards are counted only for a notebook that the user may change, hence both the kind and
  // isOwner.
  const notebook: CollectionView = {
    collection: { ...named('a'), kind: 'study' },
    children: [],
    isOwner: true,
  }
  const { state } = await open('/a', async () => notebook)
  await vi.waitFor(() => expect(counts.length).toBe(1))
  // A card was deleted before the first answer came.
  void state.reloadRecords()
  // The second count was asked for as soon as reloadRecords was called, so its entry is there
  // already. That call isn't awaited, since its page never gets an answer.
  counts[1](4)
  await vi.waitFor(() => expect(state.dueCount.value).toBe(4))
  counts[0](5)
  // Lets the promise callbacks of the first answer run. Without this pause the check would pass
  // before a wrong value could be set.
  await new Promise((resolve) => setTimeout(resolve))
  expect(state.dueCount.value).toBe(4)
})

test('a search is asked for when the typing pauses, from its first page', async () => {
  const { state, request, isShown } = await open('/a?page=2')
  const first = await request(0)
  first.answer(60)
  await isShown({ page: 2 })
  // Each text restarts the delay, so only the last one is asked for. The tick between them lets
  // the watcher see every step.
  for (const text of ['r', 'ro', 'rook ']) {
    state.searchInput.value = text
    await nextTick()
  }
  const second = await request(1)
  // The space at the end is trimmed, and page 2 is given up because it belonged to the unfiltered
  // list.
  expect(second).toMatchObject({ page: 1, search: 'rook' })
  second.answer(0)
  await isShown({ total: 0 })
  // No hits for the search, but the size of the whole collection stays as the first answer gave
  // it.
  expect(state.unfilteredTotal.value).toBe(60)
})

test('only the server says that a collection is missing', async () => {
  const findDetail = vi.fn<() => Promise<CollectionView | null>>()
  // The first load gets no answer and must not claim that the collection is gone; the second gets
  // null, which does say so.
  findDetail.mockRejectedValueOnce(new HttpError('ERR_NETWORK', 'offline'))
  findDetail.mockResolvedValueOnce(null)
  const { state } = await open('/a', findDetail)
  await vi.waitFor(() => expect(state.status.value).toBe('failed'))
  await state.loadCollection()
  expect(state.status.value).toBe('missing')
})
