import { ref } from 'vue'
import type { Router } from 'vue-router'
import { translate } from '@/locales'
import { Telemetry } from '@/services/telemetry'
import { confirmed } from '@/ui/popups/confirmed'
import { field, sourceRef } from './errorFacts'

const RELOADED_KEY = 'telemetry_preload_reloaded'

let dialogOpen = false

/** The screen that is on its way. */
let wantedScreen: string | null = null

export function followScreens(router: Router): void {
  router.beforeEach(({ fullPath }) => void (wantedScreen = fullPath))
  router.afterEach(() => void (wantedScreen = null))
}

/** The user goes on without a part that couldn't be loaded. */
export const reloadDeclined = ref(false)

/**
 * A part of the application that can't be loaded has usually been replaced by a newer release, which
 * one reload brings. Where that didn't help, or can't, the user decides.
 */
export function handleChunkLoadFailure(event: VitePreloadErrorEvent): void {
  event.preventDefault()
  const { payload } = event
  Telemetry.report('fatal', 'preloadError', payload?.message || 'dynamic import failed', {
    source: sourceRef(failedAddress(payload)),
  })
  // Without a network a reload may bring the browser's own error page in place of a working board.
  if (navigator.onLine && firstFailureInTab()) {
    window.location.reload()
    return
  }
  void offerReload()
}

/** False when the tab's storage refuses: a page that can't remember its reload would never stop. */
function firstFailureInTab(): boolean {
  try {
    if (sessionStorage.getItem(RELOADED_KEY)) return false
    sessionStorage.setItem(RELOADED_KEY, '1')
    return true
  } catch {
    return false
  }
}

async function offerReload(): Promise<void> {
  if (dialogOpen) return
  dialogOpen = true
  const isWanted = await confirmed({
    title: translate('gui.resourceRecovery.title'),
    message: translate('gui.resourceRecovery.message'),
    confirmText: translate('gui.resourceRecovery.retry'),
    cancelText: translate('gui.resourceRecovery.cancel'),
  })
  dialogOpen = false
  if (!isWanted) {
    reloadDeclined.value = true
    wantedScreen = null
    return
  }
  Telemetry.report('engine_diag', 'resource_retry', 'user requested page reload')
  // The browser doesn't show the address of a screen before that is there.
  const address = wantedScreen && `#${wantedScreen}`
  if (address && address !== window.location.hash) window.history.pushState(null, '', address)
  window.location.reload()
}

function failedAddress(payload: unknown): string | undefined {
  const element = field(payload, 'target')
  const address = field(element, 'src') || field(element, 'href')
  return typeof address === 'string' ? address : undefined
}
