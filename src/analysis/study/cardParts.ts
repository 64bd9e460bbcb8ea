import type { MoveClass } from '@/core/evaluation/moveClass'
import type { Side } from '@/core/types'
import { translate } from '@/locales'
import { roundAfter } from '../moveEntry'
import { kindTitle } from '../review/moveTitle'

/** What is known about the position of a study card. */
interface AskedPosition {
  originPly: number | null
  side: Side | null
  classification: MoveClass | null
}

/** What a card asks, part by part: the round, who is to move, how the move of the game was judged. */
export function cardParts(card: AskedPosition, t = translate): string[] {
  const { side, classification } = card
  return [
    cardRoundText(card, t),
    side ? sideToMoveText(side, t) : '',
    classification ? kindTitle(classification, t).text : '',
  ].filter(Boolean)
}

export function cardRoundText(
  { originPly, side }: Pick<AskedPosition, 'originPly' | 'side'>,
  t = translate,
): string {
  return originPly === null ? '' : t('records.cardRound', { round: roundAfter(originPly, side) })
}

export function sideToMoveText(side: Side, t = translate): string {
  return t(side === 'b' ? 'study.blackToMove' : 'study.redToMove')
}
