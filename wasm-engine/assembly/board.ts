/**
 * The board of this thread. Squares run 0 to 89 from Black's left-hand corner as Red sees it, row by
 * row, the order of a position text. Occupied squares are also kept as bits by row and by column, in
 * which a rook's or cannon's targets are a few bit operations away.
 */
import { bringEarly } from './hash'
import {
  BOARD,
  COLUMN_BITS,
  COLUMNS,
  COUNTERS,
  KINGS,
  KNIGHT_SOURCES,
  MAX_GAME,
  ROW_BITS,
  ROWS,
  SIDE_BITS,
  STACK,
  STEP_SIZE,
  ZOBRIST,
  home,
} from './memory'

export const RED: i32 = 0
export const BLACK: i32 = 1

// A piece code is its kind, plus 8 for Black.
export const KING: i32 = 1
export const ADVISOR: i32 = 2
export const BISHOP: i32 = 3
export const PAWN: i32 = 4
export const KNIGHT: i32 = 5
export const CANNON: i32 = 6
export const ROOK: i32 = 7

export const NO_SQUARE: i32 = 90
export const NO_MOVE: i32 = 0

/** What is remembered of each position, so that the move that led to it can be taken back. */
@unmanaged
export class Step {
  key: u64
  move: u16
  piece: u8
  captured: u8
  /** Half-moves since the last capture. */
  quiet: u16
  /** The side to move is in check. */
  checked: bool
  /** The network's view of this position has been worked out. */
  seen: bool
  /** How many there are of each piece: 4 bits for each code. */
  material: u64
}

export let side: i32 = RED
export let height: i32 = 0

const SIDE_KEY: u64 = ((<u64>0x9e3779b9) << 32) | 0x7f4a7c15

export function colour(piece: i32): i32 {
  return piece >> 3
}

export function kind(piece: i32): i32 {
  return piece & 7
}

export function pieceAt(square: i32): i32 {
  return load<u8>(home + <usize>square, BOARD)
}

export function rowOf(square: i32): i32 {
  return load<u8>(ROWS + <usize>square)
}

export function columnOf(square: i32): i32 {
  return load<u8>(COLUMNS + <usize>square)
}

export function rowBits(row: i32): u32 {
  return load<u16>(home + ((<usize>row) << 1), ROW_BITS)
}

export function columnBits(column: i32): u32 {
  return load<u16>(home + ((<usize>column) << 1), COLUMN_BITS)
}

/** 4 bits for each kind of the owner's pieces. */
export function materialOf(owner: i32): u32 {
  return <u32>(stepAt(height).material >> <u64>(owner << 5))
}

export function squaresOf(owner: i32, half: i32): u64 {
  return load<u64>(home + ((<usize>(owner * 2 + half)) << 3), SIDE_BITS)
}

export function kingOf(owner: i32): i32 {
  return load<u8>(home + <usize>owner, KINGS)
}

export function fromOf(move: i32): i32 {
  return move >> 7
}

export function toOf(move: i32): i32 {
  return move & 127
}

export function moveOf(from: i32, to: i32): i32 {
  return (from << 7) | to
}

export function stepAt(position: i32): Step {
  return changetype<Step>(home + STACK + <usize>position * STEP_SIZE)
}

export function zobrist(piece: i32, square: i32): u64 {
  return load<u64>(ZOBRIST + ((<usize>(piece * 90 + square)) << 3))
}

export function positionKey(): u64 {
  return stepAt(height).key
}

function flipOccupied(owner: i32, square: i32): void {
  const row = rowOf(square)
  const column = columnOf(square)
  const rowAddress = home + ((<usize>row) << 1)
  const columnAddress = home + ((<usize>column) << 1)
  store<u16>(rowAddress, load<u16>(rowAddress, ROW_BITS) ^ ((<u16>1) << (<u16>column)), ROW_BITS)
  store<u16>(
    columnAddress,
    load<u16>(columnAddress, COLUMN_BITS) ^ ((<u16>1) << (<u16>row)),
    COLUMN_BITS,
  )
  flipOwned(owner, square)
}

