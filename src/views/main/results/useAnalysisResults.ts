/*
 * Turns what is known about the moves of one line into lists that can be filtered, and packs them
 * with summaries for the results sheet. Data runs one way: the line feeds the lists, the lists and
 * the shared filter give the rows, and the rows decide which moves can be previewed or opened for
 * review. The sheet's events come back through the listeners, which change the filter, the
 * visibility or a setting, or call on one of the options. The results close before a review, a new
 * analysis or a clearing starts.
 */
import { showToast } from 'vant'
import { computed, nextTick, reactive, ref } from 'vue'
import { buildReviewLists, type ReviewRow, thoroughCoverage } from '@/analysis/results/reviewLists'
import {
  countResults,
  highlightsEmptyState,
  listResults,
  type ResultsFilter,
  type ResultsSide,
  type ResultsTab,
  summarizeSides,
} from '@/analysis/results/resultsView'
import { buildBoardPreview } from '@/analysis/review/candidateArrows'
import type { ReviewedMoves } from '@/analysis/review/moveNavigation'
import type { AutoAnalyze } from '@/analysis/wholeGame/useAutoAnalyze'
import { ANALYZE_MODE_THOROUGH } from '@/core/evaluation/analysisRun'
import { summarizeGame } from '@/core/evaluation/gameSummary'
import { nameMove } from '@/core/game/moveList'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { lineThroughNode } from '@/core/tree/treeWalk'
import { i18n, translate } from '@/locales'
import { useSettingsStore } from '@/stores/settings'
import { confirmed } from '@/ui/popups/confirmed'
import type { GameState } from '../game/useGameState'

export interface AnalysisResultsOptions {
  state: GameState
  jumpToMove: (node: MoveTreeNode) => void
  /** Tells about one of the moves that are listed. */
  openReview: (moveId: string, among: ReviewedMoves) => void
  /** Removes what the engine has found, and keeps the game. */
  clearAnalysis: () => void
  requestAnalysis: AutoAnalyze['requestAutoAnalyzeMode']
}

