/*
 * Holds which tab of the skin editor is open and which pane belongs to it. The choice is written
 * to a module-level record, so the next editor of the same type starts where the last one stopped.
 */
import { computed, ref, watch } from 'vue'
import { useI18n } from 'vue-i18n'
import type { SkinType } from '@/services/skinRecord'
import GridPane from './GridPane.vue'
import ImagesPane from './ImagesPane.vue'
import PositionPane from './PositionPane.vue'
import ShadowPane from './ShadowPane.vue'
import SizePane from './SizePane.vue'

/** By their names among the texts. */
const PANES = {
  tabGrid: GridPane,
  tabSize: SizePane,
  position: PositionPane,
  shadow: ShadowPane,
  images: ImagesPane,
}
type PaneName = keyof typeof PANES

/**
 * The first name is the tab that opens at first. Each name is also a key in `PANES` and, after
 * `localSkin.`, among the texts.
 */
const TABS: Record<SkinType, readonly PaneName[]> = {
  board: ['tabGrid', 'images'],
  piece: ['tabSize', 'position', 'shadow', 'images'],
}

/** The tabs that were open last, for as long as the page lives. */
const lastTabs = { board: TABS.board[0], piece: TABS.piece[0] }

export function useEditorTab(type: SkinType) {
  const { t } = useI18n()
  const tab = ref(lastTabs[type])
  watch(tab, (name) => (lastTabs[type] = name))
  return {
    tabs: computed(() => TABS[type].map((name) => ({ name, title: t(`localSkin.${name}`) }))),
    tab,
    pane: computed(() => PANES[tab.value]),
    isPlacing: computed(() => tab.value === 'position'),
  }
}
