/*
 * Connects the platform's updater with the startup prompts: a new version becomes an offer there,
 * and the user's answer goes back to the updater.
 */
import { showToast } from 'vant'
import { translate } from '@/locales'
import { platform } from '@/services/platform'
import type { FileUpdater } from '@/services/platform/adapter'
import { useStartupPromptsStore } from '@/stores/startupPrompts'
import { confirmed } from '@/ui/popups/confirmed'

/** Keeps the application's files for use without a network, and offers a new version once it is there. */
export function installFileUpdates(): void {
  const updater = platform.createUpdater({
    // The inner function reads updater only when the offer runs, by which time createUpdater must
    // have returned.
    onNeedRefresh: () => useStartupPromptsStore().offer('bundleReady', () => offerRefresh(updater)),
  })
}

async function offerRefresh(updater: FileUpdater): Promise<void> {
  const isWanted = await confirmed({
    title: translate('gui.appUpdate.optionalTitle'),
    message: translate('shellUi.webUpdate.message'),
    confirmText: translate('shellUi.webUpdate.refreshNow'),
    cancelText: translate('shellUi.webUpdate.refreshLater'),
  })
  // The updater hears of a refusal too, as false.
  updater.applyUpdate(isWanted)
  if (!isWanted) showToast(translate('shellUi.webUpdate.nextLaunch'))
}
