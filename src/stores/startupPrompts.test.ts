/*
 * Drives the startup prompt queue with fake timers, so that its collecting window passes without
 * real waiting. A test offers ids, lets the window end and compares what came up, what is active
 * and which badges remain. A fresh Pinia before each test keeps offers and the shown flag from
 * passing into the next one.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useStartupPromptsStore } from './startupPrompts'

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
})
afterEach(() => vi.useRealTimers())

/** The queue with a host, and the ids of the prompts that came up. Each stays open until closed. */
function openQueue() {
  const queue = useStartupPromptsStore()
  const shown: string[] = []
  const close = new Map<string, (result?: unknown) => void>()
  const offer = (...ids: string[]) => {
    for (const id of ids) {
      queue.offer(id, () => {
        shown.push(id)
        // Keeping resolve in the map holds the prompt open, and the queue busy, until finish
        // settles it.
        return new Promise((resolve) => close.set(id, resolve))
      })
    }
  }
  queue.setHostReady(true)
  queue.start()
  // As long as the queue's own collecting window; a shorter advance would leave it collecting.
  const windowEnds = () => vi.advanceTimersByTimeAsync(2000)
  const finish = async (id: string, result?: unknown) => {
    close.get(id)?.(result)
    // Advancing by zero lets pending promise callbacks run, so the queue has already decided again
    // when the test looks.
    await vi.advanceTimersByTimeAsync(0)
  }
  return { queue, shown, offer, windowEnds, finish }
}

test('shows the most urgent offer of the window; the others only leave their badges', async () => {
  const { queue, shown, offer, windowEnds, finish } = openQueue()
  offer('pwaInstall', 'noticeDialog', 'bundleReady', 'apkReady')
  expect([queue.busy, shown]).toEqual([true, []])
  await windowEnds()
  expect([queue.active, shown]).toEqual(['apkReady', ['apkReady']])
  // The active prompt can't be withdrawn; it leaves the queue when it ends.
  queue.withdraw('apkReady')
  await finish('apkReady')
  expect([queue.busy, shown, queue.badges]).toEqual([false, ['apkReady'], ['notice']])

  // A prompt has been shown by now, so this offer is deferred at once and leaves only its badge.
  offer('updateOptional')
  expect(queue.badges).toEqual(['update', 'notice'])
  queue.clearBadge('update')
  queue.withdraw('noticeDialog')
  expect(queue.badges).toEqual([])
  expect(shown).toEqual(['apkReady'])
})

test('what the user has opened from the menu does not come up by itself', async () => {
  const { queue, shown, offer, windowEnds } = openQueue()
  offer('noticeDialog', 'menuHint')
  // Clearing a badge withdraws its prompts even before they are deferred, which leaves menuHint as
  // the first candidate.
  queue.clearBadge('notice')
  await windowEnds()
  expect(shown).toEqual(['menuHint'])
})

test('waits for the host without deferring anything', async () => {
  const { queue, shown, offer, windowEnds } = openQueue()
  queue.setHostReady(false)
  offer('noticeDialog', 'menuHint')
  await windowEnds()
  // Without a host the decision defers nothing, so both offers remain candidates for later.
  expect([shown, queue.badges]).toEqual([[], []])
  queue.setHostReady(true)
  await vi.advanceTimersByTimeAsync(0)
  expect(shown).toEqual(['noticeDialog'])
})

test('an immediate prompt waits for nothing but the host', async () => {
  const { shown, offer } = openQueue()
  offer('menuHint', 'engineSetup')
  await vi.advanceTimersByTimeAsync(0)
  expect(shown).toEqual(['engineSetup'])
})

test('a prompt that did not show after all leaves its turn to a later one', async () => {
  const { queue, shown, offer, windowEnds, finish } = openQueue()
  offer('firstRunGuide')
  await windowEnds()
  // The answer false sets the shown flag back, so menuHint may still come up instead of being
  // deferred.
  await finish('firstRunGuide', false)
  offer('menuHint')
  await vi.advanceTimersByTimeAsync(0)
  expect([shown, queue.active]).toEqual([['firstRunGuide', 'menuHint'], 'menuHint'])
})

test('a prompt that fails does not block the queue', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { queue, windowEnds } = openQueue()
  // The error is thrown before any promise exists; the queue calls show inside its try block, so
  // it is caught all the same.
  queue.offer('changelog', () => {
    throw new Error('no dialog')
  })
  await windowEnds()
  expect([queue.busy, warn.mock.calls[0]?.[0]]).toEqual([
    false,
    '[startupPrompts] changelog 显示失败',
  ])
})
