import { storeToRefs } from 'pinia'
import { showFailToast } from 'vant'
import { type Ref, computed, onScopeDispose, ref, watch } from 'vue'
import { NO_MOVE } from '@/core/evaluation/engineMoves'
import type { SearchOutcome } from '@/engine/diagnostics/counters'
import { useEngineStore } from '@/engine/engineStore'
import type { SearchJob, SearchRequest, SearchResult } from '@/engine/host/searchJob'
import { translate } from '@/locales'
import type { GameState } from '../game/useGameState'
import { describeEnd } from './describeEnd'
import { isSameSearchRequest } from './searchRequest'
import { useBannedMoves } from './useBannedMoves'
import { useDesiredSearch } from './useDesiredSearch'
import { type EngineMode, useEngineModes } from './useEngineModes'
import type { LiveInfo } from './useLiveInfo'

const POLL_MS = 100
/** Positions that follow one another faster than this only pass by, under a key held down. */
const PASSING_MS = 150

export type EngineLoop = ReturnType<typeof useEngineLoop>

export type EngineAction = EngineMode | 'goInstant' | 'banMove'

export interface EngineLoopOptions {
  state: GameState
  live: LiveInfo
  /** The screen is kept alive behind another one. */
  viewInactive: Readonly<Ref<boolean>>
  /** The board has its pictures. */
  boardReady: Readonly<Ref<boolean>>
  /** Resolves once what has just changed can be seen. To wake the engine takes longer than to draw a move. */
  painted: () => Promise<void>
  /** False when the move isn't legal; then nothing happened. */
  makeMoveByString: (move: string) => boolean
  /** Plays a move that an opening book or the cloud database knows. */
  tryKnownMove: () => 'skip' | 'waiting' | 'moved'
  gameAnalysis: {
    isRunning: () => boolean
    isEngineFree: () => boolean
    stop: () => void
  }
}

/** The one screen that drives the engine. Two may exist while the page puts one in the other's place. */
const activeAnalysisView: { current: symbol | null } = { current: null }

/**
 * Keeps the engine at what the screen wants of it. Nobody starts or stops a search: the wanted one is
 * read off the game and the modes again and again, and the engine is brought in line with it.
 */
