import { computed, ref } from 'vue'
import type { CandidateArrow } from '@/board/boardMarks'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import type { MoveBadges } from '../moveList/moveBadge'
import type { GameState } from '../game/useGameState'

export interface MoveReviewOptions {
  state: GameState
  /** The panel has a place of its own beside the board. */
  isDocked: () => boolean
  /** The panel stands in the tab under the board, which is open. */
  isInline: () => boolean
  canShowArrows: () => boolean
  getMovePanelExtraMax: () => number
  jumpToMove: (node: MoveTreeNode) => void
  /** Asks first when other moves go with it. */
  deleteMove: (moveId: string, name: string) => Promise<void>
  moveVariantToRank: (moveId: string, rank: number) => void
  /** Plays another move from the position before the current one; false when it isn't legal. */
  playInstead: (move: string) => boolean
  onMovePanelComment: (text: string) => void
}

/** The panel about one move: its quality, its note and the other moves of its position. */
export function useMoveReview(_options: MoveReviewOptions) {
  const reviewPopupVisible = ref(false)
  /** The candidates are drawn on the board as arrows. */
  const desktopReviewArrows = ref(false)
  const movePanelArrows = computed((): CandidateArrow[] | null => null)
  /** For `v-bind` and `v-on` of every `MovePanel`. */
  const movePanelBindings = computed(() => ({}))
  const movePanelListeners = {}
  const badges: MoveBadges = { badgeKind: () => null, badgeText: () => '' }

  /** Opens the panel for a move, as a popup where it has no place of its own. */
  function openReviewPopupForNode(_node: MoveTreeNode): void {}

  /** The same for the start position. */
  function openStartPanel(): void {}

  /** Takes the candidates' arrows off the board. */
  function clearMoveAlternatives(): void {}

  function closeReviewPopup(_how?: { backToOrigin?: boolean }): void {}

  return {
    reviewPopupVisible,
    desktopReviewArrows,
    movePanelArrows,
    movePanelBindings,
    movePanelListeners,
    badges,
    openReviewPopupForNode,
    openStartPanel,
    clearMoveAlternatives,
    closeReviewPopup,
  }
}
