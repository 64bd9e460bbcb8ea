// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest'
import { showComponent } from '../../tests/support/showComponent'
import LastMoveHalo from './LastMoveHalo.vue'

test('the halo rests once nobody has touched the page for a minute, and turns on at the next touch', async () => {
  // Must come before the component is shown, or its timers would run on the real clock.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { find } = showComponent(LastMoveHalo, {})
  const isResting = () => find('.layer').matches('.resting')
  await vi.advanceTimersByTimeAsync(40_000)
  window.dispatchEvent(new Event('pointermove'))
  // The touch at 40 s starts the minute again: 99,999 ms have passed since the start, but only
  // 59,999 since the touch.
  await vi.advanceTimersByTimeAsync(59_999)
  expect(isResting()).toBe(false)
  await vi.advanceTimersByTimeAsync(1)
  expect(isResting()).toBe(true)
  window.dispatchEvent(new Event('pointerdown'))
  await vi.advanceTimersByTimeAsync(0)
  expect(isResting()).toBe(false)
})
