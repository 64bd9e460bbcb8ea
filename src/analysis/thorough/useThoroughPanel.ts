/*
 * Offers a deeper look at the current position when the two best live lines are close, and keeps
 * the rows that look produced. The live lines feed a computed gap that shows or hides the hint. A
 * click runs one search through `thoroughAnalyzeNode` and turns its moves into rows, tied to the
 * move id that was current at the click. The click handler and the visibility values share the
 * loading flag, that id and the rows, so one bar can show the hint, the wait or the result.
 */
import { showFailToast, showToast } from 'vant'
import { computed, type Ref, ref, shallowRef } from 'vue'
import { CANDIDATE_ACCEPT_GAP } from '@/core/evaluation/candidateSearch'
import type { EngineMove } from '@/core/evaluation/engineMoves'
import type { ScoreType } from '@/core/evaluation/score'
import { winPercentDifference } from '@/core/evaluation/winPercent'
import type { Xiangqi } from '@/core/game/xiangqi'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { translate } from '@/locales'
import { buildThoroughPanelRows, type ThoroughPanelRow } from './thoroughPanelRows'

export interface ThoroughPanelOptions {
  getGame: () => Xiangqi
  getScoreType: () => ScoreType
  getLanguage: () => string
  getCurrentMoveId: () => string
  isEngineReady: () => boolean
  isLiveAnalyzeOn: () => boolean
  isGameAnalyzeIdle: () => boolean
  /** By the number of the engine's line, from 1. */
  getLiveMultiPvScores: () => Readonly<Record<string, EngineMove>>
  isSearching: Readonly<Ref<boolean>>
  thoroughAnalyzeNode: (
    node: MoveTreeNode,
    wanted: { reason: 'panel' },
  ) => Promise<EngineMove[] | null>
}

/** Offers a thorough analysis where the engine's two best lines are close, and lists what it found. */
export function useThoroughPanel(options: ThoroughPanelOptions) {
  const { getGame, getScoreType, getCurrentMoveId, isEngineReady } = options
  const thoroughPanelMoveId = ref('')
  // Shallow, so only replacing the whole array updates the view; a change inside a row goes
  // unnoticed.
  const thoroughPanelRows = shallowRef<ThoroughPanelRow[] | null>(null)
  const thoroughPanelLoading = ref(false)

  /** How far the best live line leads the second; nothing unless there are two. */
  const thoroughHintDrop = computed(() => {
    const { 1: best, 2: second } = options.getLiveMultiPvScores()
    const fen = getGame().getFen()
    return winPercentDifference(best, second, { scoreType: getScoreType(), fen })
  })
  // The null check has to come before the comparison: in JavaScript null would count as 0 there
  // and pass for any positive gap.
  const thoroughHintVisible = computed(
    () =>
      options.isGameAnalyzeIdle() &&
      !options.isSearching.value &&
      options.isLiveAnalyzeOn() &&
      thoroughHintDrop.value !== null &&
      thoroughHintDrop.value < CANDIDATE_ACCEPT_GAP,
  )
  // Rows of another move are hidden, not dropped. They show again when the user returns to that
  // move, unless a new search or a clear has replaced them.
  const thoroughPanelRowsVisible = computed(
    () => !!thoroughPanelRows.value?.length && thoroughPanelMoveId.value === getCurrentMoveId(),
  )
  const thoroughPanelBarVisible = computed(
    () => thoroughHintVisible.value || thoroughPanelLoading.value || thoroughPanelRowsVisible.value,
  )
  const thoroughChipText = computed(() => {
    if (thoroughPanelLoading.value) return translate('gui.thorough.searching')
    if (thoroughPanelRowsVisible.value) return translate('gui.thorough.resultTitle')
    return translate('gui.thorough.maybeMulti')
  })

  function clearThoroughPanel(): void {
    thoroughPanelMoveId.value = ''
    thoroughPanelRows.value = null
  }

  async function onThoroughHintClick(): Promise<void> {
    if (thoroughPanelLoading.value) return
    if (!isEngineReady()) {
      showFailToast(translate('gui.autoAnalyze.engineNotReady'))
      return
    }
    const node = getGame().moveTree
    const moveId = getCurrentMoveId()
    thoroughPanelLoading.value = true
    thoroughPanelMoveId.value = moveId
    thoroughPanelRows.value = null
    const found = await options
      .thoroughAnalyzeNode(node, { reason: 'panel' })
      .finally(() => (thoroughPanelLoading.value = false))
    // The board may have moved on during the search. Rows for a node that is no longer current are
    // dropped without a toast.
    if (getGame().moveTree !== node) return
    // A null answer and an empty list end the same way.
    if (!found?.length) {
      clearThoroughPanel()
      showToast(translate('gui.thorough.noResult'))
      return
    }
    thoroughPanelRows.value = buildThoroughPanelRows(node, found, options.getLanguage())
  }

  return {
    thoroughPanelMoveId,
    thoroughPanelRows,
    thoroughPanelLoading,
    thoroughPanelRowsVisible,
    thoroughPanelBarVisible,
    thoroughChipText,
    clearThoroughPanel,
    onThoroughHintClick,
  }
}
