import { proxyRefs, watch } from 'vue'
import { useMoveReview } from './movePanel/useMoveReview'
import { useAnalysisResults } from './results/useAnalysisResults'
import type { AnalysisGame } from './useAnalysisGame'
import type { ScreenLayout } from './useScreenLayout'

export type ScreenReview = ReturnType<typeof useScreenReview>

/**
 * What there is to say about the game and its current move, in the places that the layout gives them.
 * Not to be taken apart.
 */
export function useScreenReview(
  { state, loop, navigation, edits, moves }: AnalysisGame,
  layout: ScreenLayout,
) {
  const { jumpToMove } = navigation
  const results = useAnalysisResults({
    state,
    jumpToMove,
    openReview: (moveId, fromResults) => review.openReviewPopupByMoveId(moveId, { fromResults }),
    clearAnalysis() {
      edits.clearAnalysis()
      loop.clearExhaustedFens()
    },
  })
  const review = useMoveReview({
    state,
    isDocked: () => layout.isDesktopWorkspace,
    canShowArrows: () => layout.isDesktopWorkspace || !(layout.isPlayMode || layout.isFloatMode),
    getPopupShape: () => ({
      vertical: layout.isVertical || layout.stackedAnalysis,
      maxHeight: layout.movePanelMaxHeight,
      extraHeight: layout.movePanelExtraHeight,
    }),
    getMovePanelExtraMax: () => layout.movePanelExtraMax,
    jumpToMove,
    deleteMove: edits.deleteMove,
    moveVariantToRank: edits.moveVariantToRank,
    playInstead: moves.playInstead,
    onMovePanelComment: edits.onMovePanelComment,
    returnToResults: () => results.openAnalysisResults({ keepTab: true }),
    isGameAnalyzed: () => false,
    syncEngine: loop.syncEngine,
  })

  /** Nothing that was said about one game holds for the next. */
  function closeReviews(): void {
    results.closeAnalysisResults()
    review.closeReviewPopup({ backToOrigin: false })
  }
  watch(
    state.ofTree(() => state.game.moveTree.getRoot()),
    closeReviews,
  )

  return proxyRefs({ ...review, ...results, closeReviews })
}
