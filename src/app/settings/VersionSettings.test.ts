// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { showFailToast, showToast } from 'vant'
import { beforeAll, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { createApp, h } from 'vue'
import { i18n } from '@/locales'
import { useNetStore } from '@/stores/net'
import { addTapRoot, installTapDirectives } from '@/ui/tap'
import VersionSettings from './VersionSettings.vue'

vi.mock('vant', () => ({ showToast: vi.fn(), showFailToast: vi.fn() }))
vi.mock('vue-router', () => ({ useRouter: () => ({ push: vi.fn() }) }))

beforeAll(() => addTapRoot(document.body))
beforeEach(() => vi.clearAllMocks())

function show(checkForUpdates: () => Promise<'latest' | 'failed'>) {
  const pinia = createPinia()
  setActivePinia(pinia)
  const updates = {
    autoDownloadSupported: false,
    autoDownloadPref: 'wifi' as const,
    setAutoDownloadPref: vi.fn(),
    checkForUpdates: vi.fn(checkForUpdates),
  }
  const host = document.body.appendChild(document.createElement('div'))
  const app = createApp(() => h(VersionSettings, { updates }))
  app.use(pinia).use(i18n).use(installTapDirectives).mount(host)
  onTestFinished(() => app.unmount())
  return { updates, check: () => host.querySelector('button')?.click() }
}

it('checks once at a time, and says what it found', async () => {
  let answer: (found: 'latest' | 'failed') => void = () => {}
  const { updates, check } = show(() => new Promise((resolve) => (answer = resolve)))
  check()
  check()
  expect(updates.checkForUpdates).toHaveBeenCalledTimes(1)
  answer('latest')
  await vi.waitFor(() => expect(showToast).toHaveBeenCalledTimes(1))
  check()
  answer('failed')
  await vi.waitFor(() => expect(showFailToast).toHaveBeenCalledTimes(1))
})

it('asks nobody without a network', () => {
  const { updates, check } = show(() => Promise.resolve('latest'))
  useNetStore().navigatorOnline = false
  check()
  expect(updates.checkForUpdates).not.toHaveBeenCalled()
  expect(showFailToast).toHaveBeenCalledTimes(1)
})
