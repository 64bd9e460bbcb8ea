import { computed, shallowRef } from 'vue'
import type { SkinType } from '@/services/skinRecord'
import GridPane from './GridPane.vue'
import ImagesPane from './ImagesPane.vue'
import PositionPane from './PositionPane.vue'
import ShadowPane from './ShadowPane.vue'
import SizePane from './SizePane.vue'

const IMAGES = { textKey: 'localSkin.images', pane: ImagesPane }
const TABS = {
  board: [{ textKey: 'localSkin.tabGrid', pane: GridPane }, IMAGES],
  piece: [
    { textKey: 'localSkin.tabSize', pane: SizePane },
    { textKey: 'localSkin.position', pane: PositionPane },
    { textKey: 'localSkin.shadow', pane: ShadowPane },
    IMAGES,
  ],
}

/** The tabs that were open last, for as long as the page lives. */
const lastTabs = { board: TABS.board[0], piece: TABS.piece[0] }

export function useEditorTab(type: SkinType) {
  const chosen = shallowRef(lastTabs[type])
  const tab = computed({
    get: () => chosen.value,
    set: (next) => {
      chosen.value = next
      lastTabs[type] = next
    },
  })
  const isPlacing = computed(() => tab.value.pane === PositionPane)
  return { tabs: TABS[type], tab, isPlacing }
}
