import { computed, shallowRef, watch } from 'vue'
import { START_MOVE_ID } from '@/analysis/moveEntry'
import { type EvalBarReading, evalBarReading } from '@/analysis/thinking/evalBar'
import { fenToTurn } from '@/core/board/position'
import type { EngineLoop } from '../engine/useEngineLoop'
import type { LiveInfo } from '../engine/useLiveInfo'
import type { GameState } from '../game/useGameState'

export interface EvalBarOptions {
  state: GameState
  live: Pick<LiveInfo, 'liveMultiPvScores'>
  loop: Pick<EngineLoop, 'engineThinkingMode' | 'lastSearchedFen' | 'obstacle' | 'banMoves'>
}

/** Who is ahead in the shown position. While the engine gets going, the last answer stays. */
export function useEvalBar({ state, live, loop }: EvalBarOptions) {
  const held = shallowRef<EvalBarReading | null>(null)
  const root = state.ofTree(() => state.game.moveTree.getRoot())
  const isAnswerDue = computed(
    () => loop.engineThinkingMode.value !== 'off' && loop.obstacle.value === null,
  )

  /** Nobody searches a position without a legal move, and who is to move there has lost. */
  const lostScore = state.ofTree(() => {
    const { board, turn, isStalemated } = state.game
    return isStalemated(board, turn) ? { score: { mate: 0 } } : null
  })

  const liveScore = computed(() => {
    const isAbout = loop.lastSearchedFen.value === state.fenWithMove.value
    // Without the banned moves the best line doesn't tell what the position is worth.
    const isWhole = loop.banMoves.value.length === 0
    const line = isAbout && isWhole ? live.liveMultiPvScores.value[1] : null
    return line?.score ? { score: line.score, wdl: line.wdl ?? undefined } : null
  })

  const reading = computed(() => {
    const shown =
      state.currentMoveId.value === START_MOVE_ID
        ? state.startScore.value
        : state.movePairList.value.find(({ moveId }) => moveId === state.currentMoveId.value)
    if (!shown) return null
    const score = lostScore.value ?? liveScore.value ?? shown.scoreInfo
    return evalBarReading(score, fenToTurn(shown.fen ?? ''))
  })

  /** A search may have its last word and the move that ends it in one moment. */
  const readingBefore = state.ofTree(() => {
    const { parent, side } = state.game.moveTree
    return parent && side ? evalBarReading(parent.scoreInfo, side) : null
  })

  watch(
    [reading, root, isAnswerDue, readingBefore],
    ([now, game, isDue, before], [, gameBefore]) => {
      if (now || !isDue || game !== gameBefore) held.value = now
      else if (before) held.value = before
    },
  )

  return { evalBarShown: computed(() => reading.value ?? held.value) }
}
