/*
 * Uses a fake clock to check which pastes count and when a delayed shortcut may run.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createPasteDebouncer } from './createPasteDebouncer'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('takes one paste a second', () => {
  const debouncer = createPasteDebouncer()
  // The pauses add up to pastes at 0, 500 and 1000 ms. The refused one doesn't extend the window.
  const answers = [0, 500, 500].map((pause) => {
    vi.advanceTimersByTime(pause)
    return debouncer.pasteImage()
  })
  expect(answers).toEqual([true, false, true])
})

it('runs a shortcut only when no paste came with it, and nothing beside it', async () => {
  const debouncer = createPasteDebouncer()
  const run = vi.fn(() => new Promise<boolean>((resolve) => setTimeout(resolve, 2000, false)))
  debouncer.shortcut(run)
  expect(debouncer.pasteImage()).toBe(true)
  await vi.advanceTimersByTimeAsync(1000)
  expect(run).not.toHaveBeenCalled()

  debouncer.shortcut(run)
  await vi.advanceTimersByTimeAsync(150)
  // The last paste is 1150 ms old, so only the running shortcut refuses this one. It ends with
  // false, which opens no new window.
  expect(debouncer.pasteImage()).toBe(false)
  await vi.advanceTimersByTimeAsync(2000)
  expect(debouncer.pasteImage()).toBe(true)
})
