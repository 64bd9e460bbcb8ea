import { storeToRefs } from 'pinia'
import { showFailToast } from 'vant'
import { computed, ref, shallowRef, watch } from 'vue'
import {
  navigateLine,
  navigateReviewed,
  type ReviewedMoves,
} from '@/analysis/review/moveNavigation'
import { buildMovePanelData } from '@/analysis/review/movePanelData'
import { badgeKindOf, qualityBadgeColor, qualityBadgeText } from '@/analysis/review/moveQuality'
import { buildMoveReview } from '@/analysis/review/moveReview'
import { clamp } from '@/core/numbers'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { useEngineStore } from '@/engine/engineStore'
import { i18n, translate } from '@/locales'
import { useSettingsStore } from '@/stores/settings'
import type { SheetResize } from '@/ui/popups/createSheetDrag'
import type { GameState } from '../game/useGameState'
import type { MoveBadges } from '../moveList/moveBadge'
import { type CardRowOptions, useCardRow } from './useCardRow'
import { useMoveAlternatives } from './useMoveAlternatives'
import { type ReviewSegmentOptions, useReviewSegment } from './useReviewSegment'
import { type ThoroughRowOptions, useThoroughRow } from './useThoroughRow'

export interface MoveReviewOptions
  extends ReviewSegmentOptions, CardRowOptions, ThoroughRowOptions {
  state: GameState
  /** The panel has a place of its own beside the board. */
  isDocked: () => boolean
  canShowArrows: () => boolean
  /** What the layout leaves to the popup. */
  getPopupShape?: () => PopupShape
  getMovePanelExtraMax: () => number
  jumpToMove: (node: MoveTreeNode) => void
  /** Asks first when other moves go with it. */
  deleteMove: (moveId: string, name: string) => Promise<void>
  moveVariantToRank: (moveId: string, rank: number) => void
  leadWithVariant: (moveId: string) => void
  /** Plays another move from the position before the current one; false when it isn't legal. */
  playInstead: (move: string) => boolean
  onMovePanelComment: (text: string, moveId?: string) => void
  /** A review that began in the results is over. */
  returnToResults: () => void
  openThoroughSettings: () => void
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
  const { state, isDocked, jumpToMove } = options
  const { game } = state
  const settings = useSettingsStore()
  const { scoreType, isEngineReady } = storeToRefs(useEngineStore())

  const reviewPopupVisible = ref(false)
  /** The moves of the results among which the review began, and with which of them. */
  const origin = shallowRef<(ReviewedMoves & { moveId: string }) | null>(null)
  const { reviewSegment, reviewSearching, onReviewSegmentChange } = useReviewSegment(options)

  const { movePanelBusyAction, movePanelAnalysisProgress, onMovePanelThorough } =
    useThoroughRow(options)
  const { cardProgress } = options.study
  const { movePanelSavedCard, onMovePanelSaveCard } = useCardRow(options)

  const movePanelData = state.ofTree(() =>
    buildMovePanelData(game.moveTree, {
      language: i18n.global.locale.value,
      scoreType: scoreType.value,
      isThoroughDone: options.thorough.isNodeThoroughComplete,
      openedCard: options.getOpenedCardMeta(),
    }),
  )
  const movePanelReview = state.ofTree(() =>
    buildMoveReview(game.moveTree, {
      language: i18n.global.locale.value,
      segment: reviewSegment.value,
      pieceLoading: reviewSearching.value,
      engineReady: isEngineReady.value,
    }),
  )
  const reviewedNavigation = state.ofTree(
    () => origin.value && navigateReviewed(game.moveTree, origin.value),
  )
  const movePanelNavigation = state.ofTree(
    () => reviewedNavigation.value ?? navigateLine(game.moveTree),
  )
  const { toggleMoveAlternatives, hoverMoveCandidate, ...alternatives } = useMoveAlternatives({
    ...options,
    isPopupOpen: reviewPopupVisible,
    panel: movePanelData,
    review: movePanelReview,
  })
  const { desktopReviewArrows, clearMoveAlternatives } = alternatives

  watch(isDocked, () => closeReviewPopup({ backToOrigin: false }))

  /** Goes to a move and tells about it: in the panel's own place, or in a popup where it has none. */
  function openReviewPopupForNode(
    node: MoveTreeNode,
    fromResults: ReviewedMoves | null = null,
  ): void {
    if (!node.parent) return
    origin.value = fromResults && { ...fromResults, moveId: node.moveId }
    if (node !== game.moveTree) jumpToMove(node)
    if (isDocked()) desktopReviewArrows.value = true
    else reviewPopupVisible.value = true
  }

  function openReviewPopupByMoveId(moveId: string, fromResults?: ReviewedMoves): void {
    const node = state.getNodeByMoveId(moveId)
    if (node) openReviewPopupForNode(node, fromResults)
  }

  /** Tells about the start position, which has a note but no alternatives. */
  function openStartPanel(): void {
    if (game.moveTree.parent || isDocked()) return
    clearMoveAlternatives()
    reviewPopupVisible.value = true
  }

  /** Back in the results, the board shows one of their moves, also when the user had gone elsewhere. */
  function closeReviewPopup({ backToOrigin = true } = {}): void {
    const from = backToOrigin ? origin.value : null
    const isElsewhere = reviewedNavigation.value === null
    clearMoveAlternatives()
    onReviewSegmentChange('global')
    reviewPopupVisible.value = false
    origin.value = null
    const first = from && state.getNodeByMoveId(from.moveId)
    if (!first) return
    if (isElsewhere) jumpToMove(first)
    options.returnToResults()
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
    if (done) settings.markChanged()
  }

  const busyAction = computed((): '' | 'thorough' | 'card' =>
    cardProgress.value ? 'card' : movePanelBusyAction.value,
  )

  /** For `v-bind` on every `MovePanel`. */
  const movePanelBindings = computed(() => ({
    show: reviewPopupVisible.value,
    fromResults: origin.value !== null,
    showAlternatives: desktopReviewArrows.value,
    desktop: isDocked(),
    ...(options.getPopupShape?.() ?? FREE_SHAPE),
    extraMax: options.getMovePanelExtraMax(),
    panel: movePanelData.value,
    review: movePanelReview.value,
    navigation: movePanelNavigation.value,
    comment: state.moveComment.value,
    savedCard: movePanelSavedCard.value !== null,
    busyAction: busyAction.value,
    busyText: cardProgress.value,
    analysisProgress: movePanelAnalysisProgress.value,
  }))

  /** For `v-on` on every `MovePanel`. */
  const movePanelListeners = {
    'return-results': closeReviewPopup,
    'update:show': (show: boolean) => {
      if (!show) closeReviewPopup()
    },
    'update:comment': options.onMovePanelComment,
    'select-variant': jumpToId,
    'move-to-rank': options.moveVariantToRank,
    'lead-with': options.leadWithVariant,
    'delete-move': ({ moveId, name }: { moveId: string; name: string }) =>
      options.deleteMove(moveId, name),
    'save-card': onMovePanelSaveCard,
    thorough: onMovePanelThorough,
    'thorough-settings': options.openThoroughSettings,
    'segment-change': onReviewSegmentChange,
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
    ...alternatives,
    reviewPopupVisible,
    reviewOpenedFromResults: computed(() => origin.value !== null),
    movePanelBindings,
    movePanelListeners,
    badges,
    openReviewPopupForNode,
    openReviewPopupByMoveId,
    openStartPanel,
    closeReviewPopup,
    onMovePanelResize,
  }
}
