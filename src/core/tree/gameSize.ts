/** Far beyond any real game. A page has neither the time nor the memory for many more. */
export const MOST_MOVES = 200_000

/** Screens word it with the text "gui.import.tooManyMoves". */
export class TooManyMovesError extends Error {
  constructor() {
    super(`A game of more than ${MOST_MOVES} moves can't be opened`)
    this.name = 'TooManyMovesError'
  }
}

/** Readers ask while they build: a small file can name millions of moves. */
export function checkMoveCount(count: number): void {
  if (count > MOST_MOVES) throw new TooManyMovesError()
}

/** The tree; null for a game that is too long, which must not cost the book that it stands in. */
export function readUnlessTooLong<Tree>(read: () => Tree): Tree | null {
  try {
    return read()
  } catch (error) {
    if (error instanceof TooManyMovesError) return null
    throw error
  }
}
