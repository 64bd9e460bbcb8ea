/**
 * Move generation. Moves are written as 4-byte entries, the move in the low half; the high half is
 * left to whoever orders them. Captures and quiet moves come separately, since the search often
 * never asks for the second. A move may still leave the own king en prise: playMove finds that out.
 */
import {
  CANNON,
  NO_SQUARE,
  ROOK,
  colour,
  columnBits,
  columnOf,
  kind,
  moveOf,
  pieceAt,
  playMove,
  rowBits,
  rowOf,
  side,
  squaresOf,
  toOf,
  unmakeMove,
} from './board'
import { MAX_MOVES, MOVES, STEPS, home } from './memory'

let end: usize = 0
let wantCaptures: bool = false

function add(from: i32, to: i32): void {
  store<u32>(end, moveOf(from, to))
  end += 4
}

function addIfEnemy(from: i32, to: i32): void {
  const piece = pieceAt(to)
  if (colour(piece) != side) add(from, to)
}

function addSteps(piece: i32, from: i32): void {
  let pair = STEPS + ((<usize>(piece * 90 + from)) << 4)
  const last = pair + 16
  for (; pair < last; pair += 2) {
    const to: i32 = load<u8>(pair)
    if (to == NO_SQUARE) return
    if (pieceAt(load<u8>(pair, 1)) != 0) continue
    const target = pieceAt(to)
    if (wantCaptures) {
      if (target != 0 && colour(target) != side) add(from, to)
    } else if (target == 0) {
      add(from, to)
    }
  }
}

/**
 * One line through a rook or cannon: `line` has a bit for each occupied place, `place` is the
 * piece's own, and place p lies at square start + p * stride.
 */
function addSlides(
  from: i32,
  line: u32,
  place: i32,
  start: i32,
  stride: i32,
  length: i32,
  jumps: bool,
): void {
  let below = line & ((1 << place) - 1)
  let above = line & (-2 << place)
  if (!wantCaptures) {
    const first = below != 0 ? 32 - <i32>clz(below) : 0
    const last = above != 0 ? <i32>ctz(above) : length
    for (let to = place - 1; to >= first; to--) add(from, start + to * stride)
    for (let to = place + 1; to < last; to++) add(from, start + to * stride)
    return
  }
  if (jumps) {
    if (below != 0) below ^= 1 << (31 - <i32>clz(below))
    above &= above - 1
  }
  if (below != 0) addIfEnemy(from, start + (31 - <i32>clz(below)) * stride)
  if (above != 0) addIfEnemy(from, start + <i32>ctz(above) * stride)
}

function addMovesFrom(from: i32): void {
  const piece = pieceAt(from)
  if (kind(piece) < CANNON) {
    addSteps(piece, from)
    return
  }
  const row = rowOf(from)
  const column = columnOf(from)
  const jumps = kind(piece) != ROOK
  addSlides(from, rowBits(row), column, from - column, 1, 9, jumps)
  addSlides(from, columnBits(column), row, column, 9, 10, jumps)
}

function generate(list: usize, captures: bool): usize {
  end = list
  wantCaptures = captures
  for (let half = 0; half < 2; half++) {
    for (let squares = squaresOf(side, half); squares != 0; squares &= squares - 1) {
      addMovesFrom(<i32>ctz(squares) + half * 45)
    }
  }
  return end
}

/** Both write from `list` on and answer the end of what they wrote. */
export function addCaptures(list: usize): usize {
  return generate(list, true)
}

export function addQuiets(list: usize): usize {
  return generate(list, false)
}

export function moveListOf(ply: i32): usize {
  return home + MOVES + <usize>(ply * MAX_MOVES * 4)
}

export function moveIn(entry: usize): i32 {
  return load<u16>(entry)
}

/** Whether a move from the hash table, or typed by somebody, is one that the pieces can make. */
export function isPossible(move: i32): bool {
  const from = move >> 7
  const to = toOf(move)
  if (from >= NO_SQUARE || to >= NO_SQUARE) return false
  const piece = pieceAt(from)
  if (piece == 0 || colour(piece) != side) return false
  const target = pieceAt(to)
  if (target != 0 && colour(target) == side) return false
  if (kind(piece) >= CANNON) return canSlide(from, to, kind(piece) != ROOK && target != 0)
  let pair = STEPS + ((<usize>(piece * 90 + from)) << 4)
  for (const last = pair + 16; pair < last; pair += 2) {
    if (load<u8>(pair) == to) return pieceAt(load<u8>(pair, 1)) == 0
  }
  return false
}

function canSlide(from: i32, to: i32, jumps: bool): bool {
  if (from == to) return false
  const row = rowOf(from)
  const column = columnOf(from)
  let line: u32
  let near: i32
  let far: i32
  if (rowOf(to) == row) {
    line = rowBits(row)
    near = min(column, columnOf(to))
    far = max(column, columnOf(to))
  } else if (columnOf(to) == column) {
    line = columnBits(column)
    near = min(row, rowOf(to))
    far = max(row, rowOf(to))
  } else {
    return false
  }
  const between = line & ((1 << far) - 1) & (-2 << near)
  return popcnt(between) == u32(jumps)
}

/** Counts the positions that can be reached in so many half-moves: the classic proof of a generator. */
export function countPositions(depth: i32, ply: i32): u64 {
  if (depth == 0) return 1
  const list = moveListOf(ply)
  const last = addQuiets(addCaptures(list))
  let count: u64 = 0
  for (let entry = list; entry < last; entry += 4) {
    if (!playMove(moveIn(entry))) continue
    count += countPositions(depth - 1, ply + 1)
    unmakeMove()
  }
  return count
}
