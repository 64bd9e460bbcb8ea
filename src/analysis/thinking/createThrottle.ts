/** Ten redraws a second are as many as a reader can follow. */
export const LIVE_INFO_INTERVAL_MS = 100

type Timer = ReturnType<typeof setTimeout>

export interface ThrottleOptions {
  flush: () => void
  /** The least time between two flushes. */
  interval?: number
  now?: () => number
  setTimer?: (callback: () => void, delayMs: number) => Timer
  clearTimer?: (timer: Timer) => void
}

export interface Throttle {
  readonly pending: boolean
  /** Flushes at once after a quiet spell, else at the end of the running interval. */
  schedule(): void
  /** Flushes what is pending, without waiting for the interval. */
  flushNow(): void
  /** Forgets what is pending. */
  cancel(): void
}

/** Answers many requests by few flushes, the first one without delay. */
export function createThrottle({
  flush,
  interval = LIVE_INFO_INTERVAL_MS,
  now = Date.now,
  setTimer = (callback, delayMs) => setTimeout(callback, delayMs),
  clearTimer = (timer) => clearTimeout(timer),
}: ThrottleOptions): Throttle {
  let lastFlushAt = Number.NEGATIVE_INFINITY
  let timer: Timer | null = null
  let pending = false

  function stopTimer(): void {
    if (timer !== null) clearTimer(timer)
    timer = null
  }

  function flushNow(): void {
    stopTimer()
    if (!pending) return
    pending = false
    lastFlushAt = now()
    flush()
  }

  return {
    get pending() {
      return pending
    },
    schedule() {
      pending = true
      if (timer !== null) return
      const wait = lastFlushAt + interval - now()
      if (wait <= 0) flushNow()
      else timer = setTimer(flushNow, wait)
    },
    flushNow,
    cancel() {
      stopTimer()
      pending = false
    },
  }
}
