/*
 * Gathers the props of the thinking, cloud database and score graph panels from the analysis, the
 * settings and the client configuration. Each set is a computed of its own, so a change reaches
 * just the panels that read it. The thinking panel gets a position that may lag behind the game
 * while a piece moves; the score graph takes its moves and current move directly from the state.
 */
import { computed, ref, watch } from 'vue'
import type { Side } from '@/core/types'
import { useClientConfigStore } from '@/stores/clientConfig'
import { useSettingsStore } from '@/stores/settings'
import type { AnalysisGame } from './useAnalysisGame'

/** What the panels show, wherever the layout puts them. */
export function usePanelBindings(analysis: AnalysisGame) {
  const { state, live, loop, cloud, editor, board } = analysis
  const { thorough, wholeGame, isRunning } = analysis.gameAnalysis
  const { engineSettings, thinkingSettings, uiSettings } = useSettingsStore()
  const clientConfig = useClientConfigStore()
  const perspective = computed((): Side => (state.flipBoard.value ? 'b' : 'w'))
  /**
   * While a piece is on its way, the board shows neither the position before nor the one after, and the panels wait.
   * Who steps on meanwhile has left the one before for good.
   */
  const boardFen = ref(state.game.getFen())
  // Shared by the overlapping runs of the watcher below: true while one of them waits for the
  // board to stand still.
  let isWaiting = false
  watch(state.fenWithMove, async () => {
    if (!isWaiting) {
      isWaiting = true
      // From A to B, the first run waits here. If the game goes on to C meanwhile, the second run
      // finds the flag set, skips the wait and shows C at once.
      await board.standing()
      isWaiting = false
    }
    // The position is read after the wait, not before it. The run that began with B therefore
    // writes C too, and can't put an outdated position back.
    boardFen.value = state.game.getFen()
  })

  const engineThinkingPanelProps = computed(() => ({
    details: live.thinkingDetail.value,
    multiPv: engineSettings.MultiPV,
    engineMode: isRunning() ? ('analyze' as const) : loop.engineThinkingMode.value,
    boardFen: boardFen.value,
    obstacle: loop.obstacle.value,
    boardFlip: state.flipBoard.value,
    boardFlipHorizontal: state.flipHorizontal.value,
    thorough: {
      barVisible: thorough.thoroughPanelBarVisible.value,
      loading: thorough.thoroughPanelLoading.value,
      chipText: thorough.thoroughChipText.value,
      rowsVisible: thorough.thoroughPanelRowsVisible.value,
      rows: thorough.thoroughPanelRows.value ?? [],
    },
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
    analyzeState: isRunning() ? ('running' as const) : ('idle' as const),
    analyzePercent: wholeGame.autoAnalyzeProgressPercent.value,
  }))

  return { engineThinkingPanelProps, chessDbPanelProps, scoreGraphPanelProps }
}
