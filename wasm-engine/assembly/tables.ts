/**
 * The tables of the board, shared by all threads: where each piece can step from each square, and the
 * numbers that make up a position's key.
 */
import {
  ADVISOR,
  BISHOP,
  KING,
  KNIGHT,
  NO_SQUARE,
  PAWN,
  RED,
  colour,
  columnOf,
  kind,
  rowOf,
} from './board'
import { COLUMNS, KNIGHT_SOURCES, ROWS, STEPS, ZOBRIST } from './memory'

function inPalace(row: i32, column: i32): bool {
  return column >= 3 && column <= 5 && (row <= 2 || row >= 7) && row >= 0 && row <= 9
}

function onBoard(row: i32, column: i32): bool {
  return row >= 0 && row <= 9 && column >= 0 && column <= 8
}

let tableEnd: usize = 0
let tableFull: usize = 0

function beginPairs(address: usize): void {
  tableEnd = address
  tableFull = address + 16
}

function addPair(target: i32, blocker: i32): void {
  store<u8>(tableEnd, <u8>target)
  store<u8>(tableEnd, <u8>blocker, 1)
  tableEnd += 2
}

function endPairs(): void {
  while (tableEnd < tableFull) addPair(NO_SQUARE, NO_SQUARE)
}

function addKingSteps(row: i32, column: i32, rowStep: i32, columnStep: i32): void {
  const toRow = row + rowStep
  const toColumn = column + columnStep
  if (inPalace(row, column) && inPalace(toRow, toColumn)) {
    addPair(toRow * 9 + toColumn, NO_SQUARE)
  }
}

function addBishopStep(row: i32, column: i32, rowStep: i32, columnStep: i32): void {
  const toRow = row + rowStep * 2
  const toColumn = column + columnStep * 2
  if (!onBoard(toRow, toColumn) || toRow / 5 != row / 5) return
  addPair(toRow * 9 + toColumn, (row + rowStep) * 9 + column + columnStep)
}

function addKnightSteps(row: i32, column: i32, rowStep: i32, columnStep: i32, sources: bool): void {
  // The long part of the jump decides the blocker, which stands beside the square jumped from.
  for (let long = 0; long < 2; long++) {
    const toRow = row + (long == 0 ? rowStep * 2 : rowStep)
    const toColumn = column + (long == 0 ? columnStep : columnStep * 2)
    if (!onBoard(toRow, toColumn)) continue
    const blockerRow = sources ? toRow - (long == 0 ? rowStep : 0) : row + (long == 0 ? rowStep : 0)
    const blockerColumn = sources
      ? toColumn - (long == 0 ? 0 : columnStep)
      : column + (long == 0 ? 0 : columnStep)
    addPair(toRow * 9 + toColumn, blockerRow * 9 + blockerColumn)
  }
}

function addPawnSteps(row: i32, column: i32, owner: i32): void {
  const forward = owner == RED ? row - 1 : row + 1
  if (onBoard(forward, column)) addPair(forward * 9 + column, NO_SQUARE)
  const crossed = owner == RED ? row <= 4 : row >= 5
  if (!crossed) return
  if (column > 0) addPair(row * 9 + column - 1, NO_SQUARE)
  if (column < 8) addPair(row * 9 + column + 1, NO_SQUARE)
}

function buildSteps(piece: i32, square: i32): void {
  const row = rowOf(square)
  const column = columnOf(square)
  beginPairs(STEPS + ((<usize>(piece * 90 + square)) << 4))
  if (kind(piece) == PAWN) addPawnSteps(row, column, colour(piece))
  for (let across = -1; across <= 1; across++) {
    for (let along = -1; along <= 1; along++) {
      const diagonal = across != 0 && along != 0
      const straight = (across == 0) != (along == 0)
      if (straight && kind(piece) == KING) addKingSteps(row, column, across, along)
      if (diagonal && kind(piece) == ADVISOR) addKingSteps(row, column, across, along)
      if (diagonal && kind(piece) == BISHOP) addBishopStep(row, column, across, along)
      if (diagonal && kind(piece) == KNIGHT) addKnightSteps(row, column, across, along, false)
    }
  }
  endPairs()
}

function buildKnightSources(square: i32): void {
  beginPairs(KNIGHT_SOURCES + ((<usize>square) << 4))
  for (let across = -1; across <= 1; across += 2) {
    for (let along = -1; along <= 1; along += 2) {
      addKnightSteps(rowOf(square), columnOf(square), across, along, true)
    }
  }
  endPairs()
}

const MIXER: u64 = ((<u64>0x9e3779b9) << 32) | 0x7f4a7c15

let randomState: u64 = MIXER

function nextRandom(): u64 {
  randomState ^= randomState << 13
  randomState ^= randomState >> 7
  randomState ^= randomState << 17
  return randomState * MIXER
}

/** Fills the shared tables of the board; the first instance does it before any thread starts. */
export function buildBoardTables(): void {
  for (let square = 0; square < 90; square++) {
    store<u8>(ROWS + <usize>square, <u8>(square / 9))
    store<u8>(COLUMNS + <usize>square, <u8>(square % 9))
  }
  for (let square = 0; square < 90; square++) {
    for (let piece = 0; piece < 16; piece++) {
      buildSteps(piece, square)
      store<u64>(ZOBRIST + ((<usize>(piece * 90 + square)) << 3), nextRandom())
    }
    buildKnightSources(square)
  }
}
