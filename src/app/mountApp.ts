/*
 * Mounts the application, then announces the first screen without holding up what follows.
 */
import { type App, nextTick } from 'vue'
import type { Router } from 'vue-router'
import { useClientConfigStore } from '@/stores/clientConfig'
import { usePrivacyConsentStore } from '@/stores/privacyConsent'
import { useStartupPromptsStore } from '@/stores/startupPrompts'

/** Shows the root and tells everybody who waits for it. */
export function mountApp(app: App, router: Router): void {
  app.mount('#app')
  // A failure to announce is only logged; the screen is mounted already.
  announceFirstScreen(router).catch((error: unknown) => {
    console.error('[clientConfig] 首屏未就绪，等待原生回退', error)
  })
  window.XiangqiCompatibility?.ready()
  usePrivacyConsentStore().whenDialogClosed(() => useStartupPromptsStore().start())
}

/**
 * The first navigation must be over and its result drawn into the document before notifyReady is
 * called.
 */
async function announceFirstScreen(router: Router): Promise<void> {
  await router.isReady()
  await nextTick()
  await useClientConfigStore().notifyReady()
}