function flipOwned(owner: i32, square: i32): void {
  const half = i32(square >= 45)
  const address = home + ((<usize>(owner * 2 + half)) << 3)
  const bit = (<u64>1) << (<u64>(square - half * 45))
  store<u64>(address, load<u64>(address, SIDE_BITS) ^ bit, SIDE_BITS)
}

function setPiece(square: i32, piece: i32): void {
  store<u8>(home + <usize>square, <u8>piece, BOARD)
}

export function clearBoard(): void {
  memory.fill(home, 0, COUNTERS)
  store<u8>(home, <u8>NO_SQUARE, KINGS)
  store<u8>(home, <u8>NO_SQUARE, KINGS + 1)
  height = 0
  side = RED
  memory.fill(home + STACK, 0, STEP_SIZE)
}

export function putPiece(square: i32, piece: i32): void {
  setPiece(square, piece)
  flipOccupied(colour(piece), square)
  if (kind(piece) == KING) store<u8>(home + <usize>colour(piece), <u8>square, KINGS)
  const step = stepAt(height)
  step.key ^= zobrist(piece, square)
  step.material += oneOf(piece)
}

function oneOf(piece: i32): u64 {
  return (<u64>1) << (<u64>(piece << 2))
}

/** Takes a piece off without a trace in the key: exchanges are played out on the board itself. */
export function liftPiece(square: i32): i32 {
  const piece = pieceAt(square)
  setPiece(square, 0)
  flipOccupied(colour(piece), square)
  return piece
}

export function returnPiece(square: i32, piece: i32): void {
  setPiece(square, piece)
  flipOccupied(colour(piece), square)
}

/** Ends the setting up of a position. */
export function startWith(mover: i32, quiet: i32): void {
  side = mover
  const step = stepAt(height)
  if (mover == BLACK) step.key ^= SIDE_KEY
  step.quiet = <u16>quiet
  step.checked = inCheck(mover)
}

/** The key of the position that a move leads to. */
export function keyAfter(move: i32): u64 {
  const from = fromOf(move)
  const to = toOf(move)
  const piece = pieceAt(from)
  const captured = pieceAt(to)
  const key = positionKey() ^ SIDE_KEY ^ zobrist(piece, from) ^ zobrist(piece, to)
  return captured != 0 ? key ^ zobrist(captured, to) : key
}

export function makeMove(move: i32): void {
  const from = fromOf(move)
  const to = toOf(move)
  const piece = pieceAt(from)
  const captured = pieceAt(to)
  const key = keyAfter(move)
  bringEarly(key)
  const last = stepAt(height)
  const next = stepAt(++height)
  next.key = key
  next.move = <u16>move
  next.piece = <u8>piece
  next.captured = <u8>captured
  next.material = captured != 0 ? last.material - oneOf(captured) : last.material
  next.quiet = captured != 0 ? 0 : last.quiet + 1
  next.seen = false
  if (captured != 0) flipOccupied(side ^ 1, to)
  setPiece(from, 0)
  setPiece(to, piece)
  flipOccupied(side, from)
  flipOccupied(side, to)
  if (kind(piece) == KING) store<u8>(home + <usize>side, <u8>to, KINGS)
  side ^= 1
}

export function unmakeMove(): void {
  const step = stepAt(height--)
  const from = fromOf(step.move)
  const to = toOf(step.move)
  side ^= 1
  setPiece(from, step.piece)
  setPiece(to, step.captured)
  flipOccupied(side, from)
  flipOccupied(side, to)
  if (step.captured != 0) flipOccupied(side ^ 1, to)
  if (kind(step.piece) == KING) store<u8>(home + <usize>side, <u8>from, KINGS)
}

/** Makes a move unless it leaves the own king en prise; answers whether it stands. */
export function playMove(move: i32): bool {
  makeMove(move)
  if (inCheck(side ^ 1)) {
    unmakeMove()
    return false
  }
  stepAt(height).checked = inCheck(side)
  return true
}

