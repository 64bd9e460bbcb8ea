const BUSY_STEP_MS = 100
const MAX_BUSY_MS = 2000
const IDLE_TIMEOUT_MS = 500

export interface SaveTimerOptions {
  write: () => void
  /** From the last change on. */
  pauseMs: number
  /** From the first change on, however many come after it. */
  maxDelayMs: number
  /** Writing now would be seen: something moves on the screen. */
  isBusy?: () => boolean
}

/** The changes since the last write, from the first one on. */
interface Batch {
  firstAt: number
  timer?: ReturnType<typeof setTimeout>
  idle?: number
}

/**
 * Writes a moment after the last change, however many there were, and soon enough when they don't
 * end. Waits for a quiet moment of the page.
 */
export function createSaveTimer({
  write,
  pauseMs,
  maxDelayMs,
  isBusy = () => false,
}: SaveTimerOptions) {
  let batch: Batch | null = null

  function schedule(): void {
    batch ??= { firstAt: Date.now() }
    // It is about to be written, with this change.
    if (batch.idle !== undefined) return
    const latest = batch.firstAt + maxDelayMs - Date.now()
    wait(batch, Math.max(0, Math.min(pauseMs, latest)))
  }

  function wait(waiting: Batch, delay: number): void {
    clearTimeout(waiting.timer)
    waiting.timer = setTimeout(() => writeWhenQuiet(waiting), delay)
  }

  function writeWhenQuiet(waiting: Batch): void {
    const age = Date.now() - waiting.firstAt
    if (isBusy() && age < maxDelayMs + MAX_BUSY_MS) {
      wait(waiting, BUSY_STEP_MS)
    } else if ('requestIdleCallback' in window) {
      waiting.idle = requestIdleCallback(flush, { timeout: IDLE_TIMEOUT_MS })
    } else {
      flush()
    }
  }

  /** Writes what waits, at once. */
  function flush(): void {
    if (!batch) return
    cancel()
    write()
  }

  function cancel(): void {
    clearTimeout(batch?.timer)
    if (batch?.idle !== undefined) cancelIdleCallback(batch.idle)
    batch = null
  }

  return { schedule, flush, cancel }
}
