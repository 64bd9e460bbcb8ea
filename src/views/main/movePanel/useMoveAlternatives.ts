/*
 * Decides which alternatives to the current move the board draws as arrows and which better move
 * it previews. An open popup brings them up, and so does the switch `desktopReviewArrows` while
 * `canShowArrows` agrees; otherwise both results are null. The watchers drop the hovered move when
 * the current move changes, and also turn the switch off at the start position, when the played
 * moves change or when arrows can no longer be shown.
 */
import { computed, type Ref, ref, watch } from 'vue'
import { START_MOVE_ID } from '@/analysis/moveEntry'
import { buildBoardPreview, candidateArrows } from '@/analysis/review/candidateArrows'
import type { MovePanelData } from '@/analysis/review/movePanelData'
import type { MovePanelReview } from '@/analysis/review/moveReview'
import type { CandidateArrow, ReviewPreview } from '@/board/boardMarks'
import type { GameState } from '../game/useGameState'

export interface MoveAlternativesOptions {
  state: GameState
  isPopupOpen: Readonly<Ref<boolean>>
  panel: Readonly<Ref<MovePanelData | null>>
  review: Readonly<Ref<MovePanelReview | null>>
  canShowArrows: () => boolean
}

/** What could be played in place of the current move, as arrows on the board. */
export function useMoveAlternatives(options: MoveAlternativesOptions) {
  const { state, isPopupOpen, panel, review, canShowArrows } = options
  const { game } = state
  /** They are shown without a popup, too. */
  const desktopReviewArrows = ref(false)
  const hoveredCandidateMove = ref('')
  const areArrowsOn = computed(() => desktopReviewArrows.value && canShowArrows())
  const showingMoveAlternatives = computed(() => isPopupOpen.value || areArrowsOn.value)

  /** Null leaves the board to its usual arrows. */
  const movePanelArrows = computed((): CandidateArrow[] | null => {
    if (!panel.value || !showingMoveAlternatives.value) return null
    const arrows = candidateArrows(panel.value, review.value, hoveredCandidateMove.value)
    // A lone arrow offers no choice, so a popup by itself leaves the board alone; with the switch
    // on, even one arrow or none replaces the usual ones.
    return arrows.length > 1 || desktopReviewArrows.value ? arrows : null
  })

  /** The better move. A move that is brilliant or great had none. */
  const reviewPreview = computed((): ReviewPreview | null => {
    if (!review.value || !showingMoveAlternatives.value) return null
    const { kind, recommended } = review.value
    if (kind === 'brilliant' || kind === 'great') return null
    return buildBoardPreview(game.moveTree, recommended?.move)
  })

  // Stepping through the game keeps the switch on, so the arrows follow from move to move. Only
  // the start position, which has no move to replace, turns it off.
  watch(state.currentMoveId, (moveId) => {
    hoveredCandidateMove.value = ''
    if (moveId === START_MOVE_ID) clearMoveAlternatives()
  })
  watch(state.playedMoves, clearMoveAlternatives)
  watch(canShowArrows, (canShow) => {
    if (!canShow) clearMoveAlternatives()
  })

  function toggleMoveAlternatives(): void {
    // Without a parent this is the start position, and there is nothing to switch on.
    if (!game.moveTree.parent) return
    desktopReviewArrows.value = !desktopReviewArrows.value
    hoveredCandidateMove.value = ''
  }

  function clearMoveAlternatives(): void {
    desktopReviewArrows.value = false
    hoveredCandidateMove.value = ''
  }

  function hoverMoveCandidate(move: string): void {
    // With only the popup open, hovering highlights nothing.
    hoveredCandidateMove.value = areArrowsOn.value ? move : ''
  }

  return {
    desktopReviewArrows,
    movePanelArrows,
    reviewPreview,
    toggleMoveAlternatives,
    clearMoveAlternatives,
    hoverMoveCandidate,
  }
}
