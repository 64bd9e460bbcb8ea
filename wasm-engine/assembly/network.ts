/**
 * Judges a position by a small neural network, trained by tuning/train.mjs on games that the engine
 * played against itself. Its first layer sees every piece on its square, from each side's own point of
 * view. A move changes two or three of them, so that layer is carried along from position to position
 * and only corrected. The second layer weighs what both sides see, differently for each stage of the
 * game.
 */
import { Step, colour, fromOf, height, kind, pieceAt, side, squaresOf, stepAt, toOf } from './board'
import { isHeld } from './endings'
import { ACCUMULATORS, ACCUMULATOR_SIZE, home } from './memory'
import { WEIGHTS } from './weights'

const HIDDEN: usize = 64
const ROW: usize = HIDDEN * 2
const STAGES: i32 = 4
const ACTIVATION_UNIT: i32 = 255
const OUTPUT_UNIT: i64 = 64
const OUTPUT_SCALE: i64 = 400
/** Beyond lie the scores of won games. */
const HIGHEST: i64 = 9000
/** What remains of a lead that the other side holds out against. */
const HELD_SHARE: i64 = 8

// The parts of the weights, each number 2 bytes long.
const FEATURES: usize = changetype<usize>(WEIGHTS)
const BIAS: usize = 14 * 90 * ROW
const OUTPUT: usize = BIAS + ROW
const OUTPUT_BIAS: usize = OUTPUT + <usize>STAGES * ROW * 2

/** Positions are numbered from the start of the game, what the network sees from the root. */
let root: i32 = 0

function sightAt(position: i32): usize {
  return home + ACCUMULATORS + <usize>(position - root) * ACCUMULATOR_SIZE
}

function featureRow(piece: i32, square: i32, view: i32): usize {
  const mine = colour(piece) == view
  const plane = kind(piece) - 1 + (mine ? 0 : 7)
  return FEATURES + <usize>(plane * 90 + (view == 0 ? square : 89 - square)) * ROW
}

function addRow(target: usize, row: usize): void {
  for (let at: usize = 0; at < ROW; at += 2) {
    store<i16>(target + at, load<i16>(target + at) + load<i16>(row + at))
  }
}

/** Looks at the root afresh; every later position follows from it. */
export function openNetwork(): void {
  root = height
  const sight = sightAt(root)
  memory.copy(sight, FEATURES + BIAS, ROW)
  memory.copy(sight + ROW, FEATURES + BIAS, ROW)
  for (let square = 0; square < 90; square++) {
    const piece = pieceAt(square)
    if (piece == 0) continue
    addRow(sight, featureRow(piece, square, 0))
    addRow(sight + ROW, featureRow(piece, square, 1))
  }
  stepAt(root).seen = true
}

/** target = source - gone + come, and another one gone when a piece was taken. */
function correct(target: usize, source: usize, gone: usize, come: usize, taken: usize): void {
  if (ASC_FEATURE_SIMD) {
    for (let at: usize = 0; at < ROW; at += 16) {
      let sum = i16x8.sub(v128.load(source + at), v128.load(gone + at))
      sum = i16x8.add(sum, v128.load(come + at))
      if (taken != 0) sum = i16x8.sub(sum, v128.load(taken + at))
      v128.store(target + at, sum)
    }
  } else {
    for (let at: usize = 0; at < ROW; at += 2) {
      let sum = load<i16>(source + at) - load<i16>(gone + at) + load<i16>(come + at)
      if (taken != 0) sum -= load<i16>(taken + at)
      store<i16>(target + at, sum)
    }
  }
}

function follow(position: i32): void {
  const step = stepAt(position)
  step.seen = true
  const source = sightAt(position - 1)
  const target = sightAt(position)
  if (step.move == 0) {
    memory.copy(target, source, ACCUMULATOR_SIZE)
    return
  }
  followView(step, source, target, 0)
  followView(step, source + ROW, target + ROW, 1)
}

function followView(step: Step, source: usize, target: usize, view: i32): void {
  const to = toOf(step.move)
  const gone = featureRow(step.piece, fromOf(step.move), view)
  const come = featureRow(step.piece, to, view)
  const taken = step.captured != 0 ? featureRow(step.captured, to, view) : 0
  correct(target, source, gone, come, taken)
}

function countPieces(): i32 {
  return <i32>(
    (popcnt(squaresOf(0, 0)) +
      popcnt(squaresOf(0, 1)) +
      popcnt(squaresOf(1, 0)) +
      popcnt(squaresOf(1, 1)))
  )
}

/** Each unit counts by the square of its activation, which is kept between 0 and 1. */
function weigh(sight: usize, weights: usize): i32 {
  if (ASC_FEATURE_SIMD) {
    let sum = i32x4.splat(0)
    for (let at: usize = 0; at < ROW; at += 16) {
      const raw = v128.load(sight + at)
      const active = i16x8.min_s(
        i16x8.max_s(raw, i16x8.splat(0)),
        i16x8.splat(<i16>ACTIVATION_UNIT),
      )
      const weighed = i16x8.mul(active, v128.load(weights + at))
      sum = i32x4.add(sum, i32x4.dot_i16x8_s(weighed, active))
    }
    return (
      i32x4.extract_lane(sum, 0) +
      i32x4.extract_lane(sum, 1) +
      i32x4.extract_lane(sum, 2) +
      i32x4.extract_lane(sum, 3)
    )
  }
  let sum = 0
  for (let at: usize = 0; at < ROW; at += 2) {
    const active = min(max(<i32>load<i16>(sight + at), 0), ACTIVATION_UNIT)
    sum += active * active * <i32>load<i16>(weights + at)
  }
  return sum
}

/** The value of the position for the side to move, in the unit in which +100 means 64 %. */
export function evaluate(): i32 {
  let known = height
  while (!stepAt(known).seen) known--
  while (known < height) follow(++known)

  const stage = min<i32>(STAGES - 1, (countPieces() - 1) >> 3)
  const weights = FEATURES + OUTPUT + <usize>stage * ROW * 2
  const sight = sightAt(height)
  const mine = weigh(sight + <usize>side * ROW, weights)
  const yours = weigh(sight + <usize>(side ^ 1) * ROW, weights + ROW)
  const sum = (<i64>mine + <i64>yours) / ACTIVATION_UNIT
  const bias = <i64>load<i16>(FEATURES + OUTPUT_BIAS + ((<usize>stage) << 1))
  const value = (sum * OUTPUT_SCALE) / (<i64>ACTIVATION_UNIT * OUTPUT_UNIT) + bias
  const winnable = isHeld(value > 0 ? side : side ^ 1) ? value / HELD_SHARE : value
  return <i32>max(-HIGHEST, min(HIGHEST, winnable))
}
