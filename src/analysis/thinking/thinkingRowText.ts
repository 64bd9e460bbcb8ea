import type { EngineScore } from '@/core/evaluation/score'
import type { Side } from '@/core/types'
import { translate } from '@/locales'
import { mateScoreText } from './mateScoreText'
import type { EngineThinkingRow, ThinkingDetailRow } from './thinkingDetail'

export interface PvPart {
  name: string
  side: Side
}

/** The class that colours a score. Both the score and the class are of the side at the bottom. */
export function colorClass(score: EngineScore | null | undefined) {
  if (!score) return ''
  if (score.mate !== undefined) return score.mate > 0 ? 'mate' : 'mated'
  return score.cp >= 0 ? 'advantage' : 'disadvantage'
}

export function valueText(score: EngineScore | null | undefined, side: Side): string {
  if (!score) return ''
  return score.mate === undefined ? String(score.cp) : mateScoreText(score.mate, side, translate)
}

/** What stands before a score. The text of a mate names its side itself. */
export function scoreLabel(score: EngineScore | null | undefined, side: Side): string {
  if (score?.cp === undefined) return ''
  return translate(side === 'w' ? 'gui.redScoreShort' : 'gui.blackScoreShort')
}

/** The named moves of a line, each with the side that plays it. */
export function pvParts({ pvChn, move_side }: ThinkingDetailRow): PvPart[] {
  const other = move_side === 'w' ? 'b' : 'w'
  const names = pvChn?.split(' ').filter(Boolean) ?? []
  return names.map((name, index) => ({ name, side: index % 2 === 0 ? move_side : other }))
}

/** Depth, time and speed of the search, as far as the engine told them. */
export function searchStats({ depth, time, nps }: EngineThinkingRow) {
  return {
    depth: depth === undefined ? '' : `D${depth}`,
    time: time === undefined ? '' : `${(time / 1000).toFixed(1)}s`,
    speed: nps === undefined ? '' : `${(nps / 1000).toFixed(0)}K`,
  }
}
