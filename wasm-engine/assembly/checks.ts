/**
 * Finds the quiet moves that give check. They are tried early, and also where otherwise only captures
 * are played out: else a mate on the next move hides there. Moves that uncover a check aren't noticed.
 */
import {
  CANNON,
  KNIGHT,
  PAWN,
  RED,
  ROOK,
  columnBits,
  columnOf,
  kind,
  kingOf,
  pieceAt,
  rowBits,
  rowOf,
  side,
  toOf,
} from './board'
import { KNIGHT_SOURCES } from './memory'
import { addQuiets, moveIn } from './moves'

// Where on a line with the king a piece checks: one bit for each place, for rooks, for cannons, and for
// any piece that a cannon can jump over.
const FOR_ROOKS: u32 = 0
const FOR_CANNONS: u32 = 10
const FOR_ALL: u32 = 20

let king: i32 = 0
let inRow: u32 = 0
let inColumn: u32 = 0

export function addQuietChecks(list: usize): usize {
  lookAtKing()
  const last = addQuiets(list)
  let kept = list
  for (let entry = list; entry < last; entry += 4) {
    const move = moveIn(entry)
    if (!givesCheck(move)) continue
    store<u32>(kept, <u32>move)
    kept += 4
  }
  return kept
}

/** Prepares `givesCheck` for the position on the board. */
export function lookAtKing(): void {
  king = kingOf(side ^ 1)
  const row = rowOf(king)
  const column = columnOf(king)
  inRow = placesOn(rowBits(row), column, king - column, 1, 9)
  inColumn = placesOn(columnBits(column), row, column, 9, 10)
}

/** Place p of the line lies at square start + p * stride; the king's is `place`. */
function placesOn(line: u32, place: i32, start: i32, stride: i32, length: i32): u32 {
  const below = line & ((1 << place) - 1)
  const above = line & (-2 << place)
  const lower = below != 0 ? 31 - <i32>clz(below) : -1
  const upper = above != 0 ? <i32>ctz(above) : length
  const free = between(lower, place) | between(place, upper)
  let places = free << FOR_ROOKS
  if (lower >= 0) {
    const rest = below ^ (1 << lower)
    places |= between(rest != 0 ? 31 - <i32>clz(rest) : -1, lower) << FOR_CANNONS
    if (isOwnCannon(start + lower * stride)) places |= between(lower, place) << FOR_ALL
  }
  if (upper < length) {
    const rest = above & (above - 1)
    places |= between(upper, rest != 0 ? <i32>ctz(rest) : length) << FOR_CANNONS
    if (isOwnCannon(start + upper * stride)) places |= between(place, upper) << FOR_ALL
  }
  return places
}

function between(low: i32, high: i32): u32 {
  return ((1 << high) - 1) & (-1 << (low + 1))
}

function isOwnCannon(square: i32): bool {
  return pieceAt(square) == (side << 3) + CANNON
}

export function givesCheck(move: i32): bool {
  const to = toOf(move)
  let places: u32 = 0
  if (rowOf(to) == rowOf(king)) places = inRow >> columnOf(to)
  else if (columnOf(to) == columnOf(king)) places = inColumn >> rowOf(to)
  if (((places >> FOR_ALL) & 1) != 0) return true
  switch (kind(pieceAt(move >> 7))) {
    case ROOK:
      return ((places >> FOR_ROOKS) & 1) != 0
    case CANNON:
      return ((places >> FOR_CANNONS) & 1) != 0
    case KNIGHT:
      return isKnightCheck(to)
    case PAWN:
      return places != 0 && (abs(to - king) == 1 || to - king == (side == RED ? 9 : -9))
    default:
      return false
  }
}

function isKnightCheck(to: i32): bool {
  let pair = KNIGHT_SOURCES + ((<usize>king) << 4)
  for (const end = pair + 16; pair < end; pair += 2) {
    if (load<u8>(pair) == to) return pieceAt(load<u8>(pair, 1)) == 0
  }
  return false
}
