import { showToast } from 'vant'
import { watch } from 'vue'
import { translate } from '@/locales'
import { useClientConfigStore } from '@/stores/clientConfig'
import { useSettingsStore } from '@/stores/settings'

/** Functions that the server may switch off for a while. */
export function useRemoteFeatures() {
  const clientConfig = useClientConfigStore()
  const settings = useSettingsStore()
  const { thinkingSettings, uiSettings } = settings

  watch(() => clientConfig.features, applyRemoteFeatures, { immediate: true })

  /** Leaves what isn't to be had at the moment. */
  function applyRemoteFeatures(): void {
    const { play_vs_engine: mayPlay, chessdb: mayQuery } = clientConfig.features
    if (!mayPlay && uiSettings.displayMode === 'play') {
      uiSettings.displayMode = 'analyze'
      settings.markChanged()
      showToast(translate('gui.featureDisabled'))
    }
    if (!mayQuery && thinkingSettings.chessdb.query) {
      thinkingSettings.chessdb.query = false
      thinkingSettings.chessdb.auto_move = false
      settings.markChanged()
    }
  }

  /** The cloud panel's way to switch lookups on. */
  function enableChessDbQuery(): void {
    if (!clientConfig.features.chessdb) {
      showToast(translate('gui.featureDisabled'))
      return
    }
    thinkingSettings.chessdb.query = true
    settings.markChanged()
  }

  return { enableChessDbQuery }
}
