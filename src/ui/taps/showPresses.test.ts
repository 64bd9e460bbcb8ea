// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest'
import { showPresses } from './showPresses'

test('what a finger presses shows it until a short tap was seen, and not where the finger scrolls', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  showPresses()
  document.body.innerHTML = '<button class="press"><b>Menu</b></button>'
  // Events start at the inner element, so the mark has to find its way out to the button.
  const point = (type: string, pointerType = 'touch') =>
    document
      .querySelector('b')
      ?.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerType }))
  const isShown = () => document.querySelector('.press')?.matches('[data-pressed]')

  point('pointerdown')
  // The finger lifts before the 60 ms wait is over; lifting shows the mark at once, and a timer of
  // 100 ms removes it.
  point('pointerup')
  expect(isShown()).toBe(true)
  vi.runAllTimers()
  expect(isShown()).toBe(false)

  point('pointerdown')
  expect(isShown()).toBe(false)
  vi.advanceTimersByTime(100)
  expect(isShown()).toBe(true)
  point('pointercancel')
  expect(isShown()).toBe(false)
})
