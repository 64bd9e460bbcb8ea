import { computed } from 'vue'
import { useSettingsStore } from '@/stores/settings'
import type { AnalysisGame } from '../useAnalysisGame'
import type { ScreenLayout } from '../useScreenLayout'
import type { ScreenReview } from '../useScreenReview'

/** A fingertip hides what stands under it. */
const MOBILE_LABEL_SCALE = 1.2

/** What the board shows beside the position. */
export function useBoardProps(
  { state, live, loop, editor }: AnalysisGame,
  layout: ScreenLayout,
  review: ScreenReview,
) {
  const { thinkingSettings, uiSettings } = useSettingsStore()

  return computed(() => {
    const { showMoveQuality, showMoveVariantsArrow, showBoardLabel } = uiSettings
    const { boardSkin, pieceSkin, animationTime, pieceScaleRate, arrowHeadAngle } = uiSettings
    const isReviewing = review.desktopReviewArrows
    const showsHints = thinkingSettings.analyze_hint && !layout.isPlayMode
    return {
      boardSkin,
      pieceSkin,
      animationTime,
      pieceScaleRate,
      arrowHeadAngle,
      arrowLabelScale: layout.isMobile ? MOBILE_LABEL_SCALE : 1,
      showBoardLabel,
      showEdit: editor.showEdit.value,
      flipBoard: state.flipBoard.value,
      flipHorizontal: state.flipHorizontal.value,
      lastMove: state.lastMove.value,
      showLastMoveUsingArrow: false,
      moveClassification: showMoveQuality ? state.currentMoveClassification.value : null,
      moveVariants: state.moveVariants.value,
      showMoveVariants: isReviewing || showMoveVariantsArrow,
      candidateArrows: review.movePanelArrows,
      bestmoveHint: live.bestmoveHint.value,
      ponderHint: live.ponderHint.value,
      showArrows: showsHints && !isReviewing,
      banMoves: loop.banMoves.value,
    }
  })
}
