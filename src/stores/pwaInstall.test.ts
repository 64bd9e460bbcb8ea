// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installPlatform } from '@/services/installPlatform'
import { usePwaInstallStore } from './pwaInstall'

const HINT_KEY = 'qvo.installHint'

beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
  // The hint record compares calendar days, so the clock has to stand still at a known date.
  vi.useFakeTimers({ now: new Date('2027-03-01T12:00:00') })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/**
 * Plays the browser's part: a plain event is given the two members that the store uses. It must be
 * cancelable, or defaultPrevented would stay false.
 */
function offerInstallation(prompt = async () => {}) {
  const event = new Event('beforeinstallprompt', { cancelable: true })
  const userChoice = Promise.resolve({ outcome: 'accepted' })
  window.dispatchEvent(Object.assign(event, { prompt, userChoice }))
  return event
}

test('keeps the offer of the browser until the user takes it up, once', async () => {
  const install = usePwaInstallStore()
  expect(install.offer).toBe('')
  expect(offerInstallation().defaultPrevented).toBe(true)
  expect(install.offer).toBe('prompt')
  expect(await install.promptInstall()).toBe('accepted')
  // The entries are evaluated in order. The offer was dropped when it was taken up, so a second
  // prompt finds nothing and answers null.
  expect([install.offer, await install.promptInstall()]).toEqual(['', null])

  // A prompt that fails is caught and logged, and the caller gets null instead of an exception.
  offerInstallation(() => Promise.reject(new Error('not now')))
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  expect(await install.promptInstall()).toBeNull()
  expect(warn).toHaveBeenCalled()

  offerInstallation()
  window.dispatchEvent(new Event('appinstalled'))
  // An offer that arrives after the installation changes nothing, since being installed is checked
  // first.
  offerInstallation()
  expect(install.offer).toBe('')
})

test('hints at the installation once a day, and five times in all', () => {
  const hintOn = (day: string) => {
    vi.setSystemTime(new Date(`${day}T12:00:00`))
    // A fresh store stands for a new page load. The flag in memory is gone, and just the stored
    // record carries over from day to day.
    setActivePinia(createPinia())
    const install = usePwaInstallStore()
    offerInstallation()
    const isSuggested = install.shouldSuggestInstall()
    if (isSuggested) install.markHintShown()
    return isSuggested
  }
  // The second visit on day 01 finds its own date stored. Days 02 to 05 raise the count from 1 to
  // 5, and on day 06 five is no longer below the limit.
  const days = ['01', '01', '02', '03', '04', '05', '06'].map((day) => hintOn(`2027-03-${day}`))
  expect(days).toEqual([true, false, true, true, true, true, false])

  // A stored value that isn't an object counts as no record, so the count starts again from 0.
  localStorage.setItem(HINT_KEY, '"damaged"')
  expect(hintOn('2027-03-07')).toBe(true)
})

// The last two rows share one user agent, so the touch points alone tell them apart.
test.each([
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 17_0) MicroMessenger/8.0', 5, 'inapp'],
  ['Mozilla/5.0 (Linux; Android 14) MQQBrowser/14', 5, 'inapp'],
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 17_0) Safari/604.1', 5, 'ios'],
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15) Safari/605.1', 5, 'ios'],
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15) Safari/605.1', 0, 'other'],
])('%s with %i touch points is "%s"', (userAgent, maxTouchPoints, platform) => {
  vi.stubGlobal('navigator', { userAgent, maxTouchPoints })
  expect(installPlatform()).toBe(platform)
})

test('asks the browser to keep what an installed application has on the device', async () => {
  const persist = vi.fn(async () => true)
  vi.stubGlobal('navigator', { ...navigator, storage: { persist } })
  usePwaInstallStore()
  // Creating the store asks for nothing while the page isn't installed.
  expect(persist).not.toHaveBeenCalled()
  window.dispatchEvent(new Event('appinstalled'))
  // The watcher runs after the event has been handled, so the call has to be waited for.
  await vi.waitFor(() => expect(persist).toHaveBeenCalled())
})
