// @vitest-environment happy-dom
import { showFailToast, showToast } from 'vant'
import { beforeEach, expect, it, vi } from 'vitest'
import { useAppUpdateStore } from '@/stores/appUpdate'
import { useNetStore } from '@/stores/net'
import { showComponent } from '../../../tests/support/showComponent'
import VersionSettings from './VersionSettings.vue'

// Vitest lifts this above the imports, so the page under test already gets these two spies. The
// rest of vant stays real.
vi.mock('vant', async (original) => ({
  ...(await original<object>()),
  showToast: vi.fn(),
  showFailToast: vi.fn(),
}))
vi.mock('vue-router', () => ({ useRouter: () => ({ push: vi.fn() }) }))

beforeEach(() => vi.clearAllMocks())

function show(checkForUpdates: () => Promise<'latest' | 'failed'>) {
  const { find } = showComponent(VersionSettings, {})
  const updates = useAppUpdateStore()
  updates.checkForUpdates = vi.fn(checkForUpdates)
  return { updates, check: () => find('button').click() }
}

it('checks once at a time, and says what it found', async () => {
  // Holds the resolver of the newest check, so the test decides when that check ends.
  let answer: (found: 'latest' | 'failed') => void = () => {}
  const { updates, check } = show(() => new Promise((resolve) => (answer = resolve)))
  check()
  // The first promise is still open here, so this click must not start another.
  check()
  expect(updates.checkForUpdates).toHaveBeenCalledTimes(1)
  answer('latest')
  await vi.waitFor(() => expect(showToast).toHaveBeenCalledTimes(1))
  // A new check has to start here. Otherwise `answer` would still be the settled resolver, and
  // 'failed' would reach nobody.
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
