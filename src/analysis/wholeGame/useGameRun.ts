import { showFailToast, showToast } from 'vant'
import { computed, onScopeDispose, ref } from 'vue'
import { ANALYZE_MODE_THOROUGH, type AutoAnalyzeOptions } from '@/core/evaluation/analysisRun'
import { classifySearched } from '@/core/evaluation/classifyMoveTree'
import { type MoveQualitySummary, summarizeGame } from '@/core/evaluation/gameSummary'
import type { ScoreInfo, ScoreType } from '@/core/evaluation/score'
import type { Xiangqi } from '@/core/game/xiangqi'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import type { EngineHelper } from '@/engine/engineHelper'
import { translate } from '@/locales'
import type { EngineSettings } from '@/stores/settings/defaults'
import { moveIdOf } from '../moveEntry'
import type { ThoroughAnalysis } from '../thorough/useThoroughAnalysis'
import { useQuickAnalysis } from './useQuickAnalysis'
import { useRunProgress } from './useRunProgress'

const ENGINE_POLL_MS = 50

export type AutoAnalyzeState = 'idle' | 'preparing' | 'running' | 'canceling'

export interface GameRunOptions {
  getGame: () => Xiangqi
  getEngine: () => EngineHelper | null
  /** The live settings: a new engine starts with them. */
  getSettings: () => EngineSettings
  /** Keeps the user's own values, while the live ones serve a run; null ends it. */
  holdSettings: (own: Partial<EngineSettings> | null) => void
  getScoreType: () => ScoreType
  /** False before the engine's first start and when it has given up. */
  isEngineReady: () => boolean
  /** Somebody has the engine to themselves. */
  isEngineClaimed: () => boolean
  /** Gives the engine all settings anew. */
  setEngineOptions: () => void
  thorough: ThoroughAnalysis
  /** Why the engine doesn't take a position, in the user's words; null when it does. */
  explainRefusal: (node: MoveTreeNode) => string | null
  /** Switches off analysis and play on the board. */
  stopLiveModes: () => void
  refreshAnalyze: () => void
  onMoveTreeChange: () => void
  updateMovePairScoreInfo: (moveId: string, scoreInfo: ScoreInfo) => void
  /** The game's tree has something that this run found. */
  noteFindings: () => void
  onAnalysisFinished: (summary: MoveQualitySummary) => void
}

interface GameRun {
  options: AutoAnalyzeOptions
  /** Another game on the board has another root. */
  root: MoveTreeNode
  queue: readonly MoveTreeNode[]
  /** Positions of which the queue leaves out what was analysed before. */
  scope: readonly MoveTreeNode[]
  /** How many of the queue are finished. */
  done: number
  /** The user ended it, and is told so. */
  showToast: boolean
}

type Outcome = 'finished' | 'aborted' | 'engineLost' | 'refused'

