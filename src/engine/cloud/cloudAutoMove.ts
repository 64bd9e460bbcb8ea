import { mayBeTablebaseFen } from '@/core/board/position'
import type { EngineScore } from '@/core/evaluation/score'
import type { Side } from '@/core/types'
import type { ThinkingSettings } from '@/stores/settings/defaults'
import type { ChessDbResult, CloudMove } from './cloudAnswer'

/** Endgame tables count the moves to mate down from here. */
const MATE_SCORE = 30_000
const LOWEST_MATE_SCORE = 20_000

type CloudSettings = ThinkingSettings['chessdb']

/** Whether the database may choose a move in this position at all. */
export function mayPlayCloudMove(settings: CloudSettings, fen: string, plies: number): boolean {
  if (!settings.auto_move) return false
  const isOpening = plies < settings.disable_ply
  return isOpening || (settings.always_use_egtb && mayBeTablebaseFen(fen))
}

/** The best move that the user hasn't banned, unless it is one that only counts in the opening. */
export function chooseCloudMove(
  answer: ChessDbResult,
  settings: CloudSettings,
  plies: number,
  banned: readonly string[],
): CloudMove | null {
  const best = answer.moveList?.find(({ move }) => !banned.includes(move))
  if (!best) return null
  const isFromTable = best.type === 'egtb' && settings.always_use_egtb
  return plies < settings.disable_ply || isFromTable ? best : null
}

/** The database's score, for a side's view of a position in which `turn` is to move. */
export function cloudScoreFor(side: Side, turn: Side, { score }: Pick<CloudMove, 'score'>): number {
  // Subtracting keeps 0 from becoming -0.
  return side === turn ? score : 0 - score
}

export function toEngineScore(score: number): EngineScore {
  if (score > LOWEST_MATE_SCORE) return { mate: MATE_SCORE - score }
  if (score < -LOWEST_MATE_SCORE) return { mate: -MATE_SCORE - score }
  return { cp: score }
}
