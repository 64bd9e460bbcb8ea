import type { FileUpdater } from './adapter'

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
    },
  }
}

/** null when there is no worker to be had: the application then runs as any other page does. */
async function register(
  workers: ServiceWorkerContainer,
  onNeedRefresh: () => void,
): Promise<ServiceWorkerRegistration | null> {
  await pageIsLoaded()
  try {
    const registration = await workers.register('/sw.js', { scope: '/' })
    if (registration.waiting && workers.controller) onNeedRefresh()
    registration.addEventListener('updatefound', () => {
      const { installing } = registration
      installing?.addEventListener('statechange', () => {
        if (installing.state === 'installed' && workers.controller) onNeedRefresh()
      })
    })
    return registration
  } catch {
    return null
  }
}

/** The worker fetches the whole application, which must not hold up the first board. */
function pageIsLoaded(): Promise<unknown> | undefined {
  if (document.readyState === 'complete') return undefined
  return new Promise((resolve) => window.addEventListener('load', resolve, { once: true }))
}
