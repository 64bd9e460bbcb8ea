/*
 * Leads the user from the analysis button to a run over the game's positions. A request first
 * settles the mode, through the sheet if none is stored, then opens the dialog with its limits;
 * starting turns these into a queue of nodes for `useGameRun`. The run state decides what each
 * entry point does: when it is idle they prepare a new run, otherwise the dialog just opens on the
 * one in progress. The dialog's parameters are shared by the preview count and the start, so both
 * build the queue in the same way.
 */
import { showFailToast, showSuccessToast } from 'vant'
import { computed, ref } from 'vue'
import {
  ANALYZE_MODE_QUICK,
  ANALYZE_MODE_THOROUGH,
  ANALYZE_SCOPE_ALL,
  ANALYZE_SCOPE_MAINLINE,
  type AnalyzeMode,
  type AutoAnalyzeOptions,
  hasSearchLimit,
  nodesToAnalyze,
  normalizeAutoAnalyzeOptions,
} from '@/core/evaluation/analysisRun'
import { classifySearched } from '@/core/evaluation/classifyMoveTree'
import {
  clampThoroughMaxMoves,
  DEFAULT_THOROUGH_DEPTH,
  DEFAULT_THOROUGH_MOVETIME,
} from '@/core/evaluation/thoroughLimits'
import { clamp, isFiniteNumber } from '@/core/numbers'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { translate } from '@/locales'
import type { UiSettings } from '@/stores/settings/defaults'
import { type GameRunOptions, useGameRun } from './useGameRun'

export type AutoAnalyze = ReturnType<typeof useAutoAnalyze>

/** What the dialog edits. */
export type AutoAnalyzeParams = Omit<AutoAnalyzeOptions, 'mode'>

export interface AutoAnalyzeSetup extends GameRunOptions {
  getUiSettings: () => UiSettings
  saveSettings: () => void
  getAnalyzeThreadMax: () => number
  hasAnalysisResult: () => boolean
  openAnalysisResults: () => void
}

