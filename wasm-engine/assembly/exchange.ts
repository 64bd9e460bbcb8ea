/**
 * Weighs the captures on one square against each other: both sides take with their cheapest piece for
 * as long as it pays. The pieces are really lifted from the board while it runs, so that a cannon
 * gains or loses its screen, and a knight its freedom, as they would in play.
 */
import {
  ADVISOR,
  BISHOP,
  CANNON,
  KING,
  KNIGHT,
  NO_SQUARE,
  PAWN,
  RED,
  ROOK,
  colour,
  columnBits,
  columnOf,
  fromOf,
  kind,
  liftPiece,
  pieceAt,
  returnPiece,
  rowBits,
  rowOf,
  side,
  toOf,
} from './board'
import { KNIGHT_SOURCES, STEPS } from './memory'

/** Prices by kind, in the unit of the evaluation; a king is beyond price. */
export function priceOf(piece: i32): i32 {
  switch (kind(piece)) {
    case ROOK:
      return 480
    case CANNON:
      return 215
    case KNIGHT:
      return 200
    case PAWN:
      return 55
    case BISHOP:
    case ADVISOR:
      return 65
    case KING:
      return 10000
    default:
      return 0
  }
}

let cheapest: i32 = NO_SQUARE
let cheapestPrice: i32 = 0

function offer(from: i32, piece: i32): void {
  const price = priceOf(piece)
  if (price >= cheapestPrice) return
  cheapest = from
  cheapestPrice = price
}

/** The two nearest pieces in one direction: a rook takes as the first, a cannon as the second. */
function offerSliders(first: i32, second: i32, owner: i32): void {
  if (first == NO_SQUARE) return
  const near = pieceAt(first)
  if (near == (owner << 3) + ROOK) offer(first, near)
  if (second != NO_SQUARE && pieceAt(second) == (owner << 3) + CANNON)
    offer(second, pieceAt(second))
}

function offerLine(line: u32, place: i32, start: i32, stride: i32, owner: i32): void {
  let below = line & ((1 << place) - 1)
  if (below != 0) {
    const first = 31 - <i32>clz(below)
    below ^= 1 << first
    const second = below != 0 ? start + (31 - <i32>clz(below)) * stride : NO_SQUARE
    offerSliders(start + first * stride, second, owner)
  }
  const above = line & (-2 << place)
  if (above != 0) {
    const rest = above & (above - 1)
    const second = rest != 0 ? start + <i32>ctz(rest) * stride : NO_SQUARE
    offerSliders(start + <i32>ctz(above) * stride, second, owner)
  }
}

/** Kings, advisors and bishops step back the way they came, so their own table finds them. */
function offerGuards(square: i32, owner: i32): void {
  for (let guard = KING; guard <= BISHOP; guard++) {
    const piece = (owner << 3) + guard
    let pair = STEPS + ((<usize>(piece * 90 + square)) << 4)
    for (let i = 0; i < 4; i++, pair += 2) {
      const from = load<u8>(pair)
      if (from == NO_SQUARE) break
      if (pieceAt(from) == piece && pieceAt(load<u8>(pair, 1)) == 0) offer(from, piece)
    }
  }
}

function offerPawns(square: i32, owner: i32): void {
  const piece = (owner << 3) + PAWN
  const row = rowOf(square)
  const behind = owner == RED ? square + 9 : square - 9
  if (behind >= 0 && behind < NO_SQUARE && pieceAt(behind) == piece) offer(behind, piece)
  if (owner == RED ? row > 4 : row < 5) return
  const column = columnOf(square)
  if (column > 0 && pieceAt(square - 1) == piece) offer(square - 1, piece)
  if (column < 8 && pieceAt(square + 1) == piece) offer(square + 1, piece)
}

function offerKnights(square: i32, owner: i32): void {
  const piece = (owner << 3) + KNIGHT
  let pair = KNIGHT_SOURCES + ((<usize>square) << 4)
  for (let i = 0; i < 8; i++, pair += 2) {
    const from = load<u8>(pair)
    if (from == NO_SQUARE) return
    if (pieceAt(from) == piece && pieceAt(load<u8>(pair, 1)) == 0) offer(from, piece)
  }
}

/** Where the owner's cheapest piece stands that can take on the square, or NO_SQUARE. */
export function cheapestAttacker(square: i32, owner: i32): i32 {
  cheapest = NO_SQUARE
  cheapestPrice = i32.MAX_VALUE
  const row = rowOf(square)
  const column = columnOf(square)
  offerPawns(square, owner)
  if (cheapest != NO_SQUARE) return cheapest
  offerGuards(square, owner)
  if (cheapestPrice < priceOf(KNIGHT)) return cheapest
  offerKnights(square, owner)
  if (cheapestPrice == priceOf(KNIGHT)) return cheapest
  offerLine(rowBits(row), column, square - column, 1, owner)
  offerLine(columnBits(column), row, column, 9, owner)
  return cheapest
}

/** What the owner wins by taking the victim on the square, 0 when it is better left alone. */
function gainOn(square: i32, owner: i32, victim: i32): i32 {
  const from = cheapestAttacker(square, owner)
  if (from == NO_SQUARE) return 0
  const attacker = liftPiece(from)
  const gain = priceOf(victim) - gainOn(square, owner ^ 1, attacker)
  returnPiece(from, attacker)
  return max(0, gain)
}

/** The material that a move wins or loses on the square it goes to. */
export function exchangeGain(move: i32): i32 {
  const to = toOf(move)
  const from = fromOf(move)
  const won = priceOf(pieceAt(to))
  const piece = liftPiece(from)
  const gain = won - gainOn(to, side ^ 1, piece)
  returnPiece(from, piece)
  return gain
}

/** Whether taking the victim on the square wins the owner so much: cheaper to tell than how much. */
function winsOn(square: i32, owner: i32, victim: i32, least: i32): bool {
  if (least <= 0) return true
  const price = priceOf(victim)
  if (price < least) return false
  const from = cheapestAttacker(square, owner)
  if (from == NO_SQUARE) return false
  const attacker = liftPiece(from)
  const refuted = winsOn(square, owner ^ 1, attacker, price - least + 1)
  returnPiece(from, attacker)
  return !refuted
}

/** Whether `exchangeGain` would be at least so much; the prices alone often tell. */
export function gainsAtLeast(move: i32, least: i32): bool {
  const to = toOf(move)
  const from = fromOf(move)
  const won = priceOf(pieceAt(to))
  if (won < least) return false
  if (won - priceOf(pieceAt(from)) >= least) return true
  const piece = liftPiece(from)
  const refuted = winsOn(to, side ^ 1, piece, won - least + 1)
  returnPiece(from, piece)
  return !refuted
}

/** Whether the piece on the square would be taken back if somebody took it. */
export function isGuarded(square: i32, taker: i32): bool {
  const piece = liftPiece(taker)
  const guard = cheapestAttacker(square, colour(piece) ^ 1)
  returnPiece(taker, piece)
  return guard != NO_SQUARE
}
