/*
 * Turns an evaluation for the side to move into red's share of a bar and the words beside it.
 * scoreInfoWinPercent picks the first known source of a percentage, evalBarReading turns it to
 * red's view and sorts it into a tier, and evalBarText translates that reading. Without a usable
 * number the reading is null and the text is empty.
 */
import { isFiniteNumber } from '@/core/numbers'
import type { LooseScore } from '@/core/evaluation/score'
import {
  capWinPercent,
  cpToWinPercent,
  MAX_WIN_PERCENT,
  wdlToWinPercent,
} from '@/core/evaluation/winPercent'
import type { Side } from '@/core/types'
import { translate } from '@/locales'

/** How far red's win percentage is from 50 at least, the strongest first. */
export const EVAL_BAR_TIERS = [
  { tier: 'winning', edge: 40 },
  { tier: 'large', edge: 25 },
  { tier: 'clear', edge: 14 },
  { tier: 'slight', edge: 5 },
] as const

type AdvantageTier = (typeof EVAL_BAR_TIERS)[number]['tier']

/** An evaluation for the side to move: a live line, or the record of a position. */
export interface BarScore {
  score?: LooseScore | null
  wdl?: readonly number[] | null
  winPercent?: number | null
}

export type EvalBarReading =
  | { tier: 'even'; favored: null; redPercent: number; value: '' }
  | {
      tier: AdvantageTier | 'mate'
      favored: 'red' | 'black'
      /** 0 to 100, not rounded. */
      redPercent: number
      /** Moves to mate, or whole centipawns; empty when only the chances are known. */
      value: string
    }

/** The capped win percentage of the side to move. */
export function scoreInfoWinPercent(scoreInfo: BarScore | null | undefined): number | null {
  if (!scoreInfo) return null
  const { score, wdl, winPercent } = scoreInfo
  // Known chances go before the score, and a given percentage before wdl.
  const known = isFiniteNumber(winPercent) ? winPercent : wdlToWinPercent(wdl)
  if (known !== null) return capWinPercent(known)
  // A mate of 0 means the side to move is mated already, so it counts as lost.
  if (isFiniteNumber(score?.mate)) return score.mate > 0 ? MAX_WIN_PERCENT : 100 - MAX_WIN_PERCENT
  return isFiniteNumber(score?.cp) ? capWinPercent(cpToWinPercent(score.cp)) : null
}

export function evalBarReading(
  scoreInfo: BarScore | null | undefined,
  sideToMove: Side,
): EvalBarReading | null {
  const winPercent = scoreInfoWinPercent(scoreInfo)
  if (winPercent === null) return null

  const isRedToMove = sideToMove !== 'b'
  const redPercent = isRedToMove ? winPercent : 100 - winPercent
  const { mate, cp } = scoreInfo?.score ?? {}
  // 0 isn't taken here, as there are no moves to count: for red to move it falls through at 2.45
  // percent, 47.55 from the middle, and ends as winning for black.
  if (mate) {
    const favored = mate > 0 === isRedToMove ? 'red' : 'black'
    return { tier: 'mate', favored, redPercent, value: String(Math.abs(mate)) }
  }

  const distance = Math.abs(redPercent - 50)
  // The first match is the strongest, because the tiers go from wide to narrow: 60 percent is 10
  // away and gives slight, 52 gives none.
  const tier = EVAL_BAR_TIERS.find(({ edge }) => distance >= edge)?.tier
  if (!tier) return { tier: 'even', favored: null, redPercent, value: '' }
  const favored = redPercent > 50 ? 'red' : 'black'
  const value = isFiniteNumber(cp) ? String(Math.abs(Math.round(cp))) : ''
  return { tier, favored, redPercent, value }
}

export function evalBarText(reading: EvalBarReading | null | undefined): string {
  if (!reading) return ''
  const { tier, favored, value } = reading
  if (tier === 'even') return translate('gui.evalBar.even')
  const side = translate(`gui.evalBar.${favored}`)
  if (tier === 'mate') return translate('gui.evalBar.mate', { side, n: value })
  // An empty value would leave a space at the end.
  return `${translate(`gui.evalBar.${tier}`, { side })} ${value}`.trimEnd()
}
