import { showFailToast, showToast } from 'vant'
import { onScopeDispose, shallowRef } from 'vue'
import { hasSearchLimit } from '@/core/evaluation/analysisRun'
import {
  analyzeCandidates,
  type CandidateProgress,
  type SearchRequest,
  type SearchRows,
} from '@/core/evaluation/candidateSearch'
import {
  type CandidateRow,
  type EngineMove,
  minCandidateDepth,
} from '@/core/evaluation/engineMoves'
import type { AnalysedNode } from '@/core/evaluation/nodeAnalysis'
import { reviewSpecialMoves, type SpecialFindings } from '@/core/evaluation/reviewSpecialMoves'
import { type ScoreInfo, terminalScoreInfo } from '@/core/evaluation/score'
import { mergeSpecialEvidence } from '@/core/evaluation/specialEvidence'
import { DEFAULT_THOROUGH_MOVETIME } from '@/core/evaluation/thoroughLimits'
import {
  isThoroughComplete,
  knownThoroughResult,
  storeThoroughCandidates,
} from '@/core/evaluation/thoroughResult'
import { legalMoveList } from '@/core/kestrune/rules/rules'
import { readWhole } from '@/core/numbers'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import type { EngineHelper } from '@/engine/engineHelper'
import type { EngineOptions } from '@/engine/host/workerSession'
import { translate } from '@/locales'
import { moveIdOf } from '../moveEntry'
import { useEngineSearchSession } from '../search/useEngineSearchSession'
import { reviewGreatMoves } from './reviewGreatMoves'
import { type ThoroughPanelOptions, useThoroughPanel } from './useThoroughPanel'

export type ThoroughAnalysis = ReturnType<typeof useThoroughAnalysis>

/** Who wants to know: the engine's or the move's panel, a study card, or the analysis of the game. */
export type ThoroughReason = 'panel' | 'card' | 'fixCard' | 'game'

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
  getSettings: () => EngineOptions
  getThoroughDepth: () => number
  getThoroughMaxMoves: () => number
  /** Seconds. */
  getThoroughMovetime?: () => number
  getThoroughNodes?: () => number
  waitForEngineReady: () => Promise<boolean>
  /** The engine is free again. */
  syncEngine: () => void
  saveGameState: () => void
  updateMovePairScoreInfo: (moveId: string, scoreInfo: ScoreInfo) => void
  /** Marks and lists follow what was found. */
  afterCandidatesChanged: () => void
}

/** The search under way: which candidate of the position the engine is on. */
export interface ThoroughProgress extends CandidateProgress {
  node: MoveTreeNode
  fen: string
}

interface SearchedPosition {
  node: MoveTreeNode
  fen: string
  legalMoves: string[]
  /** The best move, when it needn't be searched again. */
  known: CandidateRow | null
  /** The time in milliseconds. */
  limits: { depth: number; movetime: number; nodes: number }
  reason?: ThoroughReason
}

interface Findings {
  moves: EngineMove[]
  special: SpecialFindings | null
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
  const session = useEngineSearchSession({
    getEngine,
    waitForEngineReady: options.waitForEngineReady,
    getSettings: options.getSettings,
    owner: 'thorough',
    onCandidate({ move, depth = null }) {
      // What is tried in other positions is no candidate of this one.
      if (searchedFen === thoroughProgress.value?.fen) showProgress({ move, depth })
    },
  })
  let searchedFen = ''
  /** Only the searches of the newest generation have a result. */
  let generation = 0
  /** Searches of single positions that haven't ended yet. */
  let running = 0
  /** The analysis of a whole game holds the session. */
  let isInGame = false
  onScopeDispose(abortThoroughRuns)

  function beginThoroughSession() {
    generation += 1
    isInGame = true
    return session.begin()
  }

  function endThoroughSession(): void {
    isInGame = false
    leaveSession()
  }

  function leaveSession(): void {
    thoroughProgress.value = null
    session.end()
    options.syncEngine()
  }

