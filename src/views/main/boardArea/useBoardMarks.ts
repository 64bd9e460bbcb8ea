/*
 * Gathers the arrows and hints of engine, review and opening book into one computed set of board
 * props. Arrows of the opening book take the place of the review's candidates, and a desktop
 * review with arrows turns the engine's own arrows off. The result follows its sources by itself,
 * so callers only read it.
 */
import { computed } from 'vue'
import type { CandidateArrow, ReviewPreview } from '@/board/boardMarks'
import type { ChessBoardProps } from '@/board/chessBoardProps'
import { useSettingsStore } from '@/stores/settings'
import type { AnalysisGame } from '../useAnalysisGame'
import type { ScreenLayout } from '../useScreenLayout'
import type { ScreenReview } from '../useScreenReview'

/** What engine, review and opening book have to show on the board. */
export function useBoardMarks(
  { live, loop, openingBook }: AnalysisGame,
  layout: ScreenLayout,
  review: ScreenReview,
) {
  const { thinkingSettings, uiSettings } = useSettingsStore()

  return computed((): Partial<ChessBoardProps> => {
    const isReviewing = review.desktopReviewArrows
    const bookArrows = openingBook.value?.bookArrows.value
    const showMoveVariants = isReviewing || uiSettings.showMoveVariantsArrow || Boolean(bookArrows)
    // Empty while variants are hidden, so that a better move is not marked as merged with an arrow
    // nobody sees.
    const shownArrows = (showMoveVariants && review.movePanelArrows) || []
    // The review's own preview goes before the one from the results.
    const betterMove = review.reviewPreview ?? review.resultsPreview
    return {
      showMoveVariants,
      candidateArrows: bookArrows ?? review.movePanelArrows,
      reviewPreview: betterMove && {
        ...betterMove,
        merged: shownArrows.some(isArrowOf(betterMove)),
      },
      bestmoveHint: live.bestmoveHint.value,
      ponderHint: live.ponderHint.value,
      showArrows: thinkingSettings.analyze_hint && !layout.isPlayMode && !isReviewing,
      banMoves: loop.banMoves.value,
    }
  })
}

function isArrowOf({ from, to }: ReviewPreview): (arrow: CandidateArrow) => boolean {
  // Two separate arrays are never equal by ===, so both moves are compared as text, which flattens
  // nested coordinates.
  return ({ moveCord }) => String(moveCord) === String([from, to])
}
