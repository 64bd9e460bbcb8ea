import { buildMoveTable } from '@/analysis/linePreview/moveTable'
import type { MoveEntry } from '@/analysis/moveEntry'

/** A row of the two-column list. */
export interface MoveRound {
  id: number
  red: MoveEntry | null
  black: MoveEntry | null
}

/**
 * Rounds are numbered by their place: a game that Black starts has half a round first. Those with the moves that they
 * had `before` stay the same objects, so that a new score draws its own block anew and not the list.
 */
export function moveRounds(
  moves: readonly MoveEntry[],
  before: readonly MoveRound[] = [],
): MoveRound[] {
  const sides = moves.map(({ side }) => (side === 'b' ? 'black' : 'red'))
  const entryAt = (place: number | null) => (place === null ? null : moves[place])
  return buildMoveTable(sides).map(({ number, red, black }, i) => {
    const round = { id: number, red: entryAt(red), black: entryAt(black) }
    const old = before.at(i)
    return old?.red === round.red && old.black === round.black ? old : round
  })
}
