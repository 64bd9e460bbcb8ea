/*
 * Turns the verdict on a move into a translated word and a colour: `moveTitle` picks the kind, and
 * `kindTitle` looks up its label key and its style.
 */
import {
  getMoveClassStyle,
  MOVE_CLASS_STYLES,
  SPECIAL_REVIEW_LABEL_KEYS,
} from '@/board/quality/moveClassStyle'
import { translate } from '@/locales'
import { type JudgedMove, MATE_DELAYED_COLOR, MATE_DELAYED_KIND } from './moveQuality'

/** What is said of a move in a word, in the colour of its mark. */
export interface MoveTitle {
  text: string
  color: string
}

export type TitledKind = keyof typeof MOVE_CLASS_STYLES | typeof MATE_DELAYED_KIND

/**
 * The `satisfies` clause makes the type check fail when a kind has no label.
 */
const LABEL_KEYS = {
  ...SPECIAL_REVIEW_LABEL_KEYS,
  best: 'classBest',
  excellent: 'classExcellent',
  good: 'classGood',
  inaccuracy: 'classInaccuracy',
  mistake: 'classMistake',
  blunder: 'classBlunder',
  missed_win: 'classMissedWin',
  [MATE_DELAYED_KIND]: 'classMateDelayed',
} as const satisfies Record<TitledKind, string>

export function kindTitle(kind: TitledKind, t = translate): MoveTitle {
  return {
    text: t(`gui.moveReview.${LABEL_KEYS[kind]}`),
    color: getMoveClassStyle(kind)?.color ?? MATE_DELAYED_COLOR,
  }
}

/** A good move needs no word. */
export function moveTitle({ specialReview, classification }: JudgedMove): MoveTitle | null {
  // A special review goes before the class, so a brilliant move that is classed as good still gets
  // a title.
  const kind = specialReview?.kind ?? classification
  return kind && kind !== 'good' ? kindTitle(kind) : null
}
