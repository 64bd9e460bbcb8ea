import { computed } from 'vue'
import type { MoveEntry } from '@/analysis/moveEntry'
import type { CandidateArrow, ReviewPreview } from '@/board/boardMarks'
import { useSettingsStore } from '@/stores/settings'
import type { AnalysisGame } from '../useAnalysisGame'
import type { ScreenLayout } from '../useScreenLayout'
import type { ScreenReview } from '../useScreenReview'

/** A fingertip hides what stands under it. */
const MOBILE_LABEL_SCALE = 1.2

/** What the board shows beside the position. */
export function useBoardProps(
  { state, live, loop, editor, openingBook }: AnalysisGame,
  layout: ScreenLayout,
  review: ScreenReview,
) {
  const { thinkingSettings, uiSettings } = useSettingsStore()

  const isCurrent = ({ moveId }: MoveEntry) => moveId === state.currentMoveId.value

  return computed(() => {
    const { showMoveQuality, showMoveVariantsArrow, showBoardLabel } = uiSettings
    const { boardSkin, pieceSkin, animationTime, pieceScaleRate, arrowHeadAngle } = uiSettings
    const isReviewing = review.desktopReviewArrows
    const bookArrows = openingBook.value?.bookArrows.value
    const showMoveVariants = isReviewing || showMoveVariantsArrow || Boolean(bookArrows)
    const shownArrows = (showMoveVariants && review.movePanelArrows) || []
    const betterMove = review.reviewPreview ?? review.resultsPreview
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
      lastMoveName: state.movePairList.value.find(isCurrent)?.chn_move_name,
      showLastMoveUsingArrow: false,
      moveClassification: showMoveQuality ? state.currentMoveClassification.value : null,
      moveVariants: state.moveVariants.value,
      showMoveVariants,
      candidateArrows: bookArrows ?? review.movePanelArrows,
      reviewPreview: betterMove && {
        ...betterMove,
        merged: shownArrows.some(isArrowOf(betterMove)),
      },
      bestmoveHint: live.bestmoveHint.value,
      ponderHint: live.ponderHint.value,
      showArrows: showsHints && !isReviewing,
      banMoves: loop.banMoves.value,
    }
  })
}

function isArrowOf({ from, to }: ReviewPreview): (arrow: CandidateArrow) => boolean {
  return ({ moveCord }) => String(moveCord) === String([from, to])
}
