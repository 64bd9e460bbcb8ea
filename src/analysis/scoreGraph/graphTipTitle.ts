/*
 * Finds the short verdict and its colour for a judged move. A special review goes before the
 * ordinary classification, for the word as well as for the colour, so that the two can't disagree.
 */
import { MOVE_CLASS_STYLES, SPECIAL_REVIEW_LABEL_KEYS } from '@/board/quality/moveClassStyle'
import type { MoveClass } from '@/core/evaluation/moveClass'
import { translate } from '@/locales'
import type { JudgedMove } from '../review/moveQuality'

export interface TipTitle {
  text: string
  color: string
}

/** A good move needs no word. */
const CLASS_LABEL_KEYS: Readonly<Partial<Record<MoveClass, string>>> = {
  best: 'classBest',
  excellent: 'classExcellent',
  inaccuracy: 'classInaccuracy',
  mistake: 'classMistake',
  blunder: 'classBlunder',
  missed_win: 'classMissedWin',
}

/** What is said of a move in a word. */
export function graphTipTitle({ specialReview, classification }: JudgedMove): TipTitle | null {
  const kind = specialReview?.kind ?? classification
  const key = specialReview
    ? SPECIAL_REVIEW_LABEL_KEYS[specialReview.kind]
    : classification && CLASS_LABEL_KEYS[classification]
  // Without a verdict, or with a class that has no entry in `CLASS_LABEL_KEYS`, there is no title
  // at all.
  if (!kind || !key) return null
  return { text: translate(`gui.moveReview.${key}`), color: MOVE_CLASS_STYLES[kind].color }
}
