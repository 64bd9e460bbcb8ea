import { ref } from 'vue'
import type { Router } from 'vue-router'
import { translate } from '@/locales'
import { clearStartPage } from '@/services/firstScreen'
import { Telemetry } from '@/services/telemetry'
import { confirmed } from '@/ui/popups/confirmed'
import { field, sourceRef } from './errorFacts'
import { reloadOnce } from './reloadOnce'

let dialogOpen = false

/** The screen that is on its way. */
let wantedScreen: string | null = null

export function followScreens(router: Router): void {
  router.beforeEach(({ fullPath }) => void (wantedScreen = fullPath))
  router.afterEach(() => void (wantedScreen = null))
}

/** The user goes on without a part that couldn't be loaded. */
export const reloadDeclined = ref(false)

const failures = new WeakSet<object>()

/** Whoever asked for a part that couldn't be loaded gets the same error. */
export const isChunkLoadFailure = (error: unknown) => error instanceof Error && failures.has(error)

/**
 * Where a reload didn't help, or can't, the user decides. The event keeps its default: the part fails as a whole, and
 * doesn't come without its styles.
 */
export function handleChunkLoadFailure({ payload }: VitePreloadErrorEvent): void {
  if (payload instanceof Error) failures.add(payload)
  Telemetry.report('fatal', 'preloadError', payload?.message || 'dynamic import failed', {
    source: sourceRef(failedAddress(payload)),
  })
  if (!reloadOnce()) void offerReload()
}

async function offerReload(): Promise<void> {
  if (dialogOpen) return
  dialogOpen = true
  clearStartPage()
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
