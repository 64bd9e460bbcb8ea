const DELAY_MS = 150
const WINDOW_MS = 1000

/**
 * Keeps one paste from starting two recognitions: a shortcut of the system may bring the same picture
 * that the page's own paste brings.
 */
export function createPasteDebouncer({
  delayMs = DELAY_MS,
  windowMs = WINDOW_MS,
  now = () => performance.now(),
} = {}) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let isRunning = false
  let lastSuccess = -Infinity

  const isTooSoon = () => isRunning || now() - lastSuccess < windowMs

  /** Answers whether this paste counts. */
  function pasteImage(): boolean {
    clearTimeout(timer)
    if (isTooSoon()) return false
    lastSuccess = now()
    return true
  }

  /** Runs a little later, unless the page gets the paste itself. */
  function shortcut(run: () => unknown): void {
    clearTimeout(timer)
    timer = setTimeout(async () => {
      if (isTooSoon()) return
      isRunning = true
      try {
        if (await run()) lastSuccess = now()
      } catch {
        // Nothing was pasted, and the next paste counts.
      } finally {
        isRunning = false
      }
    }, delayMs)
  }

  return { shortcut, pasteImage, dispose: () => clearTimeout(timer) }
}
