import { storeToRefs } from 'pinia'
import { type Ref, ref } from 'vue'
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
  /** The position whose analysis came to its end, until the board leaves it. */
  let endedFen: string | null = null
  /** Where a move is wanted at once, whoever is to play it. */
  let instantFen: string | null = null
  let searchEpoch = 0

  /** Null for no search. */
  function desiredSearch(): SearchRequest | null {
    const fen = state.fenWithMove.value
    const isResting = viewInactive.value || modes.engineThinkingMode.value === 'off'
    if (isResting || fen !== instantFen) instantFen = null
    if (fen !== endedFen) endedFen = null
    if (isResting) return null
    const isMoveWanted = instantFen !== null || modes.playsFor(game.turn)
    if (!isMoveWanted && !modes.engineAnalyze.value) return null
    obstacle.value = findObstacle(fen, isMoveWanted)
    if (obstacle.value !== null) return null
    if (isMoveWanted) return moveRequest(fen)
    return endedFen === null ? analysisRequest(fen) : null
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
  function noteEnd({ fen, apply }: SearchRequest, hasMoves: boolean): void {
    instantFen = null
    if (!hasMoves) exhaustedFens.add(fen)
    else if (!apply) endedFen = fen
  }

  /** Positions whose analysis had ended may be analysed again. */
  function clearExhaustedFens(): void {
    exhaustedFens.clear()
    endedFen = null
  }

  return {
    obstacle,
    desiredSearch,
    noteEnd,
    clearExhaustedFens,
    forgetUnsupported,
    /** Makes the same search another one, so that it begins anew. */
    renewSearch: () => (searchEpoch += 1),
    wantMoveNow: () => (instantFen = state.fenWithMove.value),
    isMoveWantedNow: () => instantFen !== null,
  }
}