export function useEngineLoop(options: EngineLoopOptions) {
  const { state, live, viewInactive, gameAnalysis } = options
  const { game } = state
  const engineStore = useEngineStore()
  const { engine } = storeToRefs(engineStore)
  const modes = useEngineModes()
  const { engineAnalyze, engineThinkingMode } = modes
  const { banMoves, searchMoves, refuseMove, refuseReply, clearBans } = useBannedMoves(state)
  const wish = useDesiredSearch({ state, modes, searchMoves, viewInactive })
  /** Why no search tells anything about the position on the board, in the user's words; null when one does. */
  const obstacle = computed(() => {
    if (engineStore.engineGaveUp) return translate(engineStore.giveUpText)
    // Whoever has taken the engine from this loop may be far from the position that it refused.
    return engineThinkingMode.value === 'off' ? null : wish.obstacle.value
  })
  const lastSearchedFen = ref<string | null>(null)
  let changedAt = -Infinity
  let passingUntil = -Infinity
  let poll: ReturnType<typeof setInterval> | undefined

  const view = Symbol('analysis view')
  activeAnalysisView.current = view
  // The engine's files must not hold up the board's, which may all be there by now.
  if (options.boardReady.value) engineStore.initEngine()
  else watch(options.boardReady, () => engineStore.initEngine(), { once: true })
  watch(state.revision, followGame)
  watch(
    viewInactive,
    (isInactive) => {
      clearInterval(poll)
      if (!isInactive) poll = setInterval(syncEngine, POLL_MS)
    },
    { immediate: true },
  )
  // Not at once: it asks parts of the screen that come after this one.
  watch(viewInactive, syncEngine)
  onScopeDispose(() => {
    switchModesOff()
    clearInterval(poll)
  })

  function followGame(): void {
    const now = performance.now()
    if (now - changedAt < PASSING_MS) passingUntil = now + PASSING_MS
    changedAt = now
    void options.painted().then(syncEngine)
  }

  /** Brings the engine in line at once. It happens by itself ten times a second. */
  function syncEngine(): void {
    if (activeAnalysisView.current !== view) {
      clearInterval(poll)
      return
    }
    if (!engine.value || !gameAnalysis.isEngineFree()) return
    const wanted = wish.desiredSearch()
    const job = engine.value.currentJob
    if (job && isSameSearchRequest(job.request, wanted)) {
      // The position may have been reached on another way through the game.
      job.targetMoveId = state.currentMoveId.value
      return
    }
    if (job) void engine.value.cancelCurrent()
    if (!wanted || performance.now() < passingUntil) return
    if (isMoveKnown(wanted) || !engine.value.Ready) return
    startSearch(engine.value.search(wanted))
  }

  /** Book and cloud database move for the engine where they know the position. */
  function isMoveKnown({ apply }: SearchRequest): boolean {
    return apply === true && !wish.isMoveWantedNow() && options.tryKnownMove() !== 'skip'
  }

  function startSearch(job: SearchJob): void {
    const { fen } = job.request
    job.targetMoveId = state.currentMoveId.value
    if (fen !== lastSearchedFen.value) {
      lastSearchedFen.value = fen
      live.clearHint()
    }
    void job.promise.then((result) => onSearchSettled(job, result))
  }

  function onSearchSettled(job: SearchJob, result: SearchResult): void {
    live.flushLiveInfoNow()
    let outcome: SearchOutcome = 'apply_error'
    try {
      outcome = applySearchResult(job, result)
    } finally {
      engine.value?.recordMoveOutcome(job, outcome)
    }
  }

  function applySearchResult(job: SearchJob, result: SearchResult): SearchOutcome {
    if (result.cancelled) return 'cancelled'
    wish.noteEnd(job.request, result.bestmove !== NO_MOVE)
    const outcome = followResult(job.request, result)
    syncEngine()
    return outcome
  }

  function followResult({ apply }: SearchRequest, { bestmove, fen }: SearchResult): SearchOutcome {
    if (bestmove === NO_MOVE) {
      modes.stopPlaying()
      if (fen === state.fenWithMove.value) announceEnd()
      return 'no_legal_move'
    }
    return apply && bestmove ? playBestmove(bestmove, fen) : 'no_result'
  }

  function playBestmove(bestmove: string, fen: string): SearchOutcome {
    if (fen !== state.fenWithMove.value) {
      console.warn(`[engine] ${bestmove} came too late for the position on the board`)
      return 'position_changed'
    }
    if (!options.makeMoveByString(bestmove)) {
      console.warn(`[engine] ${bestmove} can't be played`)
      // Asked again at once, the engine would name it again.
      modes.stopPlaying()
      announceEnd()
      return 'invalid_move'
    }
    live.clearHint()
    // A loser for whom the engine plays is told by his next search.
    if (!engineAnalyze.value && !modes.playsFor(game.turn)) announceEnd()
    // The engine's own moves don't pass by, however quickly it plays.
    changedAt = passingUntil = -Infinity
    return 'applied'
  }

  function announceEnd(): void {
    const end = describeEnd(game)
    if (end) showFailToast(end)
  }

  /** With `bump` the same position is searched anew. */
  function refreshAnalyze(bump = false): void {
    if (bump) wish.renewSearch()
    syncEngine()
  }

  /** What the engine had found is no longer on the screen, also where it is still at the same position. */
  function clearExhaustedFens(): void {
    wish.clearExhaustedFens()
    wish.renewSearch()
  }

  function onToolBtnClick(action: EngineAction): void {
    if (gameAnalysis.isRunning()) {
      // A step ahead from the end of the line asks for a move, too. It isn't worth a whole analysis.
      if (action !== 'goInstant') gameAnalysis.stop()
      return
    }
    wish.forgetUnsupported()
    if (action === 'goInstant') {
      goInstant()
      return
    }
    if (action !== 'banMove') switchMode(action)
    else if (wish.isLookingBack()) replaceEngineReply()
    else if (!retractEngineReply()) banCurrentBestmove()
    syncEngine()
  }

  function switchMode(mode: EngineMode): void {
    modes.switchMode(mode)
    if (mode === 'analyze') clearBans()
    wish.clearExhaustedFens()
    wish.wantAnswer()
    if (engineThinkingMode.value !== 'off') engineStore.initEngine()
  }

  /** Has the engine move now, also for the user. */
  function goInstant(): void {
    if (!engine.value || !gameAnalysis.isEngineFree()) return
    if (engineThinkingMode.value === 'off') return
    // A search that has named a move ends with it. The loop leaves it alone until then.
    if (engine.value.currentJob?.lastPV && engine.value.harvestCurrent()) return
    wish.wantMoveNow()
    syncEngine()
  }

  function banCurrentBestmove(): void {
    live.flushLiveInfoNow()
    const best = live.liveMultiPvScores.value[1]
    if (best && refuseMove(best.move)) wish.clearExhaustedFens()
  }

  /** The game goes on from here with another reply of the engine; the old one stays as a variation. */
  function replaceEngineReply(): void {
    if (refuseMove(game.moveTree.getNext().move)) wish.wantAnswer()
  }

  /** Takes the engine's reply back, for it to find another one. False when there is none to take back. */
  function retractEngineReply(): boolean {
    const { moveTree, turn } = game
    const { parent, side, next } = moveTree
    const isReply = side !== '' && modes.playsFor(side) && !modes.playsFor(turn)
    if (!isReply || !parent || next.length > 0) return false
    if (refuseReply(moveTree)) {
      game.undoMove()
      // With a note on it, it stays as a variation.
      if (!moveTree.comment.trim()) game.deleteMove(moveTree)
      wish.wantAnswer()
    }
    return true
  }

  function switchModesOff(): void {
    modes.switchModesOff()
    syncEngine()
  }

  /** Nothing at all is wanted of the engine. */
  function setEngineIdle(): void {
    gameAnalysis.stop()
    switchModesOff()
  }

  return {
    engineAnalyze,
    enginePlayRed: modes.enginePlayRed,
    enginePlayBlack: modes.enginePlayBlack,
    engineThinkingMode,
    banMoves,
    lastSearchedFen,
    obstacle,
    syncEngine,
    refreshAnalyze,
    onToolBtnClick,
    switchModesOff,
    setEngineIdle,
    clearExhaustedFens,
  }
}
