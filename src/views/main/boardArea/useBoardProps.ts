import { computed } from 'vue'
import { useSettingsStore } from '@/stores/settings'
import type { FirstBoard } from '../useFirstBoard'

/** A fingertip hides what stands under it. */
const MOBILE_LABEL_SCALE = 1.2

/** The position and its looks, and whatever there is to mark on it. */
export function useBoardProps({ state, layout, around }: Omit<FirstBoard, 'moves'>) {
  const { uiSettings } = useSettingsStore()

  return computed(() => {
    const { showMoveQuality, showMoveVariantsArrow, showBoardLabel } = uiSettings
    const { boardSkin, pieceSkin, animationTime, pieceScaleRate, arrowHeadAngle } = uiSettings
    return {
      boardSkin,
      pieceSkin,
      animationTime,
      pieceScaleRate,
      arrowHeadAngle,
      arrowLabelScale: layout.isMobile ? MOBILE_LABEL_SCALE : 1,
      showBoardLabel,
      // The board puts down what was picked up when this changes.
      showEdit: around.value?.showEdit ?? false,
      flipBoard: state.flipBoard.value,
      flipHorizontal: state.flipHorizontal.value,
      lastMove: state.lastMove.value,
      lastMoveName: state.currentMoveName.value,
      showLastMoveUsingArrow: false,
      moveClassification: showMoveQuality ? state.currentMoveClassification.value : null,
      moveVariants: state.moveVariants.value,
      showMoveVariants: showMoveVariantsArrow,
      ...around.value?.marks,
    }
  })
}
