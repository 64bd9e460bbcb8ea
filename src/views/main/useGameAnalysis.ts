/*
 * Ties the engine's two deeper searches, the thorough one of a position's candidates and the run
 * over a whole game, to the game, the settings and the engine store. Both get the same getters,
 * and the whole-game run also holds the thorough one. Engine output arrives through store
 * subscriptions that end with the surrounding scope. Watchers on the tree, its size, the current
 * move and the view's activity end searches whose game has changed or gone out of view. Limits and
 * scope chosen by the user are written back to the settings and marked as changed.
 */
import { type Ref, computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { useThoroughAnalysis } from '@/analysis/thorough/useThoroughAnalysis'
import { useAutoAnalyze } from '@/analysis/wholeGame/useAutoAnalyze'
import { classifySearched } from '@/core/evaluation/classifyMoveTree'
import {
  clampThoroughDepth,
  clampThoroughMaxMoves,
  clampThoroughMovetime,
} from '@/core/evaluation/thoroughLimits'
import { useEngineStore } from '@/engine/engineStore'
import { i18n } from '@/locales'
import { useSettingsStore } from '@/stores/settings'
import { unsupportedReason } from './engine/useEngineSupport'
import type { EngineLoop } from './engine/useEngineLoop'
import type { LiveInfo } from './engine/useLiveInfo'
import type { GameState } from './game/useGameState'

export type GameAnalysis = ReturnType<typeof useGameAnalysis>

export interface GameAnalysisOptions {
  state: GameState
  live: Pick<LiveInfo, 'liveMultiPvScores' | 'clearHint'>
  loop: Pick<EngineLoop, 'engineAnalyze' | 'switchModesOff' | 'syncEngine' | 'refreshAnalyze'>
  viewInactive: Readonly<Ref<boolean>>
  isEditing: () => boolean
}

/** Where what was found about a game is shown. */
export interface AnalysisResults {
  hasAnalysisResult: () => boolean
  openAnalysisResults: () => void
}

/** The searches beyond the position on the board: of all its candidates, and of the whole game. */
export function useGameAnalysis(options: GameAnalysisOptions) {
  const { state, live, loop, viewInactive } = options
  const { game, updateMovePairScoreInfo } = state
  const settings = useSettingsStore()
  const { uiSettings, engineSettings } = settings
  const engine = useEngineStore()
  // Filled from outside by whoever shows the results. The callbacks below read it at the moment
  // they are called, so while it is still null nothing opens and the answer is that there is no
  // result.
  const results = shallowRef<AnalysisResults | null>(null)
  const thoroughSettingsVisible = ref(false)

  // Getters rather than values: the engine, its readiness and the score type can change after
  // setup, and a search has to see the ones of the moment it asks.
  const shared = {
    getGame: () => game,
    getEngine: () => engine.engine,
    getSettings: () => engineSettings,
    getScoreType: () => engine.scoreType,
    isEngineReady: () => engine.isEngineReady,
    updateMovePairScoreInfo,
    noteFindings: state.noteFindings,
  }
  const thorough = useThoroughAnalysis({
    ...shared,
    // Clamped on reading, not on storing: a stored number outside the range stays in the settings,
    // but never reaches a search as it is. The node limit below is passed on unclamped.
    getThoroughDepth: () => clampThoroughDepth(uiSettings.thoroughDepth),
    getThoroughMaxMoves: () => clampThoroughMaxMoves(uiSettings.thoroughMaxMoves),
    getThoroughMovetime: () => clampThoroughMovetime(uiSettings.thoroughMovetime),
    getThoroughNodes: () => uiSettings.thoroughNodes,
    getLanguage: () => i18n.global.locale.value,
    getCurrentMoveId: () => state.currentMoveId.value,
    getLiveMultiPvScores: () => live.liveMultiPvScores.value,
    isLiveAnalyzeOn: () => loop.engineAnalyze.value,
    isGameAnalyzeIdle: () => !isRunning(),
    syncEngine: loop.syncEngine,
    afterCandidatesChanged() {
      classifySearched(game.moveTree.getRoot())
      state.onMoveTreeChange()
    },
  })
  const wholeGame = useAutoAnalyze({
    ...shared,
    thorough,
    isEngineClaimed: () => engine.busy,
    holdSettings: settings.holdEngineSettings,
    setEngineOptions: engine.setEngineOptions,
    getUiSettings: () => uiSettings,
    saveSettings: settings.markChanged,
    getAnalyzeThreadMax: () => engine.analyzeThreadMax,
    explainRefusal: ({ board, side }) =>
      board && unsupportedReason(board, side === 'w' ? 'b' : 'w'),
    stopLiveModes() {
      loop.switchModesOff()
      live.clearHint()
    },
    refreshAnalyze: loop.refreshAnalyze,
    onMoveTreeChange: state.onMoveTreeChange,
    onAnalysisFinished: () => results.value?.openAnalysisResults(),
    hasAnalysisResult: () => results.value?.hasAnalysisResult() ?? false,
    openAnalysisResults: () => results.value?.openAnalysisResults(),
  })
  const { autoAnalyzeState, autoAnalyzeParams, cancelAutoAnalyze } = wholeGame

  onScopeDispose(
    engine.onInfo((_kind, info, job) => {
      // Infos that belong to a job are kept out of the whole-game run. Best moves, below, are
      // passed on without this distinction.
      if (!job) wholeGame.consumeAutoAnalyzeInfo(info)
    }),
  )
  onScopeDispose(engine.onBestmove((bestmove) => wholeGame.consumeAutoAnalyzeBestmove(bestmove)))

  const isAvailable = computed(() => !options.isEditing() && state.movePairList.value.length > 0)

  function isRunning(): boolean {
    return autoAnalyzeState.value !== 'idle'
  }

  /** Nobody has claimed the engine, and no game is analysed, which may go on without a claim. */
  function isEngineFree(): boolean {
    return !engine.busy && !isRunning()
  }

  const root = state.ofTree(() => game.moveTree.getRoot())
  /** Of the game that is analysed. Stepping through it leaves its size as it is. */
  const analysedSize = state.ofTree(() => (isRunning() ? root.value.countNodes() : null))
  // Nobody waits for what is found about the last game. A search that begins with the new one stays.
  watch(
    root,
    () => {
      // The flush is synchronous, so the old panel is gone before anything else can react to the
      // new root. A whole-game run that was already going is left to the next watcher, which sees
      // that the tree is another one and stops it.
      thorough.clearThoroughPanel()
      if (!isRunning()) thorough.abortThoroughRuns()
    },
    { flush: 'sync' },
  )
  watch(
    [root, analysedSize, state.currentMoveId],
    ([tree, size, move], [oldTree, before, last]) => {
      // The size is null while no game is analysed, so the beginning and the end of a run both
      // return here. Only a change between two moments of the same run is judged.
      if (size === null || before === null) return
      // Whoever makes a move here also goes there. Others are joined from another device, and disturb nothing.
      const isJoined = size > before && move === last
      // With 40 nodes growing to 41 and the current move unchanged, the run goes on. If the
      // current move changed as well, or the count fell to 39, it stops. Stepping alone keeps the
      // count at 40 and stops nothing.
      if (tree !== oldTree || (size !== before && !isJoined)) stop()
    },
  )
  watch(viewInactive, (isInactive) => {
    if (isInactive) stop()
  })

  /** Nobody asked for an end: nobody is told of one. */
  function stop(): void {
    // Thorough runs are aborted here only when the cancelling answers with something falsy, so a
    // thorough search on its own is ended as well.
    if (!cancelAutoAnalyze({ showToast: false })) thorough.abortThoroughRuns()
  }

  // Set before the watcher below exists: taking over the stored scope therefore doesn't mark the
  // settings as changed.
  autoAnalyzeParams.value.scope = settings.autoAnalyzeScope
  watch(
    () => autoAnalyzeParams.value.scope,
    (scope) => {
      settings.autoAnalyzeScope = scope
      settings.markChanged()
    },
  )

  // Builds the handler for one limit: the name is fixed when the handler is made, the value comes
  // with each change.
  const keeping =
    (limit: 'thoroughDepth' | 'thoroughMovetime' | 'thoroughMaxMoves' | 'thoroughNodes') =>
    (value: number): void => {
      uiSettings[limit] = value
      settings.markChanged()
    }

  return {
    thorough,
    wholeGame,
    results,
    thoroughSettingsVisible,
    dialogs: [
      wholeGame.autoAnalyzeDialogVisible,
      wholeGame.autoAnalyzeModeSheetVisible,
      thoroughSettingsVisible,
    ],
    isAvailable,
    isRunning,
    isEngineFree,
    stop,
    onThoroughDepthChange: keeping('thoroughDepth'),
    onThoroughMovetimeChange: keeping('thoroughMovetime'),
    onThoroughMaxMovesChange: keeping('thoroughMaxMoves'),
    onThoroughNodesChange: keeping('thoroughNodes'),
  }
}
