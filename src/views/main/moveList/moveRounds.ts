import { buildMoveTable } from '@/analysis/linePreview/moveTable'
import type { MoveEntry } from '@/analysis/moveEntry'

/** A row of the two-column list. */
export interface MoveRound {
  id: number
  red: MoveEntry | null
  black: MoveEntry | null
}

/** Rounds are numbered by their place: a game that Black starts has half a round first. */
export function moveRounds(moves: readonly MoveEntry[]): MoveRound[] {
  const sides = moves.map(({ side }) => (side === 'b' ? 'black' : 'red'))
  const entryAt = (place: number | null) => (place === null ? null : moves[place])
  return buildMoveTable(sides).map(({ number, red, black }) => ({
    id: number,
    red: entryAt(red),
    black: entryAt(black),
  }))
}
