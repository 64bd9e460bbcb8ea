import { computed } from 'vue'
import { useI18n } from 'vue-i18n'
import type { Side } from '@/core/types'
import { useClientConfigStore } from '@/stores/clientConfig'
import { useSettingsStore } from '@/stores/settings'
import type { AnalysisGame } from './useAnalysisGame'

/** What the panels show, wherever the layout puts them. */
export function usePanelBindings({ state, live, loop, cloud, editor }: AnalysisGame) {
  const { engineSettings, thinkingSettings, uiSettings } = useSettingsStore()
  const { t } = useI18n()
  const clientConfig = useClientConfigStore()
  const perspective = computed((): Side => (state.flipBoard.value ? 'b' : 'w'))
  const boardFen = computed(() => {
    void state.revision.value
    return state.game.getFen()
  })

  const engineThinkingPanelProps = computed(() => ({
    details: live.thinkingDetail.value,
    multiPv: engineSettings.MultiPV,
    engineMode: loop.engineThinkingMode.value,
    boardFen: boardFen.value,
    obstacle: loop.obstacle.value,
    boardFlip: state.flipBoard.value,
    boardFlipHorizontal: state.flipHorizontal.value,
  }))

  const chessDbPanelProps = computed(() => ({
    visible: !editor.showEdit.value,
    queryEnabled: thinkingSettings.chessdb.query,
    featureDisabled: !clientConfig.features.chessdb,
    result: cloud.chessdbResult.value,
    perspective: perspective.value,
  }))

  const scoreGraphPanelProps = computed(() => ({
    moveList: state.movePairList.value,
    currentMoveId: state.currentMoveId.value,
    perspective: perspective.value,
    showQuality: uiSettings.showMoveQuality,
    startFen: state.startScore.value.fen,
    flip: state.flipBoard.value,
    flipHorizontal: state.flipHorizontal.value,
    emptyHint: t('gui.scoreChart.notAnalyzed'),
  }))

  return { engineThinkingPanelProps, chessDbPanelProps, scoreGraphPanelProps }
}
