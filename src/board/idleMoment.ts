const IDLE_TIMEOUT_MS = 500
const NO_IDLE_DELAY_MS = 32

/** Waits until the page has nothing more urgent to do. */
export function idleMoment(): Promise<void> {
  return new Promise((resolve) => {
    if ('requestIdleCallback' in globalThis) {
      requestIdleCallback(() => resolve(), { timeout: IDLE_TIMEOUT_MS })
    } else {
      setTimeout(resolve, NO_IDLE_DELAY_MS)
    }
  })
}
