/** A first judgement of a position: material, and where it stands. */
import {
  ADVISOR,
  BISHOP,
  CANNON,
  KING,
  KNIGHT,
  PAWN,
  RED,
  ROOK,
  colour,
  columnOf,
  kind,
  pieceAt,
  rowOf,
  side,
  squaresOf,
} from './board'

function worth(piece: i32, square: i32): i32 {
  const column = columnOf(square)
  const row = colour(piece) == RED ? 9 - rowOf(square) : rowOf(square)
  const central = 4 - abs(column - 4)
  switch (kind(piece)) {
    case ROOK:
      return 480 + central * 3 + (row >= 1 ? 12 : 0) + (row >= 5 ? 6 : 0)
    case CANNON:
      return 230 + central * 5 + (row == 0 ? -6 : 0)
    case KNIGHT:
      return 200 + central * 7 + min(row, 7) * 5 - (row == 0 ? 12 : 0) - (row == 9 ? 30 : 0)
    case PAWN:
      return row < 5 ? 45 + (column == 4 ? 12 : 0) : row == 9 ? 50 : 95 + central * 12
    case ADVISOR:
      return 90 + (column == 4 ? 5 : 0)
    case BISHOP:
      return 90 + (column == 4 ? 10 : 0)
    case KING:
      return row * -20 + (column == 4 ? 8 : 0)
    default:
      return 0
  }
}

function sum(owner: i32): i32 {
  let total = 0
  for (let half = 0; half < 2; half++) {
    for (let squares = squaresOf(owner, half); squares != 0; squares &= squares - 1) {
      const square = <i32>ctz(squares) + half * 45
      total += worth(pieceAt(square), square)
    }
  }
  return total
}

/** In the unit in which +100 means 64 % for the side to move. */
export function evaluate(): i32 {
  return sum(side) - sum(side ^ 1) + 8
}
