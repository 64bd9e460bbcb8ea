/*
 * Drives useLinePlayer with fake timers through its dwell times, its rest while off screen, a stop
 * by the user, and odd frame numbers. openPlayer calls restart, which is what sets the autoplay
 * going.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { useLinePlayer } from './useLinePlayer'

/**
 * Stands in for a component: the player's watchers and its timer's cleanup need a scope to belong
 * to.
 */
const scope = effectScope()

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

function openPlayer(frameCount: number, initialIndex = 0) {
  const isOnScreen = ref(true)
  const hasAutoplay = ref(true)
  const player = scope.run(() =>
    useLinePlayer({
      getFrameCount: () => frameCount,
      hasAutoplay: () => hasAutoplay.value,
      isOnScreen,
    }),
  )
  if (!player) throw new Error('The scope has ended')
  player.restart(initialIndex)
  return { ...player, isOnScreen, hasAutoplay }
}

test('a line plays by itself, slides from move to move and jumps back to its start', () => {
  const { index, slidingFrame, playing } = openPlayer(3)
  // The waits add up to the dwell times: 2499 + 1 on the first frame, 2000 on the middle one, 3499
  // + 1 on the last.
  const seen = [2499, 1, 2000, 3499, 1].map((wait) => {
    vi.advanceTimersByTime(wait)
    return [index.value, slidingFrame.value]
  })
  expect(seen).toEqual([
    [0, null],
    [1, 1],
    [2, 2],
    [2, 2],
    [0, null],
  ])
  expect(playing.value).toBe(true)
})

test('it rests while nobody sees it, and goes on with what was left', () => {
  const { index, isOnScreen } = openPlayer(4, 1)
  vi.advanceTimersByTime(1500)
  isOnScreen.value = false
  vi.advanceTimersByTime(60_000)
  // 1500 of the middle frame's 2000 have passed, so 500 are left for later and no timer is
  // pending.
  expect([index.value, vi.getTimerCount()]).toEqual([1, 0])
  isOnScreen.value = true
  vi.advanceTimersByTime(499)
  expect(index.value).toBe(1)
  vi.advanceTimersByTime(1)
  expect(index.value).toBe(2)
})

test('what the user has stopped stays so until play is pressed', async () => {
  const { index, playing, next, restart, hasAutoplay, play, moveTo } = openPlayer(3)
  next()
  restart(2)
  hasAutoplay.value = false
  // The watcher of hasAutoplay runs with the next tick; without waiting, off and on again would
  // cancel out unseen.
  await nextTick()
  hasAutoplay.value = true
  await nextTick()
  moveTo(1)
  moveTo(2)
  expect([playing.value, vi.getTimerCount()]).toEqual([false, 0])

  play()
  // Play on the last frame jumps to the start, and the first move then comes after 800 instead of
  // 2500.
  expect(index.value).toBe(0)
  vi.advanceTimersByTime(800)
  expect(index.value).toBe(1)
})

test.each([
  [99, 3],
  [-1, 0],
  [1.5, 0],
])('asked for frame %d of four it shows frame %d', (asked, shown) => {
  // Whole numbers are clamped to 0 through 3, while a fraction falls back to the start.
  expect(openPlayer(4, asked).index.value).toBe(shown)
})

test.each([0, 1])('%d frames have nothing to play', (frameCount) => {
  const { index, playing, play, next, prev } = openPlayer(frameCount)
  next()
  prev()
  play()
  expect([index.value, playing.value, vi.getTimerCount()]).toEqual([0, false, 0])
})