export function passMove(): void {
  const last = stepAt(height)
  const next = stepAt(++height)
  next.key = last.key ^ SIDE_KEY
  next.move = <u16>NO_MOVE
  next.piece = 0
  next.captured = 0
  // Nothing repeats across a pass.
  next.quiet = 0
  next.checked = false
  next.seen = false
  next.material = last.material
  side ^= 1
}

export function unpassMove(): void {
  height--
  side ^= 1
}

/** Leaves this thread's position where others can fetch it. */
export function publishPosition(): void {
  store<i32>(home, side, COUNTERS + 8)
  store<i32>(home, height, COUNTERS + 12)
}

/** Takes over the position, with the game that led to it, from another thread's home. */
export function adoptPosition(from: usize): void {
  side = load<i32>(from, COUNTERS + 8)
  height = load<i32>(from, COUNTERS + 12)
  memory.copy(home, from, COUNTERS)
  memory.copy(home + STACK, from + STACK, <usize>(height + 1) * STEP_SIZE)
}

/** Forgets the oldest positions of a very long game. */
export function forgetOldSteps(): void {
  if (height < MAX_GAME) return
  const kept = MAX_GAME / 2
  memory.copy(
    changetype<usize>(stepAt(0)),
    changetype<usize>(stepAt(height - kept)),
    <usize>(kept + 1) * STEP_SIZE,
  )
  height = kept
}

export function inCheck(owner: i32): bool {
  const king = kingOf(owner)
  const enemy = (owner ^ 1) << 3
  const row = rowOf(king)
  const column = columnOf(king)
  const rowStart = king - column

  const inRow = rowBits(row)
  let line = inRow & ((1 << column) - 1)
  if (line != 0) {
    const near = 31 - <i32>clz(line)
    const piece = pieceAt(rowStart + near)
    if (piece == enemy + ROOK || (piece == enemy + PAWN && near == column - 1)) return true
    line ^= 1 << near
    if (line != 0 && pieceAt(rowStart + 31 - <i32>clz(line)) == enemy + CANNON) return true
  }
  line = inRow & (-2 << column)
  if (line != 0) {
    const near = <i32>ctz(line)
    const piece = pieceAt(rowStart + near)
    if (piece == enemy + ROOK || (piece == enemy + PAWN && near == column + 1)) return true
    line &= line - 1
    if (line != 0 && pieceAt(rowStart + <i32>ctz(line)) == enemy + CANNON) return true
  }

  // A pawn checks from the front only, and kings may not face each other.
  const inColumn = columnBits(column)
  line = inColumn & ((1 << row) - 1)
  if (line != 0) {
    const near = 31 - <i32>clz(line)
    const piece = pieceAt(near * 9 + column)
    if (piece == enemy + ROOK || piece == enemy + KING) return true
    if (piece == enemy + PAWN && near == row - 1 && owner == RED) return true
    line ^= 1 << near
    if (line != 0 && pieceAt((31 - <i32>clz(line)) * 9 + column) == enemy + CANNON) return true
  }
  line = inColumn & (-2 << row)
  if (line != 0) {
    const near = <i32>ctz(line)
    const piece = pieceAt(near * 9 + column)
    if (piece == enemy + ROOK || piece == enemy + KING) return true
    if (piece == enemy + PAWN && near == row + 1 && owner == BLACK) return true
    line &= line - 1
    if (line != 0 && pieceAt(<i32>ctz(line) * 9 + column) == enemy + CANNON) return true
  }

  let source = KNIGHT_SOURCES + ((<usize>king) << 4)
  const end = source + 16
  for (; source < end; source += 2) {
    const square = load<u8>(source)
    if (square == NO_SQUARE) break
    if (pieceAt(square) == enemy + KNIGHT && pieceAt(load<u8>(source, 1)) == 0) return true
  }
  return false
}