/** The way to the analysis of the whole game: what the user is asked before it, and what may prevent it. */
export function useAutoAnalyze(options: AutoAnalyzeSetup) {
  const { getGame, getEngine, getUiSettings, saveSettings, thorough } = options
  const autoAnalyzeDialogVisible = ref(false)
  const autoAnalyzeModeSheetVisible = ref(false)
  const autoAnalyzeParams = ref<AutoAnalyzeParams>({
    movetime: DEFAULT_THOROUGH_MOVETIME,
    depth: DEFAULT_THOROUGH_DEPTH,
    nodes: 0,
    threads: 1,
    skipAnalyzed: true,
    scope: ANALYZE_SCOPE_MAINLINE,
  })
  // These two are kept out of the spread below, so callers start and cancel through the functions
  // here, which check the state first.
  const { startRun, cancelRun, ...run } = useGameRun(options)
  const isIdle = () => run.autoAnalyzeState.value === 'idle'

  // Any stored value other than thorough reads as quick, also one that was never chosen. Whether a
  // choice exists is therefore tested on the raw setting.
  const autoAnalyzeMode = computed(() =>
    getUiSettings().autoAnalyzeMode === ANALYZE_MODE_THOROUGH
      ? ANALYZE_MODE_THOROUGH
      : ANALYZE_MODE_QUICK,
  )
  const autoAnalyzeScopeAll = computed({
    get: () => autoAnalyzeParams.value.scope === ANALYZE_SCOPE_ALL,
    set(all) {
      autoAnalyzeParams.value.scope = all ? ANALYZE_SCOPE_ALL : ANALYZE_SCOPE_MAINLINE
    },
  })
  /** The game may have changed each time the dialog opens. */
  const autoAnalyzePreviewTotal = computed(() => {
    // Reading the flag makes it a dependency, so opening the dialog counts again even when no
    // parameter has changed.
    void autoAnalyzeDialogVisible.value
    return getAutoAnalyzeQueue(readParams()).length
  })

  // The mode comes from the settings, as the dialog's parameters don't carry it.
  function readParams(): AutoAnalyzeOptions {
    return normalizeAutoAnalyzeOptions(autoAnalyzeParams.value, {
      mode: autoAnalyzeMode.value,
      threadMax: options.getAnalyzeThreadMax(),
    })
  }

  function getAutoAnalyzeQueue(wanted: AutoAnalyzeOptions): MoveTreeNode[] {
    return nodesToAnalyze(getGame().moveTree, wanted, {
      depth: wanted.depth,
      maxMoves: clampThoroughMaxMoves(getUiSettings().thoroughMaxMoves),
      countLegalMoves: thorough.countLegalMoves,
    })
  }

  /** Asks for the limits, or shows how far the analysis has come. */
  function openAutoAnalyzeDialog(): void {
    if (isIdle()) {
      if (!options.isEngineReady()) {
        showFailToast(translate('gui.autoAnalyze.engineNotReady'))
        return
      }
      adoptLimitsOfGame()
    }
    autoAnalyzeDialogVisible.value = true
  }

  /** A game that was analysed before proposes the limits it had. */
  function adoptLimitsOfGame(): void {
    const params = autoAnalyzeParams.value
    // The allowed maximum may be lower than the last choice: with 8 threads wanted and a maximum
    // of 4, the dialog proposes 4.
    params.threads = clamp(params.threads, 1, options.getAnalyzeThreadMax())
    const { analysisParams } = getGame().moveTree.getRoot()
    // Each limit is taken over by itself. Stored values of movetime 500 and depth -1 set movetime
    // to 500 and leave depth and nodes as they were; 0 is accepted.
    for (const limit of ['movetime', 'depth', 'nodes'] as const) {
      const value = analysisParams?.[limit]
      if (isFiniteNumber(value) && value >= 0) params[limit] = value
    }
  }

  /** The one button of the game's analysis: its progress, its results, or its beginning. */
  function onAutoAnalyzeChipClick(): void {
    if (!isIdle()) openAutoAnalyzeDialog()
    else if (options.hasAnalysisResult()) options.openAnalysisResults()
    else requestAutoAnalyzeMode()
  }

  /** The kind of analysis is asked for once, and then only when the user wants to change it. */
  function requestAutoAnalyzeMode({
    skipAnalyzed = true,
    mode = null,
  }: { skipAnalyzed?: boolean; mode?: AnalyzeMode | null } = {}): void {
    // During a run the arguments are ignored, and the dialog opens on its progress.
    if (isIdle()) {
      autoAnalyzeParams.value.skipAnalyzed = skipAnalyzed
      if (mode) chooseMode(mode)
      if (!isMode(getUiSettings().autoAnalyzeMode)) {
        autoAnalyzeModeSheetVisible.value = true
        return
      }
    }
    openAutoAnalyzeDialog()
  }

  function chooseMode(mode: AnalyzeMode): void {
    if (getUiSettings().autoAnalyzeMode === mode) return
    getUiSettings().autoAnalyzeMode = mode
    saveSettings()
  }

  function onAutoAnalyzeModeSelect(mode: AnalyzeMode): void {
    autoAnalyzeModeSheetVisible.value = false
    chooseMode(mode)
    openAutoAnalyzeDialog()
  }

  function reopenAutoAnalyzeModeSheet(): void {
    // A run keeps the mode it started with, so the sheet stays closed until it is over.
    if (!isIdle()) return
    autoAnalyzeDialogVisible.value = false
    autoAnalyzeModeSheetVisible.value = true
  }

  async function startAutoAnalyze(): Promise<void> {
    // Nothing is awaited between this check and the state change inside `startRun`, so a second
    // click finds the state no longer idle.
    if (!isIdle()) return
    // Stricter than the check at the dialog's opening: the engine must exist and be ready at this
    // moment.
    if (!getEngine()?.Ready) {
      showFailToast(translate('gui.autoAnalyze.engineNotReady'))
      return
    }
    const wanted = readParams()
    if (!hasSearchLimit(wanted)) {
      showFailToast(translate('gui.autoAnalyze.requireLimit'))
      return
    }
    const queue = getAutoAnalyzeQueue(wanted)
    if (queue.length === 0) {
      // A run that was ended had left its scores without marks.
      classifySearched(getGame().moveTree.getRoot())
      options.onMoveTreeChange()
      showSuccessToast(translate('gui.autoAnalyze.nothingToAnalyze'))
    } else {
      // Stored before the run, so a cancelled analysis still proposes its limits the next time.
      keepLimits(wanted)
      // The same selection without skipping. If 20 of 60 eligible positions were analysed before,
      // the queue has 40 and the scope 60; a thorough run uses the wider list when it reviews
      // great moves.
      const scope = getAutoAnalyzeQueue({ ...wanted, skipAnalyzed: false })
      await startRun({ options: wanted, queue, scope })
    }
    // `startRun` settles only when the run has ended, so this closes the dialog after the run, not
    // at its start.
    autoAnalyzeDialogVisible.value = false
  }

  // The limits go to the root of the game in both modes, but only a thorough run also makes them
  // the user's settings. The thread count is not kept in either place.
  function keepLimits({ movetime, depth, nodes, mode }: AutoAnalyzeOptions): void {
    getGame().moveTree.getRoot().analysisParams = { movetime, depth, nodes }
    if (mode !== ANALYZE_MODE_THOROUGH) return
    Object.assign(getUiSettings(), {
      thoroughDepth: depth,
      thoroughMovetime: movetime,
      thoroughNodes: nodes,
    })
    saveSettings()
  }

  /** Ends the analysis and keeps what it has found. Answers whether there was one. */
  function cancelAutoAnalyze(told: { showToast?: boolean } = {}): boolean {
    if (isIdle()) {
      autoAnalyzeDialogVisible.value = false
      return false
    }
    // This only asks the run to stop. The state stays at canceling until the run has wound down,
    // so true doesn't mean that a new one can start yet.
    cancelRun(told)
    return true
  }

  return {
    ...run,
    autoAnalyzeDialogVisible,
    autoAnalyzeModeSheetVisible,
    autoAnalyzeParams,
    autoAnalyzeMode,
    autoAnalyzeScopeAll,
    autoAnalyzePreviewTotal,
    openAutoAnalyzeDialog,
    onAutoAnalyzeChipClick,
    requestAutoAnalyzeMode,
    onAutoAnalyzeModeSelect,
    reopenAutoAnalyzeModeSheet,
    startAutoAnalyze,
    cancelAutoAnalyze,
  }
}

function isMode(value: string): value is AnalyzeMode {
  return value === ANALYZE_MODE_QUICK || value === ANALYZE_MODE_THOROUGH
}
