/*
 * Checks on a fake clock at which times a throttle with the default interval flushes, by running
 * timed steps and collecting the moments.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createThrottle } from './createThrottle'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Runs the steps at their times and answers when it was flushed. */
function flushTimes(steps: [at: number, step: 'schedule' | 'flushNow' | 'cancel'][]) {
  const start = Date.now()
  const times: number[] = []
  const throttle = createThrottle({ flush: () => times.push(Date.now() - start) })
  for (const [at, step] of steps) {
    vi.advanceTimersByTime(start + at - Date.now())
    throttle[step]()
  }
  vi.runAllTimers()
  return times
}

test('the first request after a pause is answered at once, those of an interval together', () => {
  const times = flushTimes([
    [0, 'schedule'],
    [30, 'schedule'],
    [60, 'schedule'],
    [250, 'schedule'],
  ])
  // 30 and 60 share the timer that ends at 100; 250 is past 200 and goes at once.
  expect(times).toEqual([0, 100, 250])
})

test('a flush out of turn leaves nothing to do, and a cancelled one never comes', () => {
  const times = flushTimes([
    [0, 'schedule'],
    [20, 'flushNow'],
    [30, 'schedule'],
    [40, 'flushNow'],
    [50, 'schedule'],
    [60, 'cancel'],
    [70, 'schedule'],
  ])
  // At 20 nothing is pending. The flush at 40 starts a new interval, so 70 waits until 140.
  expect(times).toEqual([0, 40, 140])
})
