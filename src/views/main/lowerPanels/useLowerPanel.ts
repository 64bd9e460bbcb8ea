import { computed } from 'vue'
import { useSettingsStore } from '@/stores/settings'

/** Panels that share the place under the board, in the order of their tabs. */
export const LOWER_PANELS = ['engine', 'chessdb', 'graph', 'note'] as const
export type LowerPanelName = (typeof LOWER_PANELS)[number]

/** The panel under the board that is open; it is open again after a reload. */
export function useLowerPanel() {
  const settings = useSettingsStore()
  const { uiSettings } = settings

  const lowerPanelActive = computed({
    get: () => LOWER_PANELS.find((name) => name === uiSettings.lowerPanel) ?? LOWER_PANELS[0],
    set(name: LowerPanelName) {
      if (name === lowerPanelActive.value) return
      uiSettings.lowerPanel = name
      settings.save()
    },
  })

  return { lowerPanelActive }
}
