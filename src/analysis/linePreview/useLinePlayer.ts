import { type Ref, ref, watch } from 'vue'
import { clamp } from '@/core/numbers'
import { usePausableTimer } from './usePausableTimer'

/** How long a line that plays by itself rests on a frame. */
export const DWELL_FIRST_MS = 2500
export const DWELL_MIDDLE_MS = 2000
export const DWELL_LAST_MS = 3500
/** After a press on play, something should move soon. */
export const REPLAY_DELAY_MS = 800

export interface LinePlayerOptions {
  /** The start of the line and one for each move; 0 when there is nothing to show. */
  getFrameCount: () => number
  hasAutoplay: () => boolean
  isOnScreen: Readonly<Ref<boolean>>
}

/** Steps through the frames of a line, by hand or by itself. It rests while nobody can see it. */
export function useLinePlayer({ getFrameCount, hasAutoplay, isOnScreen }: LinePlayerOptions) {
  const index = ref(0)
  /** The frame whose move was just made or taken back; null after a jump. */
  const slidingFrame = ref<number | null>(null)
  const playing = ref(false)
  let isStoppedByUser = false
  const timer = usePausableTimer(isOnScreen, playNext)

  function toFrame(value: number): number {
    return Number.isInteger(value) ? clamp(value, 0, Math.max(0, getFrameCount() - 1)) : 0
  }

  function show(target: number, animate = true): void {
    if (target < 0 || target >= getFrameCount() || target === index.value) return
    const isStep = animate && Math.abs(target - index.value) === 1
    slidingFrame.value = isStep ? Math.max(target, index.value) : null
    index.value = target
  }

  function restFor(delay: number): void {
    playing.value = true
    timer.start(delay)
  }

  function dwell(): number {
    if (index.value === 0) return DWELL_FIRST_MS
    return index.value === getFrameCount() - 1 ? DWELL_LAST_MS : DWELL_MIDDLE_MS
  }

  function playNext(): void {
    const next = (index.value + 1) % getFrameCount()
    show(next, next > 0)
    restFor(dwell())
  }

  function stop(): void {
    timer.stop()
    playing.value = false
  }

  function startAutoplay(): void {
    if (hasAutoplay() && !isStoppedByUser && getFrameCount() > 1) restFor(dwell())
    else stop()
  }

  /** Shows another line from one of its frames on. */
  function restart(initialIndex: number): void {
    slidingFrame.value = null
    index.value = toFrame(initialIndex)
    startAutoplay()
  }

  /** Goes to a frame that the host asks for; the line plays on from there. */
  function moveTo(target: number): void {
    const frame = toFrame(target)
    if (frame === index.value) return
    show(frame)
    if (playing.value) restFor(dwell())
  }

  function pause(): void {
    isStoppedByUser = true
    stop()
  }

  function play(): void {
    if (playing.value || getFrameCount() < 2) return
    isStoppedByUser = false
    if (index.value === getFrameCount() - 1) show(0, false)
    restFor(REPLAY_DELAY_MS)
  }

  function stepBy(step: number): void {
    pause()
    show(index.value + step)
  }

  function seek(target: number, animate = true): void {
    pause()
    show(toFrame(target), animate)
  }

  watch(hasAutoplay, startAutoplay)

  return {
    index,
    slidingFrame,
    playing,
    restart,
    moveTo,
    prev: () => stepBy(-1),
    next: () => stepBy(1),
    seek,
    play,
    pause,
    togglePlay: () => (playing.value ? pause() : play()),
  }
}
