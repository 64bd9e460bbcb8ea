/*
 * Gathers facts about the browser, the device and the page for telemetry. They come in two groups,
 * one that holds while the page lives and one to be read anew for each event. Listeners registered
 * on import keep the unloading flag that the second group and isPageUnloading give out.
 */
import { ENGINE_BASE_PATH } from '@/core/engineFolder'
import { BUILD_ID } from '../buildInfo'

export type Facts = Record<string, unknown>

let unloading = false

// Where there is no window, importing registers nothing and the flag stays false.
if (typeof window !== 'undefined') {
  window.addEventListener('pagehide', () => (unloading = true))
  window.addEventListener('beforeunload', () => (unloading = true))
  // A page restored from the back/forward cache keeps its module state, so the flag has to be
  // taken back.
  window.addEventListener('pageshow', () => (unloading = false))
}

export function isPageUnloading(): boolean {
  return unloading
}

export function isInstalledDisplay(): boolean {
  return window.matchMedia('(display-mode: standalone)').matches
}

/** What stays the same while the page lives. */
export function readPlatformFacts(): Facts {
  const connection: unknown = Reflect.get(navigator, 'connection')
  return {
    build: BUILD_ID,
    engine: ENGINE_BASE_PATH.split('/').at(-1),
    cores: navigator.hardwareConcurrency,
    deviceMemory: Reflect.get(navigator, 'deviceMemory'),
    coi: window.crossOriginIsolated,
    sab: typeof SharedArrayBuffer !== 'undefined',
    pwa: isInstalledDisplay(),
    net: readField(connection, 'effectiveType'),
    screen: `${screen.width}x${screen.height}@${window.devicePixelRatio}`,
    lang: navigator.language,
  }
}

/** What belongs to the moment of an event. */
export function readPageFacts(): Facts {
  // Stays undefined where the browser has no such figure, and jsHeapMB is then left out; 52428800
  // bytes become 50.
  const usedHeap = readField(Reflect.get(performance, 'memory'), 'usedJSHeapSize')
  return {
    pageAge: Math.round(performance.now()),
    visibility: document.visibilityState,
    unloading,
    online: navigator.onLine,
    path: window.location.pathname,
    sw: Boolean(navigator.serviceWorker?.controller),
    ...(typeof usedHeap === 'number' ? { jsHeapMB: Math.round(usedHeap / 2 ** 20) } : {}),
  }
}

/** Facts that only some browsers tell have no place in the platform's types. */
function readField(source: unknown, key: string): unknown {
  // Reflect.get throws when its target is no object, so a missing parent has to be caught here.
  return typeof source === 'object' && source !== null ? Reflect.get(source, key) : undefined
}
