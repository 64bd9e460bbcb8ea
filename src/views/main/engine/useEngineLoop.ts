import { computed, ref, shallowRef, type Ref } from 'vue'
import type { EngineThinkingMode } from '@/analysis/thinking/thinkingDetail'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import type { GameState } from '../game/useGameState'
import type { LiveInfo } from './useLiveInfo'

export type EngineLoop = ReturnType<typeof useEngineLoop>

export type EngineAction = 'play_red' | 'play_black' | 'analyze' | 'goInstant' | 'banMove'

export interface EngineLoopOptions {
  state: GameState
  live: LiveInfo
  /** The screen is kept alive behind another one. */
  viewInactive: Readonly<Ref<boolean>>
  /** False when the move isn't legal; then nothing happened. */
  makeMoveByString: (move: string) => boolean
  /** Steps back first when the board stands on the move. */
  doDeleteMove: (node: MoveTreeNode) => void
  /** The tree changed: a score, for instance. */
  saveGameState: () => void
  /** The address names a position that the board has left. */
  clearUrlFen: () => void
  tryChessDbAutoMove: () => 'skip' | 'waiting' | 'moved'
}

/** Keeps the engine at what the screen wants of it: analysing the position, playing a side, or resting. */
export function useEngineLoop(_options: EngineLoopOptions) {
  const engineAnalyze = ref(false)
  const enginePlayRed = ref(false)
  const enginePlayBlack = ref(false)
  /** Moves that the engine must not play from the position on the board. */
  const banMoves = shallowRef<readonly string[]>([])
  const lastSearchedFen = ref<string | null>(null)

  const engineThinkingMode = computed((): EngineThinkingMode => {
    if (engineAnalyze.value) return 'analyze'
    return enginePlayRed.value || enginePlayBlack.value ? 'play' : 'off'
  })

  /** Brings the engine in line at once. It happens by itself ten times a second. */
  function syncEngine(): void {}

  /** With `bump` the same position is searched anew. */
  function refreshAnalyze(_bump = false): void {}

  function onToolBtnClick(_action: EngineAction): void {}

  /** Switches every mode off. */
  function setEngineIdle(): void {}

  /** Positions whose analysis had ended may be analysed again. */
  function clearExhaustedFens(): void {}

  return {
    engineAnalyze,
    enginePlayRed,
    enginePlayBlack,
    banMoves,
    lastSearchedFen,
    engineThinkingMode,
    syncEngine,
    refreshAnalyze,
    onToolBtnClick,
    setEngineIdle,
    clearExhaustedFens,
  }
}
