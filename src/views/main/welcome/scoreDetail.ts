/*
 * Takes one score out of the engine's rows and puts it into words, as a title and as an
 * explanation. Both texts depend on the side from whose view the score is given.
 */
import type { ThinkingDetailRow } from '@/analysis/thinking/thinkingDetail'
import { mateScoreText, type Translate } from '@/analysis/thinking/mateScoreText'
import type { EngineScore } from '@/core/evaluation/score'
import type { Side } from '@/core/types'

/** The engine's first word about the position, which the guide explains. */
export interface ScoreDetail {
  score: EngineScore
  /** From whose view it is given. */
  side: Side
}

export function scoreDetail(rows: readonly ThinkingDetailRow[]): ScoreDetail | null {
  for (const row of rows) {
    // Engine rows without a score are passed over, so null means that none has one.
    if (row.type === 'engine' && row.score) return { score: row.score, side: row.board_side }
  }
  return null
}

export function scoreTitle({ score, side }: ScoreDetail, t: Translate): string {
  if (score.mate !== undefined) return mateScoreText(score.mate, side, t)
  return `${t(side === 'w' ? 'gui.redScoreShort' : 'gui.blackScoreShort')} ${score.cp}`
}

export function scoreText({ score, side }: ScoreDetail, t: Translate): string {
  const sides = [t('gui.guide.red'), t('gui.guide.black')]
  // The names stand red first; for black a reversed copy makes black own and red other.
  const [own, other] = side === 'w' ? sides : sides.toReversed()
  if (score.mate === undefined) return t('gui.guide.scoreCp', { side: own, other })
  const key = score.mate > 0 ? 'gui.guide.scoreMateWin' : 'gui.guide.scoreMateLose'
  // The key already tells winning from losing, so a mate of -3 gives n as 3.
  return t(key, { side: own, n: Math.abs(score.mate) })
}
