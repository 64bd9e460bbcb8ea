import { showToast } from 'vant'
import { computed, nextTick, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { readStoredText, writeStoredText } from '@/services/keyValueStorage'
import { useClientConfigStore } from '@/stores/clientConfig'
import { useSettingsStore } from '@/stores/settings'
import { DISPLAY_MODES, type DisplayMode } from '@/stores/settings/displayPresets'
import type { SheetOption } from './sheetOption'

const EXIT_HINT_KEY = 'QIVORA_HINT_FLOAT_EXIT'
const EXIT_HINT_MS = 3000

/** What the screen is for at the moment: analysing, playing, or following another game in a corner. */
export function useDisplayMode({ setEngineIdle }: { setEngineIdle: () => void }) {
  const settings = useSettingsStore()
  const clientConfig = useClientConfigStore()
  const { t } = useI18n()
  const showDisplayModeSheet = ref(false)

  const displayModeOptions = computed(() =>
    DISPLAY_MODES.map((mode): SheetOption<DisplayMode> => ({
      value: mode,
      text: t(`gui.displayMode.${mode}`),
      desc: t(`gui.displayMode.${mode}Desc`),
      disabled: !isAvailable(mode),
    })),
  )

  function isAvailable(mode: DisplayMode): boolean {
    return mode !== 'play' || clientConfig.features.play_vs_engine
  }

  function onDisplayModeSelect(mode: DisplayMode): void {
    if (isAvailable(mode)) showDisplayModeSheet.value = false
    setDisplayMode(mode)
  }

  function setDisplayMode(mode: DisplayMode): void {
    if (!isAvailable(mode)) {
      showToast(t('gui.featureDisabled'))
      return
    }
    settings.uiSettings.displayMode = mode
    settings.markChanged()
    if (mode !== 'float') return
    setEngineIdle()
    void notifyFloatExitHint()
  }

  /** Once on this device: the floating window has no toolbar to leave it by. */
  async function notifyFloatExitHint(): Promise<void> {
    if (readStoredText(EXIT_HINT_KEY) === '1') return
    writeStoredText(EXIT_HINT_KEY, '1')
    await nextTick()
    // At the top: further down it would cover the button that it speaks of.
    const message = t('gui.displayMode.exitHint')
    showToast({ message, duration: EXIT_HINT_MS, position: 'top' })
  }

  return { showDisplayModeSheet, displayModeOptions, onDisplayModeSelect, setDisplayMode }
}
