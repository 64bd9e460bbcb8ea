/** What matches and training need of a game: a board that moves can be played on. */

const ROWS = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR'

/**
 * The length of a position in a training file: 90 piece codes in half bytes, the side to move, how the
 * game ended for it (0, 1 or 2 half points) and the score it was given (2 bytes).
 */
export const RECORD = 49

/** Piece codes as the engine counts them: the kind, plus 8 for Black. */
const CODES = { k: 1, a: 2, b: 3, p: 4, n: 5, c: 6, r: 7 }

export function startBoard() {
  return readBoard(ROWS)
}

export function readBoard(rows) {
  const board = new Uint8Array(90)
  let square = 0
  for (const letter of rows.replaceAll('/', '')) {
    const code = CODES[letter.toLowerCase()]
    if (code === undefined) square += Number(letter)
    else board[square++] = letter === letter.toLowerCase() ? code + 8 : code
  }
  return board
}

export function squareOf(text) {
  return (9 - Number(text[1])) * 9 + text.charCodeAt(0) - 97
}

/** Plays a coordinate move and answers the piece it took, 0 for none. */
export function playOn(board, move) {
  const from = squareOf(move)
  const to = squareOf(move.slice(2))
  const captured = board[to]
  board[to] = board[from]
  board[from] = 0
  return captured
}

/** A repeatable source of numbers below a limit. */
export function createRandom(seed) {
  let state = (seed * 2654435761 + 12345) >>> 0 || 1
  return (limit) => {
    state ^= state << 13
    state ^= state >>> 17
    state ^= state << 5
    return (state >>> 0) % limit
  }
}
