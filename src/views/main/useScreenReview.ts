/*
 * Joins the list of analysis results with the review of a single move, so that one gives way to
 * the other. The two refer to each other through callbacks, and the game analysis reaches the
 * results through the slot that is filled here. Another game or the start of a new run closes
 * both. The layout is read inside functions, so that each call sees its present values.
 */
import { proxyRefs, watch } from 'vue'
import { useBackLayer } from '@/ui/popups/backHandlers'
import { useMoveReview } from './movePanel/useMoveReview'
import { useAnalysisResults } from './results/useAnalysisResults'
import { openedCardMeta } from './study/openedCard'
import type { AnalysisGame } from './useAnalysisGame'
import type { ScreenLayout } from './useScreenLayout'

export type ScreenReview = ReturnType<typeof useScreenReview>

/**
 * What there is to say about the game and its current move, in the places that the layout gives them.
 * Not to be taken apart.
 */
export function useScreenReview(
  { state, record, study, loop, gameAnalysis, navigation, edits, moves }: AnalysisGame,
  layout: ScreenLayout,
) {
  const { jumpToMove } = navigation
  const { thorough, wholeGame, isRunning, thoroughSettingsVisible } = gameAnalysis
  const results = useAnalysisResults({
    state,
    jumpToMove,
    // The review is created further down. This works because it is looked up only when called,
    // which must not happen before setup has passed that point.
    openReview: (moveId, among) => review.openReviewPopupByMoveId(moveId, among),
    requestAnalysis: wholeGame.requestAutoAnalyzeMode,
    // The search is stopped before the findings are cleared, so that a run still going isn't left
    // to work on a game whose analysis is being removed.
    clearAnalysis() {
      gameAnalysis.stop()
      thorough.clearThoroughPanel()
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
    leadWithVariant: edits.leadWithVariant,
    playInstead: moves.playInstead,
    onMovePanelComment: edits.writeNote,
    // Going back from a review asks for the tab that was open before, unlike the opening after a
    // finished analysis.
    returnToResults: () => results.openAnalysisResults({ keepTab: true }),
    isGameAnalyzed: isRunning,
    thorough,
    study,
    getOpenedCardMeta: () => openedCardMeta(record),
    openThoroughSettings: () => (thoroughSettingsVisible.value = true),
    syncEngine: loop.syncEngine,
  })

  /** The review takes the place of the results, and leads back to them from the moves that they list. */
  function openReviewPopupByMoveId(moveId: string): void {
    // A move that the results take on themselves is done with here. For any other they are closed
    // first, so that the review doesn't open over them.
    if (results.openListed(moveId)) return
    results.closeAnalysisResults()
    review.openReviewPopupByMoveId(moveId)
  }

  // Until this is set, a finished analysis opens nothing and is reported as having no result.
  gameAnalysis.results.value = {
    hasAnalysisResult: () => results.hasAnalysisResult.value,
    openAnalysisResults() {
      // The popup is closed without going back to where it came from, as the results are opened
      // right after it.
      review.closeReviewPopup({ backToOrigin: false })
      results.openAnalysisResults()
    },
  }

  /** What was said holds neither for another game nor once the engine looks at this one again. */
  function closeReviews(): void {
    results.closeAnalysisResults()
    review.closeReviewPopup({ backToOrigin: false })
  }
  const root = state.ofTree(() => state.game.moveTree.getRoot())
  watch(root, closeReviews)
  // Only the beginning closes them. The end must not, since that is when the results may be
  // opened.
  watch(isRunning, (hasBegun) => {
    if (hasBegun) closeReviews()
  })

  /** Answers whether there was anything to close. */
  function closeTopReview(): boolean {
    // All three are read before anything is closed, as closing changes them and the answer is
    // about what was open before.
    const isPopupOpen = review.reviewPopupVisible.value
    const hasArrows = review.desktopReviewArrows.value
    const hasResults = results.analysisResultsVisible.value
    // One layer for each call: first the popup, then the arrows, then the results. With arrows and
    // results both shown, the first call clears the arrows and the second closes the results.
    if (isPopupOpen) review.closeReviewPopup()
    else if (hasArrows) review.clearMoveAlternatives()
    else if (hasResults) results.closeAnalysisResults()
    return isPopupOpen || hasArrows || hasResults
  }
  useBackLayer(
    () => review.reviewPopupVisible.value || results.analysisResultsVisible.value,
    closeTopReview,
  )

  // The order matters: the opening function defined here comes after the review's own of the same
  // name and replaces it, so callers get the one that closes the results first.
  return proxyRefs({
    ...review,
    ...results,
    openReviewPopupByMoveId,
    closeReviews,
    closeTopReview,
  })
}
