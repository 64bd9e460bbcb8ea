/** From no loss to the greatest; "missed_win" is a forced mate let go. */
const MOVE_CLASSES = [
  'best',
  'excellent',
  'good',
  'inaccuracy',
  'mistake',
  'blunder',
  'missed_win',
] as const
export type MoveClass = (typeof MOVE_CLASSES)[number]

/** The class that a stored value names, if any. */
export function readMoveClass(value: unknown): MoveClass | null {
  return MOVE_CLASSES.find((moveClass) => moveClass === value) ?? null
}

/** How much of the win percentage a move of each class may lose. */
export const CLASSIFICATION_THRESHOLDS = {
  best: 0.5,
  excellent: 2,
  good: 5,
  inaccuracy: 10,
  mistake: 20,
} as const

/** What a player who let a forced mate go must still have for a milder class. */
export const MATE_LOST_THRESHOLDS = { inaccuracy: 99.5, mistake: 97 } as const

interface ClassifyOptions {
  isBestMove?: boolean
  /** The mover had a forced mate and has none any more. */
  mateLost?: boolean
  afterWinUncapped?: number | null
}

/** Grades a move by the mover's capped win percentages before and after it. */
export function classifyMove(
  before: number | null,
  after: number | null,
  { isBestMove = false, mateLost = false, afterWinUncapped = null }: ClassifyOptions = {},
): MoveClass | null {
  if (before === null || after === null) return null
  if (mateLost) return classifyLostMate(afterWinUncapped ?? after)

  const drop = before - after
  if (isBestMove || drop <= CLASSIFICATION_THRESHOLDS.best) return 'best'
  if (drop <= CLASSIFICATION_THRESHOLDS.excellent) return 'excellent'
  if (drop < CLASSIFICATION_THRESHOLDS.good) return 'good'
  if (drop < CLASSIFICATION_THRESHOLDS.inaccuracy) return 'inaccuracy'
  if (drop < CLASSIFICATION_THRESHOLDS.mistake) return 'mistake'
  return 'blunder'
}

function classifyLostMate(winPercent: number): MoveClass {
  if (winPercent >= MATE_LOST_THRESHOLDS.inaccuracy) return 'inaccuracy'
  if (winPercent >= MATE_LOST_THRESHOLDS.mistake) return 'mistake'
  return 'missed_win'
}
