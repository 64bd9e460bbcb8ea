import { storeToRefs } from 'pinia'
import { type Ref, ref, watch } from 'vue'
import { useEngineStore } from '@/engine/engineStore'
import type { SearchRequest } from '@/engine/host/searchJob'
import { translate } from '@/locales'
import { useSettingsStore } from '@/stores/settings'
import type { GameState } from '../game/useGameState'
import { describeEnd } from './describeEnd'
import type { EngineModes } from './useEngineModes'
import { useEngineSupport } from './useEngineSupport'

const NO_LIMIT = -1

export interface DesiredSearchOptions {
  state: GameState
  modes: EngineModes
  /** The only moves to consider in the position on the board; null for all. */
  searchMoves: Readonly<Ref<string[] | null>>
  viewInactive: Readonly<Ref<boolean>>
}

/** Reads off the game and the modes which search the screen wants. */
export function useDesiredSearch(options: DesiredSearchOptions) {
  const { state, modes, searchMoves, viewInactive } = options
  const { game } = state
  const { thinkingSettings } = useSettingsStore()
  const { engine } = storeToRefs(useEngineStore())
  const { notifyEngineUnsupported, forgetUnsupported } = useEngineSupport(game)

  /** Why the position on the board isn't searched, in the user's words; null when it is. */
  const obstacle = ref<string | null>(null)
  /** Positions without a legal move. */
  const exhaustedFens = new Set<string>()
  /** The analysis of the position on the board came to its end. */
  let hasEnded = false
  /** A move is wanted at once, whoever is to play it. */
  let isInstant = false
  let searchEpoch = 0
  /** Where the engine is to move although the game has gone on from there. */
  let toAnswer = game.moveTree

  watch(state.playedMoves, wantAnswer, { flush: 'sync' })
  // At once, since the engine hears of it later: who has left a position and is back by then has it searched anew.
  watch(state.fenWithMove, leavePosition, { flush: 'sync' })

  function leavePosition(): void {
    isInstant = hasEnded = false
    renewSearch()
  }

  /** Makes the same search another one, so that it begins anew. */
  function renewSearch(): void {
    searchEpoch += 1
  }

  function wantAnswer(): void {
    toAnswer = game.moveTree
  }

  /** Whoever goes back through a game against the engine looks at it, and would lose it to each new answer. */
  function isLookingBack(): boolean {
    const isAnswered = game.moveTree.next.length > 0 && game.moveTree !== toAnswer
    return isAnswered && !isBeforeFirstMove() && modes.playsOneSide() && modes.playsFor(game.turn)
  }

  /** Nothing of the user's is in the game yet, nor a move to go back to. */
  function isBeforeFirstMove(): boolean {
    const { parent, next } = game.moveTree
    return !parent && next.every((move) => move.next.length === 0 && !move.comment)
  }

  /** Null for no search. */
  function desiredSearch(): SearchRequest | null {
    const fen = state.fenWithMove.value
    const isResting = viewInactive.value || modes.engineThinkingMode.value === 'off'
    if (isResting) isInstant = false
    const isMoveWanted = isInstant || (modes.playsFor(game.turn) && !isLookingBack())
    if (isResting || (!isMoveWanted && !modes.engineAnalyze.value)) {
      obstacle.value = null
      return null
    }
    obstacle.value = findObstacle(fen, isMoveWanted)
    if (obstacle.value !== null) return null
    if (isMoveWanted) return moveRequest(fen)
    return hasEnded ? null : analysisRequest(fen)
  }

  function findObstacle(fen: string, isMoveWanted: boolean): string | null {
    if (engine.value?.refuses(fen)) return translate('gui.enginePositionRejected')
    if (isMoveWanted || !exhaustedFens.has(fen)) return notifyEngineUnsupported()
    return describeEnd(game) ?? translate('gui.noAnalyzeResult')
  }

  function moveRequest(fen: string): SearchRequest {
    const { movetime, depth } = thinkingSettings
    return { ...searchOf(fen), movetime: movetime * 1000, depth, infinite: false, apply: true }
  }

  function analysisRequest(fen: string): SearchRequest {
    const limits = { movetime: NO_LIMIT, depth: NO_LIMIT }
    return { ...searchOf(fen), ...limits, infinite: true, apply: false }
  }

  function searchOf(fen: string) {
    return { fen, nodes: NO_LIMIT, searchMoves: searchMoves.value, epoch: searchEpoch }
  }

  /** A search has ended by itself, and with it the wish for it. */
  function noteEnd({ fen, apply, epoch }: SearchRequest, hasMoves: boolean): void {
    isInstant = false
    if (!hasMoves) exhaustedFens.add(fen)
    else if (!apply && epoch === searchEpoch) hasEnded = true
  }

  /** Positions whose analysis had ended may be analysed again. */
  function clearExhaustedFens(): void {
    exhaustedFens.clear()
    hasEnded = false
  }

  return {
    obstacle,
    desiredSearch,
    noteEnd,
    clearExhaustedFens,
    forgetUnsupported,
    renewSearch,
    wantAnswer,
    isLookingBack,
    wantMoveNow: () => (isInstant = true),
    isMoveWantedNow: () => isInstant,
  }
}
