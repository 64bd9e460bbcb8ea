import type { EngineScore } from '@/core/evaluation/score'
import type { Side } from '@/core/types'
import type { ChessDbResult } from './cloudAnswer'
import { cloudScoreFor, toEngineScore } from './cloudAutoMove'

export type CloudRowTone = 'advantage' | 'disadvantage' | 'mate' | 'mated'

/** A move as the panel lists it. */
export interface CloudPanelRow {
  rank: number
  move: string
  name: string
  tone: CloudRowTone
  /** From the panel's side; null for a draw by the endgame tables and where the database gives none. */
  score: EngineScore | null
  isDraw: boolean
}

/** The moves of an answer, seen from one side. */
export function cloudPanelRows(answer: ChessDbResult, perspective: Side): CloudPanelRow[] {
  const moves = answer.moveList ?? []
  return moves.map((entry, index) => {
    const value = cloudScoreFor(perspective, answer.side, entry)
    const score = toEngineScore(value)
    const isNormal = entry.type === 'normal'
    const isMate = entry.type === 'egtb' && score.mate !== undefined
    const [good, bad] = isNormal
      ? (['advantage', 'disadvantage'] as const)
      : (['mate', 'mated'] as const)
    return {
      rank: index + 1,
      move: entry.move,
      name: entry.chn_move_name,
      tone: value >= 0 ? good : bad,
      score: isNormal ? { cp: value } : isMate ? score : null,
      isDraw: entry.type === 'egtb' && !isMate,
    }
  })
}

/** The key of the text for an answer without moves; null when there is nothing to say. */
export function chessDbStatusKey({
  msg,
  side,
}: Pick<ChessDbResult, 'msg' | 'side'>): string | null {
  const text = {
    '': null,
    offline: 'offline',
    rate_limit: 'rateLimit',
    'invalid board': 'invalidBoard',
    unknown: 'unknown',
    checkmate: side === 'w' ? 'redMated' : 'blackMated',
    stalemate: side === 'w' ? 'redStalemate' : 'blackStalemate',
  }[msg]
  return text && `gui.chessDbStatus.${text}`
}