  /** What is being searched comes to nothing. */
  function abortThoroughRuns(): void {
    generation += 1
    thoroughProgress.value = null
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

  async function runThoroughSearch(request: SearchRequest, ticket: number): Promise<SearchRows> {
    if (ticket !== generation) return []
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
    const known = reuseExisting ? knownThoroughResult(node, limits.depth) : null
    const position = { node, fen, legalMoves: legalMoves ?? [], known, limits, reason }
    const found = await searchPosition(position)
    if (!found || getGame().moveTree.getRoot() !== root) return null
    storeFindings(position, found)
    return node.engineMoves
  }

  /** Whoever is to move in the position has lost. */
  function noteTerminal(node: MoveTreeNode): void {
    if (node.scoreInfo) return
    node.scoreInfo = terminalScoreInfo(getScoreType())
    options.updateMovePairScoreInfo(moveIdOf(node), node.scoreInfo)
  }

  /** Takes the engine for the time of the search, unless a whole game has it anyway. */
  async function searchPosition(position: SearchedPosition): Promise<Findings | null> {
    const { node, fen, limits, reason } = position
    const isInside = reason === 'game'
    generation += 1
    const ticket = generation
    const isCurrent = () => ticket === generation
    running += 1
    const pending = isInside ? null : session.begin()
    const { depth: targetDepth } = limits
    const none = { round: 0, completed: 0, move: '', depth: null }
    const maxMoves = getThoroughMaxMoves()
    thoroughProgress.value = { ...none, node, fen, targetDepth, maxMoves }
    try {
      await session.awaitPending(pending)
      const moves = await searchCandidates(position, ticket)
      if (moves.length === 0 || !isCurrent()) return null
      const special = isForCard(reason) ? null : await searchSpecial(position, moves, ticket)
      return isCurrent() ? { moves, special } : null
    } finally {
      running -= 1
      if (isCurrent()) thoroughProgress.value = null
      if (running === 0 && !isInGame) leaveSession()
    }
  }

  /** A list that breaks off because the engine is gone would pass for a whole one, so it counts for nothing. */
  async function searchCandidates(
    { fen, legalMoves, known, limits }: SearchedPosition,
    ticket: number,
  ): Promise<EngineMove[]> {
    const search = async (request: SearchRequest) => {
      const rows = await runThoroughSearch(request, ticket)
      if (rows.length === 0 && ticket === generation) throw new Error('The engine gave no answer')
      return rows
    }
    try {
      return await analyzeCandidates({
        fen,
        legalMoves,
        ...limits,
        maxMoves: getThoroughMaxMoves(),
        scoreType: getScoreType(),
        known: known && legalMoves.includes(known.move) ? known : null,
        search,
        onProgress(part) {
          if (ticket === generation) showProgress(part)
        },
      })
    } catch (error) {
      console.warn('thoroughAnalyzeNode failed', error)
      return []
    }
  }

  /** In a whole game, great moves have their turn when all positions are done. */
  function searchSpecial(
    { node, fen, limits, reason }: SearchedPosition,
    moves: EngineMove[],
    ticket: number,
  ): Promise<SpecialFindings> {
    return reviewSpecialMoves({
      fen,
      moves,
      playedMoves: node.next.map(({ move }) => move),
      search: (request) => runThoroughSearch(request, ticket),
      ...limits,
      scoreType: getScoreType(),
      cancelled: () => ticket !== generation,
      checkObviousness: reason !== 'game',
      clearHash,
    })
  }

  function storeFindings(position: SearchedPosition, { moves, special }: Findings): void {
    const { node, fen, limits, reason } = position
    const depth = minCandidateDepth(moves) ?? limits.depth
    const truncated = depth < limits.depth
    const scoreInfo = storeThoroughCandidates(node, moves, depth, getScoreType(), { truncated })
    if (scoreInfo) options.updateMovePairScoreInfo(moveIdOf(node), scoreInfo)
    mergeSpecialEvidence(node, fen, 'brilliant', special?.brilliant)
    mergeSpecialEvidence(node, fen, 'great', special?.great)
    if (reason === 'game') return
    options.afterCandidatesChanged()
    options.saveGameState()
  }

  /** Looks for great moves among positions whose candidates are known. */
  async function reviewGreatCandidates(
    nodes: readonly MoveTreeNode[],
    stillValid: () => boolean = () => true,
    limits: ThoroughLimits = {},
  ): Promise<void> {
    const ticket = generation
    await reviewGreatMoves(nodes, {
      ...readLimits(limits),
      search: (request) => runThoroughSearch(request, ticket),
      clearHash,
      isValid: () => ticket === generation && stillValid(),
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

  function showProgress(part: Partial<CandidateProgress>): void {
    if (thoroughProgress.value) thoroughProgress.value = { ...thoroughProgress.value, ...part }
  }

  return {
    ...useThoroughPanel({ ...options, isSearching: session.active, thoroughAnalyzeNode }),
    thoroughSearching: session.active,
    thoroughProgress,
    countLegalMoves,
    noteTerminal,
    thoroughCompleteOpts,
    isNodeThoroughComplete,
    beginThoroughSession,
    awaitPendingSearch: session.awaitPending,
    endThoroughSession,
    abortThoroughRuns,
    collectThoroughInfo: session.collectInfo,
    thoroughAnalyzeNode,
    reviewGreatCandidates,
    clearHash,
  }
}

/** A card asks what is right to play, not how remarkable it is. */
function isForCard(reason?: ThoroughReason): boolean {
  return reason === 'card' || reason === 'fixCard'
}

/** Null for a position that can't be read. */
function legalMovesOf(fen: string | null): string[] | null {
  try {
    return legalMoveList(fen ?? '')
  } catch {
    return null
  }
}
