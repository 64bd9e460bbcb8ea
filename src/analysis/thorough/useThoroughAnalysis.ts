import { showFailToast, showToast } from 'vant'
import { onScopeDispose, shallowRef } from 'vue'
import { hasSearchLimit } from '@/core/evaluation/analysisRun'
import type {
  CandidateProgress,
  SearchRequest,
  SearchRows,
} from '@/core/evaluation/candidateSearch'
import type { EngineMove } from '@/core/evaluation/engineMoves'
import type { AnalysedNode } from '@/core/evaluation/nodeAnalysis'
import { type ScoreInfo, terminalScoreInfo } from '@/core/evaluation/score'
import { DEFAULT_THOROUGH_MOVETIME } from '@/core/evaluation/thoroughLimits'
import { isThoroughComplete, knownThoroughResult } from '@/core/evaluation/thoroughResult'
import { legalMoveList } from '@/core/kestrune/rules/rules'
import { latestOnly } from '@/core/latestOnly'
import { readWhole } from '@/core/numbers'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import type { EngineHelper } from '@/engine/engineHelper'
import { translate } from '@/locales'
import { moveIdOf } from '../moveEntry'
import { useEngineSearchSession } from '../search/useEngineSearchSession'
import { createThrottle } from '../thinking/createThrottle'
import { reviewGreatMoves } from './reviewGreatMoves'
import {
  searchThoroughly,
  storeFindings,
  type ThoroughFindings,
  type ThoroughReason,
  type ThoroughSearch,
} from './thoroughSearch'
import { type ThoroughPanelOptions, useThoroughPanel } from './useThoroughPanel'

export type ThoroughAnalysis = ReturnType<typeof useThoroughAnalysis>

export interface ThoroughLimits {
  depth?: number | null
  /** Seconds. */
  movetime?: number | null
  nodes?: number | null
}

export interface ThoroughAnalysisOptions extends Omit<
  ThoroughPanelOptions,
  'thoroughAnalyzeNode' | 'isSearching'
> {
  getEngine: () => EngineHelper | null
  getThoroughDepth: () => number
  getThoroughMaxMoves: () => number
  /** Seconds. */
  getThoroughMovetime?: () => number
  getThoroughNodes?: () => number
  /** The engine is free again. */
  syncEngine: () => void
  updateMovePairScoreInfo: (moveId: string, scoreInfo: ScoreInfo) => void
  /** The game's tree has something that this analysis found. */
  noteFindings: () => void
  /** Marks and lists follow what was found. */
  afterCandidatesChanged: () => void
}

/** The search under way: which candidate of the position the engine is on. */
export interface ThoroughProgress extends CandidateProgress {
  node: MoveTreeNode
  fen: string
}

/**
 * Finds out which moves of a position are good enough, not only which is best, and whether one that was
 * played there is brilliant or great. A newer search takes the engine from an older one, whose result
 * then goes nowhere.
 */
