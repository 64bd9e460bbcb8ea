import type { MoveClass } from '@/core/evaluation/moveClass'
import type { Side } from '@/core/types'
import { translate } from '@/locales'
import { roundNumber } from '../moveEntry'
import { kindTitle } from '../review/moveTitle'

/** What is known about the position of a study card. */
interface AskedPosition {
  originPly: number | null
  side: Side | null
  classification: MoveClass | null
}

/** What a card asks, part by part: the round, who is to move, how the move of the game was judged. */
export function cardParts(card: AskedPosition, t = translate): string[] {
  const { originPly, side, classification } = card
  return [
    originPly === null ? '' : cardRoundText(originPly, t),
    side ? sideToMoveText(side, t) : '',
    classification ? kindTitle(classification, t).text : '',
  ].filter(Boolean)
}

export function cardRoundText(originPly: number, t = translate): string {
  return t('records.cardRound', { round: roundNumber(originPly, '') })
}

export function sideToMoveText(side: Side, t = translate): string {
  return t(side === 'b' ? 'study.blackToMove' : 'study.redToMove')
}
