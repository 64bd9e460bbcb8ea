/*
 * Holds what the user wants of the engine as three flags, and derives one thinking mode from them,
 * with analysis ahead of play. switchMode toggles a mode and keeps analysis and play from being on
 * together. The other functions clear flags or ask which side the engine moves for.
 */
import { computed, ref } from 'vue'
import type { EngineThinkingMode } from '@/analysis/thinking/thinkingDetail'
import type { Side } from '@/core/types'

export type EngineModes = ReturnType<typeof useEngineModes>

export type EngineMode = 'play_red' | 'play_black' | 'analyze'

/** What the user wants of the engine: analysis, or moves for one side or both. */
export function useEngineModes() {
  const engineAnalyze = ref(false)
  const enginePlayRed = ref(false)
  const enginePlayBlack = ref(false)

  const engineThinkingMode = computed((): EngineThinkingMode => {
    if (engineAnalyze.value) return 'analyze'
    return enginePlayRed.value || enginePlayBlack.value ? 'play' : 'off'
  })

  // Choosing a side toggles that side alone and ends analysis: with red on, 'play_black' leaves
  // red true and turns black on, so the engine plays both. 'analyze' clears both sides.
  function switchMode(mode: EngineMode): void {
    const plays = mode !== 'analyze'
    engineAnalyze.value = !plays && !engineAnalyze.value
    enginePlayRed.value = plays && enginePlayRed.value !== (mode === 'play_red')
    enginePlayBlack.value = plays && enginePlayBlack.value !== (mode === 'play_black')
  }

  function switchModesOff(): void {
    engineAnalyze.value = false
    stopPlaying()
  }

  function stopPlaying(): void {
    enginePlayRed.value = false
    enginePlayBlack.value = false
  }

  function playsFor(side: Side): boolean {
    return side === 'w' ? enginePlayRed.value : enginePlayBlack.value
  }

  /** Somebody plays against the engine. */
  function playsOneSide(): boolean {
    return enginePlayRed.value !== enginePlayBlack.value
  }

  return {
    engineAnalyze,
    enginePlayRed,
    enginePlayBlack,
    engineThinkingMode,
    switchMode,
    switchModesOff,
    stopPlaying,
    playsFor,
    playsOneSide,
  }
}
