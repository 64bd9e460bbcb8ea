/*
 * Runs two kinds of engine search for a card: one move judged alone, or the list of its good
 * moves. Both share one session and one request ticket. Each takes a ticket, shows its progress,
 * waits for the session, searches, and then ends the session and clears its progress. After each
 * wait the ticket is checked again, and a voided request leaves without touching state that may
 * belong to a later one. Leaving the scope cancels whatever runs.
 */
import { showFailToast } from 'vant'
import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { hasSearchLimit } from '@/core/evaluation/analysisRun'
import { type EngineMove, minCandidateDepth } from '@/core/evaluation/engineMoves'
import { listLegalMoves } from '@/core/evaluation/legalMoves'
import type { ScoreType } from '@/core/evaluation/score'
import {
  clampThoroughDepth,
  clampThoroughMaxMoves,
  clampThoroughMovetime,
  DEFAULT_THOROUGH_DEPTH,
} from '@/core/evaluation/thoroughLimits'
import { countMaterial, scoreToWinPercent } from '@/core/evaluation/winPercent'
import { latestOnly } from '@/core/latestOnly'
import { readWhole } from '@/core/numbers'
import { useEngineStore } from '@/engine/engineStore'
import { translate } from '@/locales'
import { useSettingsStore } from '@/stores/settings'
import type { SearchProgress } from '../search/searchProgress'
import { useEngineSearchSession } from '../search/useEngineSearchSession'
import { searchCandidates } from '../thorough/searchCandidates'
import { type CardEvaluation, knownCardBest } from './cardUpdate'
import type { StudyCard } from './studyCard'

/** The one move that the engine is judging. */
export interface EvaluationProgress {
  move: string
  /**
   * Null until the engine reports its first candidate.
   */
  depth: number | null
}

export interface CardAnalysis {
  moves: EngineMove[]
  depth: number
  /**
   * True when the moves were searched less deeply than asked, for instance to 12 where the limit
   * was 16.
   */
  truncated: boolean
  scoreType: ScoreType
}

/** The engine's work on study cards. A newer request or `cancel` voids the one that runs. */
export function useStudyEngine() {
  const store = useEngineStore()
  const { uiSettings } = useSettingsStore()
  const evalProgress = ref<EvaluationProgress | null>(null)
  const thoroughProgress = shallowRef<SearchProgress | null>(null)
  const requests = latestOnly()

  const session = useEngineSearchSession({
    owner: 'study',
    // Serves both kinds of search: only the progress that isn't null takes up the report.
    onCandidate({ move, depth = null }) {
      if (evalProgress.value) evalProgress.value.depth = depth
      showProgress({ move, depth })
    },
  })
  const ready = computed(() => store.isEngineReady && !store.engineGaveUp)
  const busy = session.active

  onScopeDispose(cancel)

  /** Answers no, and why, where the engine has given up: a search would wait for it in vain. */
  function isThere(): boolean {
    if (store.engineGaveUp) showFailToast(translate(store.giveUpText))
    return !store.engineGaveUp
  }

  // The ref is shallow, so the object has to be replaced for watchers to notice. Without a running
  // analysis the report is dropped and doesn't bring the progress back.
  function showProgress(part: Partial<SearchProgress>): void {
    if (thoroughProgress.value) thoroughProgress.value = { ...thoroughProgress.value, ...part }
  }

  // The depth comes from the caller, since a card may bring its own. The time setting is in
  // seconds: 5 becomes 5000.
  function readLimits(depth: number) {
    return {
      depth,
      /** Milliseconds. */
      movetime: clampThoroughMovetime(uiSettings.thoroughMovetime) * 1000,
      nodes: readWhole(uiSettings.thoroughNodes),
    }
  }

  /** What one move of a card leaves to the player who makes it. */
  async function evaluateMove(
    card: StudyCard | null,
    move: string,
  ): Promise<CardEvaluation | null> {
    // While a search is active this answers null at once and leaves that search alone.
    if (!card || card.broken || !move || session.active.value) return null
    const isCurrent = requests.begin()
    const { fen } = card
    // The card's own depth goes before the setting.
    const limits = readLimits(card.thoroughDepth ?? clampThoroughDepth(uiSettings.thoroughDepth))
    // Without any limit the search would never end.
    if (!hasSearchLimit(limits)) limits.depth = DEFAULT_THOROUGH_DEPTH
    evalProgress.value = { move, depth: null }
    await session.awaitPending(session.begin())
    if (!isCurrent()) return null

    // Limited to the one move, so the score is that of the position if this move is played, seen
    // from its mover. A failed search becomes an empty list and ends below as no result.
    const rows = await session
      .run({ fen, ...limits, multiPv: 1, searchMoves: [move] })
      .catch((): EngineMove[] => [])
    // A voided request must not end the session: cancel has done so already, and a later request
    // may hold it by now.
    if (!isCurrent()) return null
    session.end()
    evalProgress.value = null

    const row = rows.find((found) => found.move === move)
    if (!row?.score) {
      // It may have gone away meanwhile.
      isThere()
      return null
    }
    const { score, wdl, depth } = row
    // The material is counted in the position before the move.
    const options = { scoreType: store.scoreType, material: countMaterial(fen) }
    const winPercent = scoreToWinPercent(score, wdl, options)
    return winPercent === null ? null : { move, score, wdl, depth, winPercent }
  }

  /**
   * The good moves of a card. Null when there is no result; undefined when the request was given up, and
   * nobody waits for one.
   */
  async function analyzeCard(card: StudyCard | null): Promise<CardAnalysis | null | undefined> {
    if (!card || card.broken || session.active.value) return null
    const isCurrent = requests.begin()
    const { fen } = card
    const { scoreType } = store
    const limits = readLimits(clampThoroughDepth(uiSettings.thoroughDepth))
    // Has to be set before the search, because showProgress only adds to a progress that exists.
    thoroughProgress.value = { fen, round: 0, move: '', depth: null }
    await session.awaitPending(session.begin())
    if (!isCurrent()) return undefined

    const wish = {
      fen,
      legalMoves: listLegalMoves(fen),
      known: knownCardBest(card, limits.depth),
      ...limits,
      maxMoves: clampThoroughMaxMoves(uiSettings.thoroughMaxMoves),
      scoreType,
    }
    const tools = { search: session.run, isCurrent, onProgress: showProgress }
    const moves = await searchCandidates(wish, tools, 'study thorough analyze failed')
    if (!isCurrent()) return undefined
    session.end()
    thoroughProgress.value = null

    if (moves.length === 0) return null
    // The list is only as reliable as its shallowest move, so that depth is compared with the
    // limit.
    const depth = minCandidateDepth(moves) ?? limits.depth
    return { moves, depth, truncated: depth < limits.depth, scoreType }
  }

  /** Gives the engine back to whoever had it before. */
  function cancel(): void {
    // Voiding the ticket makes the waiting functions return early once their search settles, so
    // they don't clear or end anything a second time.
    requests.cancel()
    session.cancel()
    session.end()
    evalProgress.value = null
    thoroughProgress.value = null
  }

  return {
    ready,
    busy,
    isThere,
    evalProgress,
    thoroughProgress,
    startEngine: () => void store.initEngine(),
    evaluateMove,
    analyzeCard,
    cancel,
  }
}
