/** The pieces in the order in which several formats list their squares. */
export const SLOT_LETTERS = 'RNBAKABNRCCPPPPPrnbakabnrccppppp'

/** The board index of each slot's piece, and whether every piece of the board found a slot. */
export function fillSlots(board: readonly string[]): {
  squares: (number | undefined)[]
  hasAll: boolean
} {
  const squares: (number | undefined)[] = Array.from(SLOT_LETTERS, () => undefined)
  let hasAll = true
  for (const [index, letter] of board.entries()) {
    if (letter === '*') continue
    const slot = squares.findIndex(
      (square, place) => square === undefined && SLOT_LETTERS[place] === letter,
    )
    if (slot < 0) hasAll = false
    else squares[slot] = index
  }
  return { squares, hasAll }
}
