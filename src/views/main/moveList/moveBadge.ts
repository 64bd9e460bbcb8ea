import type { MoveEntry } from '@/analysis/moveEntry'
import type { BadgeKind } from '@/analysis/review/moveQuality'

/** How the lists name and colour the quality of a move; null without a badge. */
export interface MoveBadges {
  badgeKind: (move: MoveEntry) => BadgeKind | null
  badgeText: (kind: string | null) => string
  badgeColor?: (move: MoveEntry) => string | null
}

export function badgeOf({ badgeKind, badgeText, badgeColor }: MoveBadges, move: MoveEntry) {
  const kind = badgeKind(move)
  return { badgeKind: kind, badgeText: badgeText(kind), badgeColor: badgeColor?.(move) ?? null }
}