/** What the analysis found in the whole game: how both sides played, and the moves worth a look. */
export function useAnalysisResults(options: AnalysisResultsOptions) {
  const { state, jumpToMove } = options
  const { game } = state
  const settings = useSettingsStore()
  const analysisResultsVisible = ref(false)
  const filter = reactive<ResultsFilter>({ tab: 'problems', side: 'all' })

  // The lists and the coverage both read this one line, so they speak about the same moves. The
  // summary rows also take in the tree itself.
  const line = state.ofTree(() => lineThroughNode(game.moveTree))
  const lists = computed(() => {
    const language = i18n.global.locale.value
    // Reading the locale inside the computed makes it a dependency: after a change of language the
    // moves are named anew.
    return buildReviewLists(line.value, (node) => nameMove(node, language))
  })
  const rows = computed(() => listResults(lists.value, filter))
  const hasAnalysisResult = computed(() => lists.value.hasResult)

  /** Where a move went wrong, the board shows the better one. */
  const resultsPreview = computed(() => {
    const isShown = analysisResultsVisible.value && filter.tab === 'problems'
    const isListed = rows.value.some(({ moveId }) => moveId === state.currentMoveId.value)
    if (!isShown || !isListed) return null
    // `game.moveTree` is the node of the current move, so the better move comes from its parent,
    // the position before it was played. At the root, or without engine moves there, the second
    // argument is undefined.
    return buildBoardPreview(game.moveTree, game.moveTree.parent?.engineMoves?.at(0)?.move)
  })

  function openAnalysisResults({ keepTab = false } = {}): void {
    analysisResultsVisible.value = true
    // With `keepTab` both the tab and the side stay as they were last chosen; otherwise both are
    // set afresh, starting from the highlights if there are some.
    if (keepTab) return
    filter.tab = lists.value.highlights.length > 0 ? 'highlights' : 'problems'
    filter.side = 'all'
  }

  function closeAnalysisResults(): void {
    analysisResultsVisible.value = false
  }

  function onRowClick({ moveId }: ReviewRow): void {
    const node = state.getNodeByMoveId(moveId)
    // An id that no longer has a node is ignored, and so is a click on the move that is already on
    // the board.
    if (node && node !== game.moveTree) jumpToMove(node)
  }

  /** Tells about a move that is to be seen in the results; false for any other. */
  function openListed(moveId: string): boolean {
    // The review gets the moves in order of play: rows with plies 31, 8 and 19 are passed on as 8,
    // 19, 31. `toSorted` makes a new array, so the computed rows keep their own order.
    const inOrder = rows.value.toSorted((a, b) => a.ply - b.ply)
    const moveIds = inOrder.map((row) => row.moveId)
    if (!analysisResultsVisible.value || !moveIds.includes(moveId)) return false
    closeAnalysisResults()
    options.openReview(moveId, { scope: filter.tab, moveIds })
    return true
  }

  async function analyzeAgain(
    wanted: Parameters<typeof options.requestAnalysis>[0],
  ): Promise<void> {
    closeAnalysisResults()
    // The dialog gives the focus back to where it is by then.
    await nextTick()
    options.requestAnalysis(wanted)
  }

  async function confirmClearAnalysis(): Promise<void> {
    // The root stands for the game that the question is about. If another tree takes the board
    // while the dialog is open, a late yes clears nothing.
    const root = game.moveTree.getRoot()
    const question = {
      title: translate('gui.analysisResults.clearConfirmTitle'),
      message: translate('gui.analysisResults.clearConfirmMessage'),
      confirmText: translate('gui.analysisResults.clear'),
      danger: true,
    }
    if (!(await confirmed(question)) || game.moveTree.getRoot() !== root) return
    closeAnalysisResults()
    options.clearAnalysis()
    showToast(translate('gui.analysisResults.cleared'))
  }

  function toggleMoveQuality(): void {
    settings.uiSettings.showMoveQuality = !settings.uiSettings.showMoveQuality
    settings.markChanged()
  }

  // Runs inside the bindings' computed, so whatever it reads is tracked. While the sheet is hidden
  // and an earlier result exists, this isn't called, and the computed depends on the visibility
  // alone until the sheet opens again.
  function describeResults() {
    const coverage = thoroughCoverage(line.value)
    const { highlights } = lists.value
    return {
      show: analysisResultsVisible.value,
      ...filter,
      counts: countResults(lists.value),
      rows: rows.value,
      isAnalyzed: hasAnalysisResult.value,
      summaryRows: summarizeSides(summarizeGame(game.moveTree), lists.value),
      currentMoveId: state.currentMoveId.value,
      showQuality: settings.uiSettings.showMoveQuality,
      highlightsEmpty: highlightsEmptyState(highlights.length, coverage),
      highlightsShallow: coverage.shallow,
    }
  }

  /** For `v-bind` on every `AnalysisResultsSheet`. A hidden one needn't follow the game. */
  const analysisResultsBindings = computed<ReturnType<typeof describeResults>>((before) =>
    before && !analysisResultsVisible.value ? { ...before, show: false } : describeResults(),
  )

  /** For `v-on` on every `AnalysisResultsSheet`. */
  const analysisResultsListeners = {
    'update:show': (show: boolean) => void (analysisResultsVisible.value = show),
    'update:tab': (tab: ResultsTab) => void (filter.tab = tab),
    'update:side': (side: ResultsSide) => void (filter.side = side),
    'summary-tag-click': (chosen: ResultsFilter) => void Object.assign(filter, chosen),
    'row-click': onRowClick,
    'badge-click': ({ moveId }: ReviewRow) => void openListed(moveId),
    clear: confirmClearAnalysis,
    reanalyze: () => analyzeAgain({ skipAnalyzed: false }),
    'thorough-analyze': () => analyzeAgain({ skipAnalyzed: true, mode: ANALYZE_MODE_THOROUGH }),
    'toggle-quality': toggleMoveQuality,
  }

  return {
    analysisResultsVisible,
    hasAnalysisResult,
    resultsPreview,
    analysisResultsBindings,
    analysisResultsListeners,
    openAnalysisResults,
    openListed,
    closeAnalysisResults,
  }
}
