import type { Side } from '@/core/types'
import type { MoveEntry } from '../moveEntry'
import { scoreInfoWinPercent } from '../thinking/evalBar'

export interface ScoreGraphPoint {
  /** Its place in the line. */
  index: number
  moveId: string
  round: number
  side: MoveEntry['side']
  /** 0 to 100, for the side that is drawn upwards. */
  winPercent: number
  analyzed: boolean
}

/** A move without a score stands where the last one with a score did; at 50 before the first. */
export function graphPoints(moveList: readonly MoveEntry[], perspective: Side): ScoreGraphPoint[] {
  let winPercent = 50
  return moveList.map(({ moveId, id, side, scoreInfo }, index) => {
    const opponent = scoreInfoWinPercent(scoreInfo)
    if (opponent !== null) winPercent = side === perspective ? 100 - opponent : opponent
    return { index, moveId, round: id, side, winPercent, analyzed: opponent !== null }
  })
}

export function graphAnalyzedCount(moveList: readonly MoveEntry[]): number {
  return moveList.filter(({ scoreInfo }) => scoreInfoWinPercent(scoreInfo) !== null).length
}