export function useThoroughAnalysis(options: ThoroughAnalysisOptions) {
  const { getEngine, getGame, getScoreType, getThoroughDepth, getThoroughMaxMoves } = options
  const { getThoroughMovetime = () => DEFAULT_THOROUGH_MOVETIME, getThoroughNodes = () => 0 } =
    options
  const thoroughProgress = shallowRef<ThoroughProgress | null>(null)
  let newestProgress: ThoroughProgress | null = null
  const throttle = createThrottle({ flush: () => (thoroughProgress.value = newestProgress) })
  const session = useEngineSearchSession({
    owner: 'thorough',
    onCandidate({ move, depth = null }) {
      // What is tried in other positions is no candidate of this one.
      if (searchedFen === newestProgress?.fen) showProgress({ move, depth })
    },
  })
  let searchedFen = ''
  /** Only the latest one has a result. */
  const searches = latestOnly()
  /** Searches of single positions that haven't ended yet. */
  let running = 0
  /** The analysis of a whole game holds the session. */
  let isInGame = false
  onScopeDispose(abortThoroughRuns)

  function beginThoroughSession() {
    searches.cancel()
    isInGame = true
    return session.begin()
  }

  function endThoroughSession(): void {
    isInGame = false
    leaveSession()
  }

  function leaveSession(): void {
    setProgress(null)
    session.end()
    options.syncEngine()
  }

  /** What is being searched comes to nothing. */
  function abortThoroughRuns(): void {
    searches.cancel()
    setProgress(null)
    session.cancel()
  }

  /** Nothing where the moves can't be told. */
  function countLegalMoves(node: Pick<AnalysedNode, 'getFen'>): number | null {
    return legalMovesOf(node.getFen())?.length ?? null
  }

  function thoroughCompleteOpts() {
    return { depth: getThoroughDepth(), maxMoves: getThoroughMaxMoves(), countLegalMoves }
  }

  function isNodeThoroughComplete(node: MoveTreeNode): boolean {
    return isThoroughComplete(node, thoroughCompleteOpts())
  }

  async function runThoroughSearch(
    request: SearchRequest,
    isCurrent: () => boolean,
  ): Promise<SearchRows> {
    if (!isCurrent()) return []
    searchedFen = request.fen
    return session.run(request)
  }

  /** The limits of a search as the engine takes them, with the settings in the place of what is missing. */
  function readLimits({ depth, movetime, nodes }: ThoroughLimits) {
    return {
      depth: readWhole(depth ?? getThoroughDepth()),
      /** Milliseconds. */
      movetime: readWhole((movetime ?? getThoroughMovetime()) * 1000),
      nodes: readWhole(nodes ?? getThoroughNodes()),
    }
  }

  /** The position's candidates, best first. Nothing when there are none or another search came between. */
  async function thoroughAnalyzeNode(
    node: MoveTreeNode | null,
    wanted: ThoroughLimits & { reuseExisting?: boolean; reason?: ThoroughReason } = {},
  ): Promise<EngineMove[] | null> {
    const { reuseExisting = true, reason } = wanted
    const fen = node?.getFen()
    if (!node || !fen) return null
    const limits = readLimits(wanted)
    if (!hasSearchLimit(limits)) {
      showFailToast(translate('gui.autoAnalyze.requireLimit'))
      return null
    }
    const legalMoves = legalMovesOf(fen)
    if (legalMoves?.length === 0) {
      noteTerminal(node)
      return null
    }
    const goal = { ...thoroughCompleteOpts(), depth: limits.depth }
    if (reuseExisting && reason !== 'game' && isThoroughComplete(node, goal)) {
      return node.engineMoves
    }
    if (!getEngine()) return null
    // Every search beside it would cost it a position.
    if (reason !== 'game' && (isInGame || !options.isGameAnalyzeIdle())) {
      showToast(translate('gui.autoAnalyze.running'))
      return null
    }

    const root = node.getRoot()
    const search: ThoroughSearch = {
      node,
      fen,
      legalMoves: legalMoves ?? [],
      known: reuseExisting ? knownThoroughResult(node, limits.depth) : null,
      limits,
      maxMoves: getThoroughMaxMoves(),
      scoreType: getScoreType(),
      reason,
    }
    const found = await runSearch(search)
    if (!found || getGame().moveTree.getRoot() !== root) return null
    const scoreInfo = storeFindings(search, found)
    if (scoreInfo) options.updateMovePairScoreInfo(moveIdOf(node), scoreInfo)
    if (reason !== 'game') {
      options.afterCandidatesChanged()
      options.noteFindings()
    }
    return node.engineMoves
  }

  /** The side to move has no move, and has lost. */
  function noteTerminal(node: MoveTreeNode): void {
    if (node.scoreInfo) return
    node.scoreInfo = terminalScoreInfo(getScoreType())
    options.updateMovePairScoreInfo(moveIdOf(node), node.scoreInfo)
  }

  /** Takes the engine for the time of the search, unless a whole game has it anyway. */
  async function runSearch(search: ThoroughSearch): Promise<ThoroughFindings | null> {
    const { node, fen, limits, maxMoves, reason } = search
    const isCurrent = searches.begin()
    running += 1
    const pending = reason === 'game' ? null : session.begin()
    const none = { round: 0, completed: 0, move: '', depth: null }
    setProgress({ ...none, node, fen, targetDepth: limits.depth, maxMoves })
    try {
      await session.awaitPending(pending)
      return await searchThoroughly(search, {
        search: (request) => runThoroughSearch(request, isCurrent),
        clearHash,
        isCurrent,
        onProgress: showProgress,
      })
    } finally {
      running -= 1
      if (isCurrent()) setProgress(null)
      if (running === 0 && !isInGame) leaveSession()
    }
  }

  /** Looks for great moves among positions whose candidates are known. */
  async function reviewGreatCandidates(
    nodes: readonly MoveTreeNode[],
    stillValid: () => boolean = () => true,
    limits: ThoroughLimits = {},
  ): Promise<void> {
    const isCurrent = searches.ticket()
    await reviewGreatMoves(nodes, {
      ...readLimits(limits),
      search: (request) => runThoroughSearch(request, isCurrent),
      clearHash,
      isValid: () => isCurrent() && stillValid(),
      scoreType: getScoreType(),
    })
  }

  /** Answers whether it did: a busy engine can't. */
  function clearHash(): boolean {
    const engine = getEngine()
    if (!engine?.Ready || engine.Analyzing) return false
    engine.sendCommand('setoption name Clear Hash')
    return true
  }

  function setProgress(progress: ThoroughProgress | null): void {
    newestProgress = progress
    throttle.cancel()
    thoroughProgress.value = progress
  }

  /** Lines come faster than anybody reads. */
  function showProgress(part: Partial<CandidateProgress>): void {
    if (!newestProgress) return
    newestProgress = { ...newestProgress, ...part }
    throttle.schedule()
  }

  return {
    ...useThoroughPanel({ ...options, isSearching: session.active, thoroughAnalyzeNode }),
    thoroughSearching: session.active,
    thoroughProgress,
    countLegalMoves,
    noteTerminal,
    isNodeThoroughComplete,
    beginThoroughSession,
    awaitPendingSearch: session.awaitPending,
    endThoroughSession,
    abortThoroughRuns,
    thoroughAnalyzeNode,
    reviewGreatCandidates,
    clearHash,
  }
}

/** Null for a position that can't be read. */
function legalMovesOf(fen: string | null): string[] | null {
  try {
    return legalMoveList(fen ?? '')
  } catch {
    return null
  }
}
