import type { MoveClass } from '@/core/evaluation/moveClass'
import type { SpecialReview } from '@/core/evaluation/nodeAnalysis'

export type MoveGlyph =
  | 'brilliant'
  | 'great'
  | 'best'
  | 'excellent'
  | 'good'
  | 'inaccuracy'
  | 'mistake'
  | 'miss'
  | 'blunder'

export interface MoveClassStyle {
  glyph: MoveGlyph
  /** For places that show text only. */
  symbol: string
  color: string
}

const MISS: MoveClassStyle = { glyph: 'miss', symbol: '×', color: '#ff7769' }

/** How the quality of a move looks wherever it is shown. */
export const MOVE_CLASS_STYLES: Readonly<
  Record<MoveClass | SpecialReview['kind'], MoveClassStyle>
> = Object.freeze({
  brilliant: { glyph: 'brilliant', symbol: '!!', color: '#26c2a3' },
  great: { glyph: 'great', symbol: '!', color: '#749bbf' },
  best: { glyph: 'best', symbol: '★', color: '#81b64c' },
  excellent: { glyph: 'excellent', symbol: '👍', color: '#81b64c' },
  good: { glyph: 'good', symbol: '✓', color: '#95b776' },
  inaccuracy: { glyph: 'inaccuracy', symbol: '?!', color: '#f7c631' },
  mistake: { glyph: 'mistake', symbol: '?', color: '#ffa459' },
  miss: MISS,
  missed_win: MISS,
  blunder: { glyph: 'blunder', symbol: '??', color: '#fa412d' },
})

/** Names of the special verdicts among the messages of `gui.moveReview`. */
export const SPECIAL_REVIEW_LABEL_KEYS = Object.freeze({
  brilliant: 'classBrilliant',
  great: 'classGreat',
  miss: 'missedOpportunity',
} as const satisfies Record<SpecialReview['kind'], string>)

/** The badge at a piece's shoulder, in piece widths: how far right and up of its centre, and how large. */
export const MOVE_CLASS_BADGE_GEOMETRY = Object.freeze({ offset: 0.4, radius: 0.22 })

export function getMoveClassStyle(kind: string | null | undefined): MoveClassStyle | null {
  return isStyledKind(kind) ? MOVE_CLASS_STYLES[kind] : null
}

export function getMoveClassGlyph(kind: string | null | undefined): MoveGlyph | null {
  return getMoveClassStyle(kind)?.glyph ?? null
}

/** Stored games may name any kind, also one that every object has, such as "constructor". */
function isStyledKind(kind: string | null | undefined): kind is keyof typeof MOVE_CLASS_STYLES {
  return typeof kind === 'string' && Object.hasOwn(MOVE_CLASS_STYLES, kind)
}
