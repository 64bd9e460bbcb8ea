export type LineSide = 'red' | 'black'

/** A red move and the answer to it. The numbers are places in the line. */
export interface LineTurn {
  /** Counts from 1 within the line. */
  number: number
  /** Null when Black makes the line's first move. */
  red: number | null
  black: number | null
}

export function buildMoveTable(sides: readonly LineSide[]): LineTurn[] {
  const turns: LineTurn[] = []
  for (const [move, side] of sides.entries()) {
    const last = turns.at(-1)
    if (side === 'black' && last && last.black === null) last.black = move
    else if (side === 'black') turns.push({ number: turns.length + 1, red: null, black: move })
    else turns.push({ number: turns.length + 1, red: move, black: null })
  }
  return turns
}
