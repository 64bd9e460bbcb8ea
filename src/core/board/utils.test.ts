/*
 * Stops the clock at one-digit values, so that a missing zero would show.
 */
import { expect, it, vi } from 'vitest'
import { Utils } from './utils'

it('writes local times with two digits', () => {
  vi.useFakeTimers({ now: new Date(2026, 1, 3, 9, 5, 0) })
  expect(Utils.getTimeStr()).toBe('2026-02-03 09:05:00')
  vi.useRealTimers()
})
