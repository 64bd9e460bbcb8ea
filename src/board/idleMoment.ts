import { painted } from '@/ui/painted'

const IDLE_TIMEOUT_MS = 500
const NO_IDLE_DELAY_MS = 32

/** Waits until the page has nothing more urgent to do. Browsers are idle for a moment also before a frame is out. */
export async function idleMoment(): Promise<void> {
  await painted()
  await new Promise<void>((resolve) => {
    if ('requestIdleCallback' in globalThis) {
      requestIdleCallback(() => resolve(), { timeout: IDLE_TIMEOUT_MS })
    } else {
      setTimeout(resolve, NO_IDLE_DELAY_MS)
    }
  })
}
