import {
  getMoveClassStyle,
  MOVE_CLASS_STYLES,
  type MoveClassStyle,
} from '@/board/quality/moveClassStyle'
import type { MoveClass } from '@/core/evaluation/moveClass'
import type { NodeAnalysis, SpecialReview } from '@/core/evaluation/nodeAnalysis'
import { translate } from '@/locales'

/** Stands for a move that still mates, but later than it could. */
export const MATE_DELAYED_KIND = 'mate_delayed'
export const MATE_DELAYED_COLOR = '#7a9cc6'

/** Classes of bad moves, the slightest first. */
export const PROBLEM_CLASSES = ['inaccuracy', 'mistake', 'blunder', 'missed_win'] as const
type ProblemClass = (typeof PROBLEM_CLASSES)[number]

export type BadgeKind = SpecialReview['kind'] | ProblemClass | typeof MATE_DELAYED_KIND

/** A node of the tree, or its entry in a move list. */
export type JudgedMove = Pick<NodeAnalysis, 'classification' | 'mateDelayed' | 'specialReview'>

function problemClassOf(classification: MoveClass | null): ProblemClass | null {
  return PROBLEM_CLASSES.find((problem) => problem === classification) ?? null
}

export function isBadMove({ classification }: JudgedMove): boolean {
  return problemClassOf(classification) !== null
}

/** What is worth a mark beside a move; a good move without more to say has none. */
export function badgeKindOf(move: JudgedMove): BadgeKind | null {
  const { specialReview, classification, mateDelayed } = move
  return (
    specialReview?.kind ??
    problemClassOf(classification) ??
    (mateDelayed ? MATE_DELAYED_KIND : null)
  )
}

export function qualityBadgeText(kind: string | null): string {
  if (kind === MATE_DELAYED_KIND) return translate('gui.qualityBadge.mateDelayed')
  return getMoveClassStyle(kind)?.symbol ?? ''
}

export function qualityBadgeColor(move: JudgedMove): MoveClassStyle['color'] | null {
  const kind = badgeKindOf(move)
  return kind === null || kind === MATE_DELAYED_KIND ? null : MOVE_CLASS_STYLES[kind].color
}
