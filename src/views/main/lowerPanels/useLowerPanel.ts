import { computed } from 'vue'
import { useSettingsStore } from '@/stores/settings'

/**
 * The panels that share the place under the board, in the order of their tabs. Columns beside the board take
 * the same slots. Where there is no room for tabs, panels go by the names in `gui.lowerPanel`.
 */
export const PANELS = {
  engine: { title: 'gui.pikafishAnalyze', slot: 'engine' },
  chessdb: { title: 'gui.chessDb', slot: 'cloud' },
  graph: { title: 'gui.scoreGraph', slot: 'graph' },
  note: { title: 'gui.movePanel.title', slot: 'inspector' },
} as const

export type PanelName = keyof typeof PANELS
export type PanelSlots = Record<(typeof PANELS)[PanelName]['slot'] | 'moves', () => unknown>

export const PANEL_NAMES = Object.keys(PANELS).filter((name): name is PanelName => name in PANELS)

/** The panel under the board that is open; it is open again after a reload. */
export function useLowerPanel() {
  const settings = useSettingsStore()
  const { uiSettings } = settings

  const lowerPanelActive = computed({
    get: () => PANEL_NAMES.find((name) => name === uiSettings.lowerPanel) ?? PANEL_NAMES[0],
    set(name: PanelName) {
      if (name === lowerPanelActive.value) return
      uiSettings.lowerPanel = name
      settings.markChanged()
    },
  })

  return { lowerPanelActive }
}
