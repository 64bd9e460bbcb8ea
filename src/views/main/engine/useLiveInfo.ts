import { shallowRef } from 'vue'
import type { ThinkingDetailRow, ThinkingGroup } from '@/analysis/thinking/thinkingDetail'
import type { HintMoves } from '@/board/boardMarks'
import type { EngineMove } from '@/core/evaluation/engineMoves'
import type { EngineScore } from '@/core/evaluation/score'
import type { GameState } from '../game/useGameState'

export type LiveInfo = ReturnType<typeof useLiveInfo>

export interface LiveInfoOptions {
  state: GameState
}

export interface LiveScore {
  depth?: number
  nodes?: number
  score?: EngineScore
}

/** What the engine says about the position on the board while it thinks. */
export function useLiveInfo(_options: LiveInfoOptions) {
  /** Newest group first. */
  const thinkingDetail = shallowRef<readonly ThinkingGroup[]>([])
  /** By the number of the engine's line, from 1, as the three below. */
  const bestmoveHint = shallowRef<HintMoves>({})
  const ponderHint = shallowRef<HintMoves>({})
  const currentScore = shallowRef<Readonly<Record<string, LiveScore>>>({})
  const liveMultiPvScores = shallowRef<Readonly<Record<string, EngineMove>>>({})

  /** Puts what is waiting on the screen, without the usual pause. */
  function flushLiveInfoNow(): void {}

  /** Drops what is waiting for the screen; scores still reach the tree. */
  function discardLiveInfo(): void {}

  /** Takes the engine's arrows and scores off the screen. */
  function clearHint(): void {}

  /** Forgets the list of what the engine thought as well. */
  function clearThinking(): void {}

  /** Puts a move that wasn't searched on top of the list. */
  function showThinkingRow(_row: ThinkingDetailRow): void {}

  /** Writes waiting scores to the tree. */
  function applyPendingScoreWrites(): void {}

  return {
    thinkingDetail,
    bestmoveHint,
    ponderHint,
    currentScore,
    liveMultiPvScores,
    flushLiveInfoNow,
    discardLiveInfo,
    clearHint,
    clearThinking,
    showThinkingRow,
    applyPendingScoreWrites,
  }
}
