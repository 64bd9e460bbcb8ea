/**
 * A position as a 16 × 16 grid: cell 0 holds the side to move (1 red, 2 black), cell 1 the move
 * number, a square 1 when empty or its piece (16 + kind red, 32 + kind black), the rim 0.
 */
export type Situation = number[]

/** The position with one piece moved and the same side to move. */
export function movePiece(cells: Readonly<Situation>, from: number, to: number): Situation {
  const after = cells.slice()
  after[from] = 1
  after[to] = cells[from]
  return after
}

/** The position after a move, with the other side to move. */
export function playMove(cells: Readonly<Situation>, from: number, to: number): Situation {
  const after = movePiece(cells, from, to)
  after[0] = 3 - after[0]
  if (after[0] === 1) after[1] += 1
  return after
}
