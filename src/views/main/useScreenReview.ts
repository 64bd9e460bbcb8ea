import { proxyRefs } from 'vue'
import { useLowerPanel } from './lowerPanels/useLowerPanel'
import { useMoveReview } from './movePanel/useMoveReview'
import type { AnalysisGame } from './useAnalysisGame'
import type { ScreenLayout } from './useScreenLayout'

export type ScreenReview = ReturnType<typeof useScreenReview>

/** The panel about the current move, in the place that the layout gives it. Not to be taken apart. */
export function useScreenReview(
  { state, navigation, edits, moves }: AnalysisGame,
  layout: ScreenLayout,
) {
  const { lowerPanelActive } = useLowerPanel()
  const review = useMoveReview({
    state,
    isDocked: () => layout.isDesktopWorkspace,
    isInline: () => layout.stackedAnalysis && lowerPanelActive.value === 'note',
    canShowArrows: () => layout.isDesktopWorkspace || !(layout.isPlayMode || layout.isFloatMode),
    getPopupShape: () => ({
      vertical: layout.isVertical || layout.stackedAnalysis,
      maxHeight: layout.movePanelMaxHeight,
      extraHeight: layout.movePanelExtraHeight,
    }),
    getMovePanelExtraMax: () => layout.movePanelExtraMax,
    jumpToMove: navigation.jumpToMove,
    deleteMove: edits.deleteMove,
    moveVariantToRank: edits.moveVariantToRank,
    playInstead: moves.playInstead,
    onMovePanelComment: edits.onMovePanelComment,
  })
  return proxyRefs(review)
}
