/**
 * Finds out who keeps attacking when a game goes in circles. The circle is taken back move by move.
 * After each of a side's moves the pieces that it newly threatens are collected, named by where they
 * stand in the final position; a piece that is threatened every time is being chased.
 */
import {
  KING,
  KNIGHT,
  NO_SQUARE,
  PAWN,
  RED,
  ROOK,
  Step,
  colour,
  fromOf,
  height,
  kind,
  makeMove,
  passMove,
  pieceAt,
  playMove,
  rowOf,
  side,
  stepAt,
  toOf,
  unmakeMove,
  unpassMove,
} from './board'
import { cheapestAttacker } from './exchange'
import { ASIDE, LONGEST_CIRCLE, STEP_SIZE, home } from './memory'
import { addCaptures, addQuiets, isPossible, moveIn } from './moves'
import { ASIAN_RULE, CHINESE_RULE, settings } from './settings'

/** Moves are listed behind those of the deepest ply of the search. */
const MATE_SEARCH_NODES: i32 = 400

// Sets of squares, in two halves like the board's own.
let lower: u64 = 0
let upper: u64 = 0

/** names + s is where the piece that stands on s now stands in the final position. */
let names: usize = 0
let list: usize = 0
let budget: i32 = 0

function crossedRiver(pawn: i32, square: i32): bool {
  return colour(pawn) == RED ? rowOf(square) <= 4 : rowOf(square) >= 5
}

/** With the attacker to move: is this capture a threat that the other side has to answer? */
function isThreat(move: i32): bool {
  const attacker = pieceAt(fromOf(move))
  const to = toOf(move)
  const target = pieceAt(to)
  // Kings and pawns may chase, and pawns at home may be chased.
  if (kind(attacker) < KNIGHT || kind(target) == KING) return false
  if (kind(target) == PAWN && !crossedRiver(target, to)) return false
  if (!playMove(move)) return false
  const guarded = cheapestAttacker(to, side) != NO_SQUARE
  unmakeMove()
  return !guarded || (kind(target) == ROOK && kind(attacker) != ROOK)
}

/** Two pieces of a kind that attack each other offer an exchange. */
function isExchange(move: i32): bool {
  if (kind(pieceAt(fromOf(move))) != kind(pieceAt(toOf(move)))) return false
  passMove()
  const mutual = isPossible((toOf(move) << 7) | fromOf(move))
  unpassMove()
  return mutual
}

function addToSet(square: i32): void {
  if (square < 45) lower |= (<u64>1) << (<u64>square)
  else upper |= (<u64>1) << (<u64>(square - 45))
}

/** Collects what the last move newly threatens, and takes that move back. */
function collectThreats(): void {
  const last = stepAt(height)
  const from = fromOf(last.move)
  const to = toOf(last.move)
  lower = 0
  upper = 0
  passMove()
  const end = addCaptures(list)
  let kept = list
  for (let entry = list; entry < end; entry += 4) {
    const move = moveIn(entry)
    if (!isThreat(move) || isExchange(move)) continue
    store<u32>(kept, <u32>move)
    kept += 4
  }
  unpassMove()
  unmakeMove()
  for (let entry = list; entry < kept; entry += 4) {
    const move = moveIn(entry)
    const before = fromOf(move) == to ? (from << 7) | toOf(move) : move
    // What could be taken before isn't threatened by this move.
    if (isPossible(before) && isThreat(before)) continue
    addToSet(load<u8>(names + <usize>toOf(move)))
  }
}

/** Whether the side to move mates by giving check after check. */
function matesByChecks(depth: i32, moves: usize): bool {
  const end = addQuiets(addCaptures(moves))
  for (let entry = moves; entry < end; entry += 4) {
    if (budget-- < 0) return false
    if (!playMove(moveIn(entry))) continue
    const mates = stepAt(height).checked && hasNoEscape(depth - 1, end)
    unmakeMove()
    if (mates) return true
  }
  return false
}

function hasNoEscape(depth: i32, moves: usize): bool {
  const end = addQuiets(addCaptures(moves))
  for (let entry = moves; entry < end; entry += 4) {
    if (!playMove(moveIn(entry))) continue
    const escapes = depth <= 1 || !matesByChecks(depth - 1, end)
    unmakeMove()
    if (escapes) return false
  }
  return true
}

function threatensMate(): bool {
  if (settings.mateThreatDepth == 0 || stepAt(height).checked) return false
  budget = MATE_SEARCH_NODES
  passMove()
  const mates = matesByChecks(settings.mateThreatDepth, list)
  unpassMove()
  return mates
}

/** Under some rules a check or a threat of mate keeps a chase going. */
function keepsChaseGoing(): bool {
  if (settings.rule == ASIAN_RULE) return false
  return stepAt(height).checked || (settings.rule == CHINESE_RULE && threatensMate())
}

/** Takes back the circle; answers whether the side that moved at `offset` from its end chases. */
function chasesThroughout(length: i32, offset: i32): bool {
  let chasedLower: u64 = u64.MAX_VALUE
  let chasedUpper: u64 = u64.MAX_VALUE
  for (let square = 0; square < 90; square++) store<u8>(names + <usize>square, <u8>square)
  for (let back = 0; back < length; back++) {
    const step = stepAt(height)
    const from = <usize>fromOf(step.move)
    const to = <usize>toOf(step.move)
    const judged = (back & 1) == offset
    if (judged && !keepsChaseGoing()) {
      collectThreats()
      chasedLower &= lower
      chasedUpper &= upper
    } else {
      unmakeMove()
    }
    store<u8>(names + from, load<u8>(names + to))
  }
  return (chasedLower | chasedUpper) != 0
}

function replay(length: i32, saved: usize): void {
  const first = height + 1
  for (let i = 0; i < length; i++) {
    makeMove(changetype<Step>(saved + <usize>i * STEP_SIZE).move)
  }
  memory.copy(changetype<usize>(stepAt(first)), saved, <usize>length * STEP_SIZE)
}

/** 1 when only the side that moved last chases, -1 when only the other does, else 0. */
export function findChaser(length: i32, moves: usize): i32 {
  if (length > LONGEST_CIRCLE) return 0
  const saved = home + ASIDE
  const first = height - length + 1
  memory.copy(saved, changetype<usize>(stepAt(first)), <usize>length * STEP_SIZE)
  names = moves
  list = moves + 96
  const theirs = chasesThroughout(length, 0)
  replay(length, saved)
  const mine = chasesThroughout(length, 1)
  replay(length, saved)
  return i32(theirs) - i32(mine)
}
