import { storeToRefs } from 'pinia'
import { showFailToast } from 'vant'
import { computed, ref, watch } from 'vue'
import { START_MOVE_ID } from '@/analysis/moveEntry'
import { candidateArrows } from '@/analysis/review/candidateArrows'
import { navigateLine } from '@/analysis/review/moveNavigation'
import { buildMovePanelData } from '@/analysis/review/movePanelData'
import { badgeKindOf, qualityBadgeColor, qualityBadgeText } from '@/analysis/review/moveQuality'
import type { CandidateArrow } from '@/board/boardMarks'
import { clamp } from '@/core/numbers'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { useEngineStore } from '@/engine/engineStore'
import { i18n, translate } from '@/locales'
import { useSettingsStore } from '@/stores/settings'
import type { SheetResize } from '@/ui/createSheetDrag'
import type { GameState } from '../game/useGameState'
import type { MoveBadges } from '../moveList/moveBadge'

export interface MoveReviewOptions {
  state: GameState
  /** The panel has a place of its own beside the board. */
  isDocked: () => boolean
  /** The panel stands in the tab under the board, which is open. */
  isInline: () => boolean
  canShowArrows: () => boolean
  /** What the layout leaves to the popup. */
  getPopupShape?: () => PopupShape
  getMovePanelExtraMax: () => number
  jumpToMove: (node: MoveTreeNode) => void
  /** Asks first when other moves go with it. */
  deleteMove: (moveId: string, name: string) => Promise<void>
  moveVariantToRank: (moveId: string, rank: number) => void
  /** Plays another move from the position before the current one; false when it isn't legal. */
  playInstead: (move: string) => boolean
  onMovePanelComment: (text: string) => void
}

export interface PopupShape {
  /** From the bottom rather than from the side. */
  vertical: boolean
  /** Pixels; 0 fits the content. */
  maxHeight: number
  /** What the user's drag adds to it, as far as there is room. */
  extraHeight: number
}

const FREE_SHAPE: PopupShape = { vertical: true, maxHeight: 0, extraHeight: 0 }

/** The panel about the current move: its quality, its note and the other moves of its position. */
export function useMoveReview(options: MoveReviewOptions) {
  const { state, isDocked, canShowArrows, jumpToMove } = options
  const { game } = state
  const settings = useSettingsStore()
  const { scoreType } = storeToRefs(useEngineStore())

  const reviewPopupVisible = ref(false)
  /** The candidates are drawn on the board as arrows. */
  const desktopReviewArrows = ref(false)
  const hoveredCandidateMove = ref('')
  const areArrowsOn = computed(() => desktopReviewArrows.value && (isDocked() || canShowArrows()))

  const movePanelData = ofTree(() =>
    buildMovePanelData(game.moveTree, {
      language: i18n.global.locale.value,
      scoreType: scoreType.value,
    }),
  )
  const movePanelNavigation = ofTree(() => navigateLine(game.moveTree))

  /** Null leaves the board to its usual arrows. */
  const movePanelArrows = computed((): CandidateArrow[] | null => {
    const panel = movePanelData.value
    if (!panel || !(reviewPopupVisible.value || areArrowsOn.value)) return null
    const arrows = candidateArrows(panel, null, hoveredCandidateMove.value)
    return arrows.length > 1 || desktopReviewArrows.value ? arrows : null
  })

  /** The tree is raw. Moves, scores and notes each tell their changes in their own way. */
  function ofTree<T>(read: () => T) {
    return computed(() => {
      void state.revision.value
      void state.scoreRevision.value
      void state.movePairList.value
      return read()
    })
  }

  watch(state.currentMoveId, (moveId) => {
    hoveredCandidateMove.value = ''
    if (moveId === START_MOVE_ID) clearMoveAlternatives()
  })
  watch(isDocked, closeReviewPopup)
  watch(canShowArrows, (canShow) => {
    if (!canShow) clearMoveAlternatives()
  })

  /** Goes to a move and tells about it: in the panel's own place, or in a popup where it has none. */
  function openReviewPopupForNode(node: MoveTreeNode): void {
    if (!node.parent) return
    if (node !== game.moveTree) jumpToMove(node)
    if (isDocked()) desktopReviewArrows.value = true
    else reviewPopupVisible.value = true
  }

  function openReviewPopupByMoveId(moveId: string): void {
    const node = state.getNodeByMoveId(moveId)
    if (node) openReviewPopupForNode(node)
  }

  /** The same for the start position, which has a note but no alternatives. */
  function openStartPanel(): void {
    if (game.moveTree.parent || isDocked()) return
    clearMoveAlternatives()
    reviewPopupVisible.value = true
  }

  function closeReviewPopup(): void {
    clearMoveAlternatives()
    reviewPopupVisible.value = false
  }

  function toggleMoveAlternatives(): void {
    if (!game.moveTree.parent) return
    desktopReviewArrows.value = !desktopReviewArrows.value
    hoveredCandidateMove.value = ''
  }

  function clearMoveAlternatives(): void {
    desktopReviewArrows.value = false
    hoveredCandidateMove.value = ''
  }

  function hoverMoveCandidate(move: string): void {
    hoveredCandidateMove.value = areArrowsOn.value ? move : ''
  }

  function jumpToId(moveId: string | null): void {
    const node = moveId === null ? null : state.getNodeByMoveId(moveId)
    if (node && node !== game.moveTree) jumpToMove(node)
  }

  function gotoAdjacentMove(direction: -1 | 1): void {
    const { previous, next } = movePanelNavigation.value
    jumpToId(direction < 0 ? previous : next)
  }

  /** Suggestions may come from a stored text that nobody has checked. */
  function onMovePanelTryMove(move: string): void {
    if (!options.playInstead(move)) showFailToast(translate('gui.moveError.invalid'))
  }

  function onMovePanelResize({ extra, done }: SheetResize): void {
    const height = clamp(Math.round(extra), 0, options.getMovePanelExtraMax())
    settings.uiSettings.movePanelExtraHeight = height
    if (done) settings.save()
  }

  /** For `v-bind` on every `MovePanel`. */
  const movePanelBindings = computed(() => ({
    show: reviewPopupVisible.value,
    showAlternatives: desktopReviewArrows.value,
    desktop: isDocked(),
    ...(options.getPopupShape?.() ?? FREE_SHAPE),
    extraMax: options.getMovePanelExtraMax(),
    panel: movePanelData.value,
    navigation: movePanelNavigation.value,
    comment: state.moveComment.value,
  }))

  /** For `v-on` on every `MovePanel`. */
  const movePanelListeners = {
    'update:show': (show: boolean) => {
      if (!show) closeReviewPopup()
    },
    'update:comment': options.onMovePanelComment,
    'select-variant': jumpToId,
    'move-to-rank': options.moveVariantToRank,
    'delete-move': ({ moveId, name }: { moveId: string; name: string }) =>
      options.deleteMove(moveId, name),
    'try-move': onMovePanelTryMove,
    navigate: gotoAdjacentMove,
    resize: onMovePanelResize,
    'toggle-alternatives': toggleMoveAlternatives,
    'hover-candidate': hoverMoveCandidate,
  }

  const badges: MoveBadges = {
    badgeKind: badgeKindOf,
    badgeText: qualityBadgeText,
    badgeColor: qualityBadgeColor,
  }

  return {
    reviewPopupVisible,
    desktopReviewArrows,
    movePanelArrows,
    movePanelBindings,
    movePanelListeners,
    badges,
    openReviewPopupForNode,
    openReviewPopupByMoveId,
    openStartPanel,
    clearMoveAlternatives,
    closeReviewPopup,
  }
}