/** Has the engine look at every position of a game, one after the other. */
export function useGameRun(options: GameRunOptions) {
  const { getGame, getEngine, getSettings, getScoreType, thorough } = options
  const autoAnalyzeState = ref<AutoAnalyzeState>('idle')
  const { resetProgress, noteProgress, noteAutoAnalyzeStep, ...progress } = useRunProgress()
  let current: GameRun | null = null
  /** What a run changes, as the user had it. A new engine may size its memory by the run's threads. */
  let ownSettings: Pick<EngineSettings, 'Threads' | 'Hash' | 'MultiPV'> | null = null

  const quick = useQuickAnalysis({
    getEngine,
    getScoreType,
    isWanted: () => current !== null && isActive(current),
    onScored(nodes) {
      for (const node of nodes) {
        if (node.scoreInfo) options.updateMovePairScoreInfo(moveIdOf(node), node.scoreInfo)
      }
    },
  })
  const autoAnalyzeSearchProgress = computed(
    () => thorough.thoroughProgress.value ?? quick.quickProgress.value,
  )

  onScopeDispose(() => {
    if (!current) return
    current = null
    stopSearch()
    returnEngine()
  })

  function isActive(run: GameRun): boolean {
    const isWanted = run === current && autoAnalyzeState.value !== 'canceling'
    return isWanted && getGame().moveTree.getRoot() === run.root
  }

  async function startRun(given: Pick<GameRun, 'options' | 'queue' | 'scope'>): Promise<void> {
    const root = getGame().moveTree.getRoot()
    const run: GameRun = { ...given, root, done: 0, showToast: true }
    current = run
    resetProgress(run.queue.length)
    takeEngine(run)
    let outcome: Outcome
    try {
      outcome = await analyzeGame(run)
    } catch (error) {
      console.error('The analysis of the game failed', error)
      outcome = 'aborted'
    }
    if (run === current) finish(run, outcome)
  }

  function takeEngine({ options: { threads, mode } }: GameRun): void {
    const settings = getSettings()
    const { Threads, Hash, MultiPV } = settings
    ownSettings = { Threads, Hash, MultiPV }
    options.holdSettings(ownSettings)
    settings.Threads = threads
    if (mode === ANALYZE_MODE_THOROUGH) {
      autoAnalyzeState.value = 'running'
    } else {
      autoAnalyzeState.value = 'preparing'
      settings.MultiPV = 1
    }
    options.stopLiveModes()
  }

  async function analyzeGame(run: GameRun): Promise<Outcome> {
    await stopOtherSearch(run)
    if (!(await waitForEngine(run))) return isActive(run) ? 'engineLost' : 'aborted'
    options.setEngineOptions()
    // What the engine remembers would make the same game come out otherwise each time.
    thorough.clearHash()
    autoAnalyzeState.value = 'running'

    for (const node of run.queue) {
      noteProgress(run.done, node)
      const isDone = await analyzePosition(run, node)
      if (!isActive(run)) return 'aborted'
      if (!isDone) return 'engineLost'
      run.done += 1
      options.noteFindings()
    }
    noteProgress(run.done, null)
    if (run.queue.every(({ scoreInfo }) => !scoreInfo)) return 'refused'
    if (run.options.mode === ANALYZE_MODE_THOROUGH) await reviewGreatMoves(run)
    return isActive(run) ? 'finished' : 'aborted'
  }

  async function stopOtherSearch({ options: { mode } }: GameRun): Promise<void> {
    thorough.abortThoroughRuns()
    if (mode === ANALYZE_MODE_THOROUGH) {
      await thorough.awaitPendingSearch(thorough.beginThoroughSession())
    } else {
      getEngine()?.stop()
    }
  }

  /** False when the engine doesn't come back, or the run is over. */
  async function waitForEngine(run: GameRun): Promise<boolean> {
    while (isActive(run) && options.isEngineReady()) {
      const engine = getEngine()
      if (engine?.Ready && !engine.Analyzing) return true
      await new Promise((resolve) => setTimeout(resolve, ENGINE_POLL_MS))
    }
    return false
  }

  /**
   * A position that the engine didn't survive is searched once more, and then left out. False when the
   * engine is gone for good.
   */
  async function analyzePosition(run: GameRun, node: MoveTreeNode): Promise<boolean> {
    if (thorough.countLegalMoves(node) === 0) {
      thorough.noteTerminal(node)
      return true
    }
    if (options.explainRefusal(node)) return true
    for (let attempt = 0; attempt < 2; attempt += 1) {
      const startedAt = performance.now()
      if (await search(run, node)) {
        noteAutoAnalyzeStep(performance.now() - startedAt)
        return true
      }
      if (!(await waitForEngine(run))) return false
    }
    return true
  }

  async function search({ options: wanted }: GameRun, node: MoveTreeNode): Promise<boolean> {
    if (wanted.mode !== ANALYZE_MODE_THOROUGH) return quick.analyze(node, wanted)
    const { depth, movetime, nodes, skipAnalyzed: reuseExisting } = wanted
    const limits = { depth, movetime, nodes }
    return (
      (await thorough.thoroughAnalyzeNode(node, { ...limits, reuseExisting, reason: 'game' })) !==
      null
    )
  }

  /** Also of positions that a run before this one had analysed when it was ended. */
  function reviewGreatMoves(run: GameRun): Promise<void> {
    const searched = new Set(run.queue)
    const nodes = run.scope.filter((node) => searched.has(node) || !hasGreatMove(node))
    return thorough.reviewGreatCandidates(nodes, () => isActive(run), run.options)
  }

  function finish(run: GameRun, outcome: Outcome): void {
    const isOnBoard = getGame().moveTree.getRoot() === run.root
    const hasScores = run.done > 0 || Boolean(run.queue[0].scoreInfo)
    quick.clearProgress()
    current = null
    resetProgress()
    returnEngine()
    autoAnalyzeState.value = 'idle'
    options.refreshAnalyze()
    if (isOnBoard) {
      // Also when only the last searches for great moves are missing: no further run would come.
      if (run.done === run.queue.length) classifySearched(run.root)
      if (hasScores) options.noteFindings()
      options.onMoveTreeChange()
    }
    tellOutcome(run, outcome)
  }

  function returnEngine(): void {
    thorough.endThoroughSession()
    if (!ownSettings) return
    const { Threads, Hash, MultiPV } = ownSettings
    Object.assign(getSettings(), ownSettings)
    ownSettings = null
    options.holdSettings(null)
    const engine = getEngine()
    if (!engine?.Ready) return
    engine.setOption('Threads', Threads)
    engine.setOption('Hash', Hash)
    // Somebody else may have taken the engine meanwhile, with a number of lines of their own.
    if (!options.isEngineClaimed()) engine.setOption('MultiPV', MultiPV)
  }

  function tellOutcome({ queue, showToast: isTold }: GameRun, outcome: Outcome): void {
    if (outcome === 'finished') {
      options.onAnalysisFinished(summarizeGame(getGame().moveTree))
    } else if (outcome === 'engineLost') {
      showFailToast(translate('gui.autoAnalyze.engineNotReady'))
    } else if (outcome === 'refused') {
      const reason = options.explainRefusal(queue[0])
      showFailToast(reason ?? translate('gui.enginePositionRejected'))
    } else if (isTold) {
      showToast(translate('gui.autoAnalyze.canceled'))
    }
  }

  /** Ends the run. What was finished stays. */
  function cancelRun({ showToast: isTold = true } = {}): void {
    if (!current || autoAnalyzeState.value === 'canceling') return
    current.showToast = isTold
    autoAnalyzeState.value = 'canceling'
    stopSearch()
  }

  function stopSearch(): void {
    thorough.abortThoroughRuns()
    if (getEngine()?.Analyzing) getEngine()?.stop()
  }

  return {
    ...progress,
    autoAnalyzeState,
    autoAnalyzeSearchProgress,
    startRun,
    cancelRun,
    consumeAutoAnalyzeInfo: quick.takeInfo,
    consumeAutoAnalyzeBestmove: quick.takeBestmove,
  }
}

function hasGreatMove({ specialMoveEvidence }: MoveTreeNode): boolean {
  return Object.values(specialMoveEvidence?.moves ?? {}).some(({ great }) => great)
}
