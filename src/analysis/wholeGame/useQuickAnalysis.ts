import { onScopeDispose, shallowRef } from 'vue'
import { applyEngineInfo, type EngineInfo } from '@/core/evaluation/engineInfo'
import { NO_MOVE } from '@/core/evaluation/engineMoves'
import type { ScoreInfo, ScoreType } from '@/core/evaluation/score'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import type { EngineHelper } from '@/engine/engineHelper'
import { createSearchGuard } from '../search/createSearchGuard'
import type { SearchProgress } from '../search/searchProgress'
import { createThrottle } from '../thinking/createThrottle'
import { RUN_INTERVAL_MS } from './useRunProgress'

/** How often to look whether the engine is still on the search. */
const WATCH_MS = 50

export interface SearchLimits {
  /** Seconds. */
  movetime: number
  depth: number
  nodes: number
}

export interface QuickAnalysisOptions {
  getEngine: () => EngineHelper | null
  getScoreType: () => ScoreType
  /** What is found counts. A search that was told to stop goes on talking for a moment. */
  isWanted: () => boolean
  /** Positions have new scores to show. */
  onScored: (nodes: Iterable<MoveTreeNode>) => void
}

interface RunningSearch {
  node: MoveTreeNode
  startedAt: number
  /** What this search has written to the position. */
  scoreInfo: ScoreInfo | null
  watch: ReturnType<typeof setInterval>
  settle: (bestmove: string | null) => void
}

/**
 * Searches one position at a time with a plain "go", beside the queue of searches. Whoever uses it hands
 * it what the engine says outside of that queue.
 */
export function useQuickAnalysis(options: QuickAnalysisOptions) {
  const { getEngine, getScoreType, isWanted, onScored } = options
  const quickProgress = shallowRef<SearchProgress | null>(null)
  let running: RunningSearch | null = null
  let lastLine: SearchProgress | null = null
  const scored = new Set<MoveTreeNode>()
  const throttle = createThrottle({ flush: showLines, interval: RUN_INTERVAL_MS })
  const guard = createSearchGuard(() => getEngine()?.restartWorker('stuck_search'))
  onScopeDispose(() => {
    finish(null)
    throttle.cancel()
  })

  /** False when the engine didn't live to name a move. */
  async function analyze(node: MoveTreeNode, limits: SearchLimits): Promise<boolean> {
    const { movetime, depth, nodes } = limits
    const milliseconds = Math.round(movetime * 1000)
    const engine = getEngine()
    engine?.setFen(node.getFen() ?? '')
    if (!engine?.go(milliseconds, depth, nodes)) return false

    guard.begin(milliseconds)
    const bestmove = await new Promise<string | null>((settle) => {
      const watch = setInterval(() => {
        if (!getEngine()?.Analyzing) finish(null)
      }, WATCH_MS)
      running = { node, startedAt: performance.now(), scoreInfo: null, watch, settle }
    })
    return bestmove !== null
  }

  function finish(bestmove: string | null): void {
    guard.end()
    clearInterval(running?.watch)
    const search = running
    running = null
    search?.settle(bestmove)
  }

  /** Answers whether the line is about a search of this analysis. */
  function takeInfo(info: EngineInfo & { multipv?: number }): boolean {
    if (!running || !info.pv) return false
    guard.hear()
    if (!isWanted()) return true
    const { node } = running
    const isBound = info.lowerbound ?? info.upperbound ?? false
    // After a mere bound the engine ends with the true score of the depth before.
    if ((info.multipv ?? 1) !== 1 || (isBound && running.scoreInfo)) return true
    const scoreInfo = applyEngineInfo(node, info, getScoreType(), { recordEngineMove: true })
    if (scoreInfo) scored.add(node)
    running.scoreInfo = scoreInfo ?? running.scoreInfo
    lastLine = { fen: node.getFen() ?? '', move: info.pv.split(' ')[0], depth: info.depth }
    throttle.schedule()
    return true
  }

  /** Answers whether the move ends a search of this analysis. */
  function takeBestmove(bestmove: string): boolean {
    if (!running) return false
    const { scoreInfo, startedAt } = running
    // The last line may have come long before the time was up.
    if (scoreInfo && bestmove !== NO_MOVE) {
      scoreInfo.time = Math.round(performance.now() - startedAt)
    }
    finish(bestmove)
    return true
  }

  function showLines(): void {
    quickProgress.value = lastLine
    if (isWanted()) onScored(scored)
    scored.clear()
  }

  function clearProgress(): void {
    throttle.flushNow()
    quickProgress.value = null
  }

  return { quickProgress, analyze, takeInfo, takeBestmove, clearProgress }
}
