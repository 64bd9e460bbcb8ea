import { computed } from 'vue'
import { useI18n } from 'vue-i18n'
import type { Side } from '@/core/types'
import { useClientConfigStore } from '@/stores/clientConfig'
import { useSettingsStore } from '@/stores/settings'
import type { useMoveReview } from './movePanel/useMoveReview'
import type { useAnalysisGame } from './useAnalysisGame'
import type { useScreenLayout } from './useScreenLayout'

type AnalysisGame = ReturnType<typeof useAnalysisGame>
type MoveReview = ReturnType<typeof useMoveReview>
type ScreenLayout = ReturnType<typeof useScreenLayout>

/** A fingertip hides what stands under it. */
const MOBILE_LABEL_SCALE = 1.2

/** What board and panels show, for each place in which the layout puts them. */
export function usePanelBindings(
  { state, live, loop, cloud, editor }: AnalysisGame,
  review: MoveReview,
  layout: ScreenLayout,
) {
  const { engineSettings, thinkingSettings, uiSettings } = useSettingsStore()
  const { t } = useI18n()
  const clientConfig = useClientConfigStore()
  const perspective = computed((): Side => (state.flipBoard.value ? 'b' : 'w'))
  const boardFen = computed(() => {
    void state.revision.value
    return state.game.getFen()
  })

  const chessBoardProps = computed(() => {
    const { showMoveQuality, showMoveVariantsArrow, showBoardLabel } = uiSettings
    const { boardSkin, pieceSkin, animationTime, pieceScaleRate, arrowHeadAngle } = uiSettings
    const isReviewing = review.desktopReviewArrows.value
    const showsHints = thinkingSettings.analyze_hint && !layout.isPlayMode.value
    return {
      boardSkin,
      pieceSkin,
      animationTime,
      pieceScaleRate,
      arrowHeadAngle,
      arrowLabelScale: layout.isMobile.value ? MOBILE_LABEL_SCALE : 1,
      showBoardLabel,
      showEdit: editor.showEdit.value,
      flipBoard: state.flipBoard.value,
      flipHorizontal: state.flipHorizontal.value,
      lastMove: state.lastMove.value,
      showLastMoveUsingArrow: false,
      moveClassification: showMoveQuality ? state.currentMoveClassification.value : null,
      moveVariants: state.moveVariants.value,
      showMoveVariants: isReviewing || showMoveVariantsArrow,
      candidateArrows: review.movePanelArrows.value,
      bestmoveHint: live.bestmoveHint.value,
      ponderHint: live.ponderHint.value,
      showArrows: showsHints && !isReviewing,
      banMoves: loop.banMoves.value,
    }
  })

  const engineThinkingPanelProps = computed(() => ({
    details: live.thinkingDetail.value,
    multiPv: engineSettings.MultiPV,
    engineMode: loop.engineThinkingMode.value,
    boardFen: boardFen.value,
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

  return { chessBoardProps, engineThinkingPanelProps, chessDbPanelProps, scoreGraphPanelProps }
}
