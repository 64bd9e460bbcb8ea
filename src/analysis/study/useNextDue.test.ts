/*
 * Checks on a fake clock that the countdown text follows the time and that loading starts when the
 * card is due.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { useNextDue } from './useNextDue'

afterEach(() => void vi.useRealTimers())

it('counts down to the next card, and has it loaded in time', () => {
  vi.useFakeTimers()
  const load = vi.fn()
  const scope = effectScope()
  const text = scope.run(() => useNextDue(ref(Date.now() + 10 * 60_000), load))
  const said = [text?.value]
  vi.advanceTimersByTime(7 * 60_000)
  said.push(text?.value)
  expect(said).toEqual([expect.stringContaining('10'), expect.stringContaining('3')])
  expect(load).not.toHaveBeenCalled()
  // The twentieth tick of 30 seconds falls exactly on the due time, which already counts as due.
  vi.advanceTimersByTime(3 * 60_000)
  expect(load).toHaveBeenCalledTimes(1)
  scope.stop()
})
