/*
 * Lets the move panel start a thorough search of the position before the current move, and tells
 * it how that search stands. A press hands the parent node to thoroughAnalyzeNode and raises a
 * busy flag until the promise settles. Progress doesn't come from that call but from the shared
 * thoroughProgress, so a search of the same node that was started elsewhere shows here too.
 */
import { showFailToast } from 'vant'
import { computed, ref } from 'vue'
import type { ThoroughAnalysis } from '@/analysis/thorough/useThoroughAnalysis'
import { useEngineStore } from '@/engine/engineStore'
import { translate } from '@/locales'
import type { GameState } from '../game/useGameState'

export interface ThoroughRowOptions {
  state: GameState
  thorough: Pick<
    ThoroughAnalysis,
    'thoroughAnalyzeNode' | 'thoroughProgress' | 'isNodeThoroughComplete'
  >
}

/** The search for all good moves of the position in which the current move was made. */
export function useThoroughRow({ state, thorough }: ThoroughRowOptions) {
  const engine = useEngineStore()
  const movePanelThoroughBusy = ref(false)

  /** Null while another position is searched, or none. */
  const movePanelAnalysisProgress = state.ofTree(() => {
    const search = thorough.thoroughProgress.value
    return search && search.node === state.game.moveTree.parent ? { search } : null
  })

  async function onMovePanelThorough(): Promise<void> {
    const position = state.game.moveTree.parent
    // The first position has no parent, and a second press during a search is dropped.
    if (!position || movePanelThoroughBusy.value) return
    if (!engine.isEngineReady) {
      showFailToast(translate('gui.autoAnalyze.engineNotReady'))
      return
    }
    movePanelThoroughBusy.value = true
    // The flag falls after a failure too, but the rejection still reaches the caller.
    await thorough
      .thoroughAnalyzeNode(position, { reason: 'panel' })
      .finally(() => (movePanelThoroughBusy.value = false))
  }

  return {
    movePanelBusyAction: computed((): '' | 'thorough' =>
      movePanelThoroughBusy.value ? 'thorough' : '',
    ),
    movePanelAnalysisProgress,
    onMovePanelThorough,
  }
}
