import '@/core/olderBrowsers'
import { cacheNames } from 'workbox-core'
import { ExpirationPlugin } from 'workbox-expiration'
import { PrecacheController, PrecacheRoute } from 'workbox-precaching'
import { NavigationRoute, registerRoute } from 'workbox-routing'
import { CacheFirst } from 'workbox-strategies'
import { OTHER_PAGES } from '@/core/screenAddress'

/**
 * Stands between the application's pages and the network, so that the application opens without one. A new version
 * waits until nobody uses the earlier one, or until a page asks for it.
 */
declare const self: ServiceWorkerGlobalScope

/** The build puts its files here. Those with a mark of the content in their names need no revision. */
declare const OFFLINE_FILES: { url: string; revision: string | null }[]

const files = new PrecacheController()
files.addToCacheList(OFFLINE_FILES)

registerRoute(new PrecacheRoute(files, { ignoreURLParametersMatching: [/^/] }))
// The other pages are of no use without the server, or are listed themselves.
registerRoute(
  new NavigationRoute(files.createHandlerBoundToURL('index.html'), { denylist: OTHER_PAGES }),
)
registerRoute(ownFile(/\.webp$|^\/skins\/.*\.png$/), keepLastUsed('skin-images'))
registerRoute(ownFile(/\.(mp3|wav|ogg)$/), keepLastUsed('skin-audio'))
registerRoute(ownFile(/^[^?]+\.(js|css|svg|data|wasm)(\?|$)/), new CacheFirst())

// The routes also answer "CACHE_URLS", by which a page tells what it loaded before there was a worker.
self.addEventListener('install', files.install)
self.addEventListener('activate', (event) =>
  event.waitUntil(keepPartsOfOpenPages().finally(() => files.activate(event))),
)
self.addEventListener('message', ({ data }) => {
  if (data?.type === 'SKIP_WAITING') void self.skipWaiting()
})

function ownFile(address: RegExp) {
  return ({ url, sameOrigin }: { url: URL; sameOrigin: boolean }) =>
    sameOrigin && !url.pathname.startsWith('/api/') && address.test(url.pathname + url.search)
}

/** However old: a file never changes under its name, and without the network there is no board without its pictures. */
function keepLastUsed(cacheName: string): CacheFirst {
  return new CacheFirst({ cacheName, plugins: [new ExpirationPlugin({ maxEntries: 300 })] })
}

/**
 * A page that was opened with the version before still loads its parts when they are first needed, and the server has
 * them no more. Without them the page would have to reload, and lose what was typed there.
 */
async function keepPartsOfOpenPages(): Promise<void> {
  const listed = await caches.open(cacheNames.precache)
  const kept = await caches.open(cacheNames.runtime)
  for (const part of (await kept.keys()).filter(isPart)) await kept.delete(part)

  const current = new Set(files.getURLsToCacheKeys().values())
  for (const part of (await listed.keys()).filter(isPart)) {
    const reply = current.has(part.url) ? undefined : await listed.match(part)
    if (reply) await kept.put(part, reply)
  }
}

function isPart({ url }: Request): boolean {
  return new URL(url).pathname.startsWith('/assets/')
}
