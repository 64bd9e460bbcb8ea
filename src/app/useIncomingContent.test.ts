// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { showToast } from 'vant'
import { createApp, defineComponent, h } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { translate } from '@/locales'
import { platform } from '@/services/platform'
import type { FileOpenMessage } from '@/services/platform/adapter'
import { useIncomingRecordsStore } from '@/stores/incomingRecords'
import { RECOGNIZE_IMAGE_EVENT, useRecognizeRequestsStore } from '@/stores/recognizeRequests'
import { useIncomingContent } from './useIncomingContent'

vi.mock('vant', async (importActual) => ({
  ...(await importActual<typeof import('vant')>()),
  showToast: vi.fn(),
}))

beforeEach(() => {
  vi.clearAllMocks()
  setActivePinia(createPinia())
})

/** An application that shows one screen, and the handler that it gives to the platform. */
async function startOn(path: string) {
  const screen = { component: { render: () => null } }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', name: 'main', ...screen },
      { path: '/r/:rid', name: 'record', ...screen },
      { path: '/settings', name: 'settings', ...screen },
    ],
  })
  let handOver: (message: FileOpenMessage) => unknown = () => {}
  const stop = vi.fn()
  vi.spyOn(platform, 'onFileOpen').mockImplementation(async (handler) => {
    handOver = handler
    return stop
  })
  const root = defineComponent(() => {
    useIncomingContent()
    return () => h('div')
  })
  const app = createApp(root).use(router)
  app.mount(document.createElement('div'))
  onTestFinished(() => {
    app.unmount()
    expect(stop).toHaveBeenCalledOnce()
  })
  await router.push(path)
  return { router, handOver, path: () => router.currentRoute.value.path }
}

it('brings a file to the board, also when something keeps the user where he is', async () => {
  const { router, handOver, path } = await startOn('/settings')
  const keep = router.beforeEach(() => false)
  await handOver({ data: btoa('a game'), name: 'a.pgn', dropped: 2 })
  keep()
  expect(path()).toBe('/settings')
  await handOver({ file: new File([], 'b.pgn') })
  expect(path()).toBe('/')

  const store = useIncomingRecordsStore()
  const first = store.take()
  expect([first?.name, await first?.text(), store.take()?.name]).toEqual([
    'a.pgn',
    'a game',
    'b.pgn',
  ])
  expect(showToast).toHaveBeenCalledExactlyOnceWith(
    translate('library.onlyFirstImage', { count: 3 }),
  )
})

it.each([
  ['IMAGE_TOO_LARGE', 'library.externalImageTooLarge'],
  ['constructor', 'library.externalReadFailed'],
])('says why a file did not come: %s', async (error, key) => {
  const { handOver, path } = await startOn('/settings')
  await handOver({ error })
  expect(showToast).toHaveBeenCalledWith(translate(key))
  expect([path(), useIncomingRecordsStore().take()]).toEqual(['/settings', undefined])
})

it.each([
  ['/settings', 'picture', '/'],
  ['/r/1', 'picture', '/r/1'],
  ['/settings', '', '/settings'],
])('recognises a picture at a board: from %s, "%s"', async (start, content, end) => {
  const { path } = await startOn(start)
  const detail = { blob: new Blob([content]), source: 'elsewhere' }
  window.dispatchEvent(new CustomEvent(RECOGNIZE_IMAGE_EVENT, { detail }))
  await vi.waitFor(() => expect(path()).toBe(end))
  const request = useRecognizeRequestsStore().take()
  expect(request?.source).toBe(content ? 'paste' : undefined)
})
