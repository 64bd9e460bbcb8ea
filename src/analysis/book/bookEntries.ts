import { isMoveText } from '@/core/board/moves'
import type { LooseScore } from '@/core/evaluation/score'
import { isFiniteNumber } from '@/core/numbers'
import type { Side } from '@/core/types'
import type { BookAnswer } from '@/services/platform/openingBook'

const MATE_SCORE = 30_000

/** The best lines of the engine for a position, best first. */
export interface BookEngineLine extends ScoreView {
  move: string
  score?: LooseScore | null
}

export interface BookMoveChoice {
  move: string
  /** It was played in the game, or the engine suggests it. */
  from: 'list' | 'engine'
}

/** What the form for a book's move begins with. */
export interface BookEntryDraft {
  move: string
  score: number
  memo: string
  existing: boolean
  valid: boolean
}

/** The moves that are likely to be added to a book, each once. */
export function bookMoveChoices(
  nextMoves: readonly string[],
  engineLines: readonly BookEngineLine[],
): BookMoveChoice[] {
  const choices = new Map<string, BookMoveChoice>()
  for (const move of nextMoves) choices.set(move, { move, from: 'list' })
  for (const { move } of engineLines) {
    if (!choices.has(move)) choices.set(move, { move, from: 'engine' })
  }
  return [...choices.values()].filter(({ move }) => isMoveText(move))
}

export function bookEntryDraft(
  move: string,
  answer: BookAnswer | null,
  engineLines: readonly BookEngineLine[],
): BookEntryDraft {
  const known = [...(answer?.moves ?? []), ...(answer?.disabled ?? [])]
  const own = known.find((entry) => entry.move === move)?.own
  if (own) {
    const score = Number.isFinite(own.score) ? own.score : 0
    return { move, score, memo: own.memo, existing: true, valid: own.valid !== false }
  }
  const line = engineLines.find((one) => one.move === move && one.score)
  const scored = line ?? engineLines.find((one) => one.score)
  return {
    move,
    score: bookScoreFromEngine(scored?.score, scored) ?? 0,
    memo: '',
    existing: false,
    valid: true,
  }
}

interface ScoreView {
  /** Whose view the score is from. */
  perspective?: Side | 'mover'
  mover?: Side
}

/** Mates stand at the ends of the scale, the nearest one outermost. */
export function bookScoreFromEngine(
  score: LooseScore | null | undefined,
  { perspective = 'mover', mover }: ScoreView = {},
): number | null {
  const { cp, mate } = score ?? {}
  let value: number
  if (isFiniteNumber(mate)) value = mate > 0 ? MATE_SCORE - mate : -MATE_SCORE - mate
  else if (isFiniteNumber(cp)) value = Math.round(cp)
  else return null
  // Subtracting keeps 0 from becoming -0.
  return perspective === 'mover' || perspective === mover ? value : 0 - value
}
