/*
 * Drives the monitor with a fake clock and probes whose answers each test sets, so minutes of
 * waiting pass at once and calls can be counted. The cases cover the spacing of retries, a browser
 * that reports itself offline, and an answer that arrives after stop().
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createNetworkMonitor } from './networkMonitor'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

/**
 * The async advance also lets promises settle between timers; otherwise a failed probe would not
 * have set its retry in time.
 */
const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000)

it('looks once for all failures of a moment, then ever more rarely until the server is back', async () => {
  let reachable = false
  const probe = vi.fn(async () => reachable)
  const onChange = vi.fn()
  const monitor = createNetworkMonitor({ probe, activeProbe: false, onChange })
  await monitor.start()
  expect(probe).not.toHaveBeenCalled()

  monitor.reportNetworkError()
  await seconds(2)
  monitor.reportNetworkError()
  await seconds(3)
  expect(probe).toHaveBeenCalledTimes(1)
  expect(monitor.online).toBe(false)

  // 300 comes twice because the backoff stays at its last step once the list is used up.
  for (const [index, delay] of [15, 30, 60, 120, 300, 300].entries()) {
    await seconds(delay - 1)
    expect(probe).toHaveBeenCalledTimes(index + 1)
    await seconds(1)
    expect(probe).toHaveBeenCalledTimes(index + 2)
  }

  reachable = true
  await seconds(300)
  expect(monitor.online).toBe(true)
  expect(onChange).toHaveBeenCalledTimes(2)

  reachable = false
  await monitor.probeNow()
  const before = probe.mock.calls.length
  // The success has reset the backoff, so this failure waits 15 s again, not 300.
  await seconds(15)
  expect(probe).toHaveBeenCalledTimes(before + 1)
  monitor.stop()
})

it('believes the browser that it is offline, without asking the server', async () => {
  let connected = false
  const probe = vi.fn(async () => true)
  const monitor = createNetworkMonitor({ probe, isNavigatorOnline: () => connected })
  await monitor.start()
  monitor.handleOffline()
  expect([monitor.online, monitor.probeOk]).toEqual([false, true])
  // Three rechecks of 5 s pass here, and each reads only the browser's flag.
  await seconds(15)
  expect(probe).not.toHaveBeenCalled()

  connected = true
  expect(await monitor.handleOnline()).toBe(true)
  expect(await monitor.handleResume()).toBe(true)
  expect(probe).toHaveBeenCalledTimes(1)
})

it('ignores a probe that ends after it was stopped', async () => {
  let answer: (reached: boolean) => void = () => {}
  const probe = () => new Promise<boolean>((resolve) => (answer = resolve))
  const monitor = createNetworkMonitor({ probe })
  const probing = monitor.probeNow()
  // The probe is called a microtask after probeNow(), so answer holds its resolver only from here
  // on.
  await seconds(0)
  monitor.stop()
  answer(false)
  expect(await probing).toBe(true)
})
