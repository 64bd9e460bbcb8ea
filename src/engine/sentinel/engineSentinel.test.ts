// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { EngineSentinel } from './engineSentinel'
import { hashCeilingFor, sentinelStepDown } from './stepDown'

const SETTINGS = { hash: 512, threads: 4 }
/**
 * Read through a closure at the moment of the check, so a test can change it after the earlier
 * page has ended.
 */
let navigation: string

/** Each page has a sentinel of its own; the storages stay. */
const openPage = () => new EngineSentinel(undefined, undefined, () => navigation)

/** A page that ends while the engine takes its memory. */
function vanish(afterMs = 1000) {
  const sentinel = openPage()
  sentinel.arm({ ...SETTINGS, wasmType: 'multi', tier: 'default' })
  vi.advanceTimersByTime(afterMs)
  // Stops the heartbeat without disarming, as a killed page would. The record stays in
  // sessionStorage, and the dead page can't write to it while the next one is tested.
  vi.clearAllTimers()
}

beforeEach(() => {
  vi.useFakeTimers()
  navigation = 'navigate'
})

afterEach(() => {
  vi.unstubAllGlobals()
  sessionStorage.clear()
  localStorage.clear()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

it('lowers the memory when the page vanishes twice in a row', () => {
  vanish()
  const second = openPage()
  expect(second.checkStartup(SETTINGS)).toMatchObject({ status: 'interrupted' })
  // A sentinel judges only once, so this call leaves the interruption count at 1 and the next
  // vanishing is the second in a row.
  expect(second.checkStartup(SETTINGS)).toEqual({ status: 'clean' })
  expect(second.hashCeiling()).toBe(Infinity)
  vanish()
  const third = openPage()
  expect(third.checkStartup(SETTINGS)).toMatchObject({
    status: 'kill',
    strikes: 1,
    prevHash: 512,
    newHash: 256,
    newThreads: 4,
    target: 'hash',
  })
  expect(third.hashCeiling()).toBe(256)
  // The kill verdict used up the pending record, so a further page finds nothing to judge.
  expect(openPage().checkStartup(SETTINGS)).toEqual({ status: 'clean' })
})

it('forgets an interruption once the engine has survived its memory', () => {
  vanish()
  const second = openPage()
  second.checkStartup(SETTINGS)
  second.arm({ ...SETTINGS, wasmType: null, tier: null })
  second.onReadyOk()
  // Lets the settle timer fire: it stores 512 as the largest survived Hash and disarms, which also
  // clears the interruption count. The next vanishing is therefore a first one again.
  vi.advanceTimersByTime(5000)
  expect([second.armed, second.okMax, second.readPending()]).toEqual([false, 512, null])
  vanish()
  expect(openPage().checkStartup(SETTINGS)).toMatchObject({ status: 'interrupted' })
})

// In the stale case the heartbeats move heartbeatAt to 40,000 ms after arming, beyond the limit of
// 30,000.
it.each([
  ['a page that lived on for long', 'stale', () => vanish(40_000)],
  [
    'a page that the user reloaded',
    'clean',
    () => {
      vanish()
      navigation = 'reload'
    },
  ],
  [
    'a page that was hidden',
    'clean',
    () => {
      const sentinel = openPage()
      sentinel.attachLifecycle()
      sentinel.arm({ ...SETTINGS, wasmType: null, tier: null })
      vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
      document.dispatchEvent(new Event('visibilitychange'))
      // The record went when the page was hidden; this takes the listeners off the document that
      // the later tests share.
      sentinel.dispose()
    },
  ],
  [
    'a record that nobody can read',
    'clean',
    () => sessionStorage.setItem('engine_sentinel_v2_pending', '{"armedAt'),
  ],
])('blames the engine not for %s', (_, status, end) => {
  end()
  expect(openPage().checkStartup(SETTINGS)).toMatchObject({ status })
})

// The storages are looked up at each access, so stubs set after the import still count.
it('works without any storage', () => {
  vi.stubGlobal('localStorage', undefined)
  vi.stubGlobal('sessionStorage', undefined)
  vanish()
  expect(openPage().checkStartup(SETTINGS)).toEqual({ status: 'clean' })
})

// Half of 300 is 150, rounded down to a multiple of 64: 128. Half of 100 is below 64 and becomes
// 32. A Hash of 64 isn't lowered further, so a thread goes instead, if more than one is left.
it.each([
  [300, 4, { newHash: 128, newThreads: 4, target: 'hash' }],
  [100, 1, { newHash: 32, newThreads: 1, target: 'hash' }],
  [64, 4, { newHash: 64, newThreads: 3, target: 'threads' }],
  [64, 1, { newHash: 64, newThreads: 1, target: 'none' }],
])('steps down from %d MB and %d threads', (hash, threads, smaller) => {
  expect(sentinelStepDown(hash, threads)).toMatchObject(smaller)
})

// Half of 100 would round down to 0, so the floor of 64 applies; half of 700 is 350 and rounds
// down to 320.
it('keeps well below the size that killed a page', () => {
  expect([null, 100, 512, 700].map(hashCeilingFor)).toEqual([Infinity, 64, 256, 320])
})
