import type { MoveEntry } from '@/analysis/moveEntry'

/** A row of the two-column list. */
export interface MoveRound {
  id: number
  red: MoveEntry | null
  black: MoveEntry | null
}

/** Rounds are numbered by their place: a game that Black starts has half a round first. */
export function moveRounds(moves: readonly MoveEntry[]): MoveRound[] {
  const rounds: MoveRound[] = []
  for (const move of moves) {
    const isBlack = move.side === 'b'
    const last = rounds.at(-1)
    if (isBlack && last && !last.black) last.black = move
    else {
      const [red, black] = isBlack ? [null, move] : [move, null]
      rounds.push({ id: rounds.length + 1, red, black })
    }
  }
  return rounds
}
