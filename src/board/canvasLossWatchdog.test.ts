// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CanvasLossWatchdog } from './canvasLossWatchdog'

/**
 * Plays a 2D context of a single pixel: painting makes it opaque, and setting `alpha` back to 0
 * imitates a loss.
 */
const probe = {
  alpha: 0,
  fillStyle: '',
  fillRect: () => (probe.alpha = 255),
  getImageData: () => ({ data: [0, 0, 0, probe.alpha] }),
}

beforeEach(() => {
  // The clock is replaced before a test subscribes, so the watchdog's interval runs on it.
  vi.useFakeTimers()
  const getContext = vi.spyOn(HTMLCanvasElement.prototype, 'getContext')
  getContext.mockReturnValue(probe as unknown as ReturnType<HTMLCanvasElement['getContext']>)
})

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('every board hears of lost canvases once for each loss, whatever another one throws', () => {
  const watchdog = new CanvasLossWatchdog()
  const repaint = vi.fn()
  const ends = [
    watchdog.subscribe(() => {
      throw new Error('broken board')
    }),
    watchdog.subscribe(repaint),
  ]
  vi.advanceTimersByTime(2000)
  expect(repaint).not.toHaveBeenCalled()

  // Of the four checks in these two seconds the first finds the loss and repaints the pixel; the
  // other three find it painted and stay silent.
  probe.alpha = 0
  vi.advanceTimersByTime(2000)
  expect(repaint).toHaveBeenCalledOnce()

  for (const end of ends) end()
  expect(vi.getTimerCount()).toBe(0)
})
