import { firstScreenShown } from '../firstScreen'
import type { FileUpdater } from './adapter'

/** The first thing that a visitor may want after the board is its engine. */
const ENGINE_MS = 3000
/** Much longer than a worker takes for its place once it is free. */
const TAKE_OVER_MS = 3000

/**
 * Registers the offline cache worker and tells when a newer one waits behind the one in force. Only the page that
 * asks for the new version reloads; other pages keep running on the files they have.
 */
export function createWorkerUpdater({ onNeedRefresh }: { onNeedRefresh: () => void }): FileUpdater {
  if (typeof navigator === 'undefined' || !('serviceWorker' in navigator)) {
    return { applyUpdate: () => {} }
  }
  const workers = navigator.serviceWorker
  const registration = register(workers, onNeedRefresh)

  return {
    async applyUpdate(reload) {
      if (!reload) return
      const waiting = (await registration)?.waiting
      if (!waiting) {
        // Another page has brought in the new version already.
        window.location.reload()
        return
      }
      workers.addEventListener('controllerchange', () => window.location.reload(), { once: true })
      waiting.postMessage({ type: 'SKIP_WAITING' })
      // A request of this page may hold the earlier worker in its place for minutes, and ends with the page.
      setTimeout(() => window.location.reload(), TAKE_OVER_MS)
    },
  }
}

/** null when there is no worker to be had: the application then runs as any other page does. */
async function register(
  workers: ServiceWorkerContainer,
  onNeedRefresh: () => void,
): Promise<ServiceWorkerRegistration | null> {
  // The worker's first version fetches the whole application, and a later one whatever is new.
  await firstScreenShown
  if (!workers.controller) await new Promise((resolve) => setTimeout(resolve, ENGINE_MS))
  try {
    const registration = await workers.register('/sw.js', { scope: '/' })
    if (registration.waiting && workers.controller) onNeedRefresh()
    const watchInstallation = () => {
      const { installing } = registration
      installing?.addEventListener('statechange', () => {
        if (installing.state === 'installed' && workers.controller) onNeedRefresh()
      })
    }
    // The browser looks for a new version by itself when a page opens, and may have found one by now.
    watchInstallation()
    registration.addEventListener('updatefound', watchInstallation)
    if (!workers.controller) void keepWhatIsLoaded(workers).catch(() => {})
    return registration
  } catch {
    return null
  }
}

/**
 * The first page was there before the worker, which sees none of its pictures and nothing of its engine. It is told of
 * them, and of all that is still to come, and keeps them as if they had passed by: the next visit may have no network.
 */
async function keepWhatIsLoaded(workers: ServiceWorkerContainer): Promise<void> {
  const { active } = await workers.ready
  const observer = new PerformanceObserver((list) => {
    const urlsToCache = list.getEntries().map(({ name }) => name)
    active?.postMessage({ type: 'CACHE_URLS', payload: { urlsToCache } })
  })
  observer.observe({ type: 'resource', buffered: true })
}
