/**
 * The costly part of the training: what a share of the positions says about the weights. It sees a
 * position exactly as the engine's network.ts does, but in fractions instead of whole numbers.
 *
 * For each side the network has a view of the board from that side's end of it. A feature is "a piece
 * of this kind, mine or yours, on this square".
 */

export const FEATURES: i32 = 14 * 90
export const HIDDEN: i32 = 64
/** The output has weights of its own for so many stages of the game. */
export const STAGES: i32 = 4

// Where each part lies among the weights.
export const BIAS: i32 = FEATURES * HIDDEN
export const OUTPUT: i32 = BIAS + HIDDEN
export const OUTPUT_BIAS: i32 = OUTPUT + STAGES * HIDDEN * 2
export const SIZE: i32 = OUTPUT_BIAS + STAGES

/** The length of a position as selfplay.mjs writes it. */
const RECORD: usize = 49
/** A network output of 1 stands for this value, and this value for ten to one. */
const OUTPUT_SCALE: f64 = 400
const VALUE_SCALE: f64 = 400 / 2.302585092994046
/** How much the end of the game counts against what the search thought of the position. */
const RESULT_SHARE: f64 = 0.25

const ROW: usize = <usize>HIDDEN * 4

// Working room, handed in by `useRoom`: two lists of feature rows, the hidden layer and its slopes.
let ownRows: usize = 0
let otherRows: usize = 0
let hidden: usize = 0
let slopes: usize = 0

export function useRoom(room: usize): void {
  ownRows = room
  otherRows = room + 256
  hidden = room + 512
  slopes = hidden + ROW * 2
}

function sigmoid(x: f64): f64 {
  return 1 / (1 + Math.exp(-x))
}

function rowOf(piece: i32, square: i32, view: i32, mirrored: bool): u32 {
  const plane = (piece & 7) - 1 + (piece >> 3 == view ? 0 : 7)
  const turned = view == 0 ? square : 89 - square
  const column = turned % 9
  const place = mirrored ? turned - column + 8 - column : turned
  return <u32>(plane * 90 + place) * <u32>ROW
}

function readRows(record: usize, mirrored: bool): i32 {
  const mover = <i32>load<u8>(record, 45)
  let count = 0
  for (let square = 0; square < 90; square++) {
    const piece = (<i32>load<u8>(record + <usize>(square >> 1)) >> ((square & 1) * 4)) & 15
    if (piece == 0) continue
    store<u32>(ownRows + <usize>(count << 2), rowOf(piece, square, mover, mirrored))
    store<u32>(otherRows + <usize>(count << 2), rowOf(piece, square, 1 - mover, mirrored))
    count++
  }
  return count
}

function addRow(target: usize, row: usize): void {
  for (let at: usize = 0; at < ROW; at += 16) {
    v128.store(target + at, f32x4.add(v128.load(target + at), v128.load(row + at)))
  }
}

function activate(target: usize, weights: usize, rows: usize, count: i32): void {
  memory.copy(target, weights + <usize>BIAS * 4, ROW)
  for (let i = 0; i < count; i++) addRow(target, weights + load<u32>(rows + <usize>(i << 2)))
}

function spread(source: usize, gradient: usize, rows: usize, count: i32): void {
  addRow(gradient + <usize>BIAS * 4, source)
  for (let i = 0; i < count; i++) addRow(gradient + load<u32>(rows + <usize>(i << 2)), source)
}

function clamped(at: usize): v128 {
  return f32x4.min(f32x4.max(v128.load(at), f32x4.splat(0)), f32x4.splat(1))
}

/** Each unit counts by the square of its activation, which is kept between 0 and 1. */
function weigh(weights: usize): f64 {
  let sum = f32x4.splat(0)
  for (let at: usize = 0; at < ROW * 2; at += 16) {
    const active = clamped(hidden + at)
    sum = f32x4.add(sum, f32x4.mul(f32x4.mul(active, active), v128.load(weights + at)))
  }
  const halves = f32x4.extract_lane(sum, 0) + f32x4.extract_lane(sum, 1)
  return <f64>(halves + f32x4.extract_lane(sum, 2) + f32x4.extract_lane(sum, 3))
}

/** Outside its limits a unit doesn't react, so nothing is learnt from it. */
function spreadOutput(slope: f32, weights: usize, gradient: usize): void {
  const zero = f32x4.splat(0)
  const one = f32x4.splat(1)
  const factor = f32x4.splat(slope)
  for (let at: usize = 0; at < ROW * 2; at += 16) {
    const active = clamped(hidden + at)
    const change = f32x4.mul(factor, f32x4.mul(active, active))
    v128.store(gradient + at, f32x4.add(v128.load(gradient + at), change))
    const reacts = v128.and(f32x4.gt(active, zero), f32x4.lt(active, one))
    const steep = f32x4.mul(f32x4.add(active, active), f32x4.mul(factor, v128.load(weights + at)))
    v128.store(slopes + at, v128.and(reacts, steep))
  }
}

function learnOne(record: usize, mirrored: bool, weights: usize, gradient: usize): f64 {
  const count = readRows(record, mirrored)
  activate(hidden, weights, ownRows, count)
  activate(hidden + ROW, weights, otherRows, count)
  const stage = min(STAGES - 1, (count - 1) >> 3)
  const output = <usize>(OUTPUT + stage * HIDDEN * 2) * 4
  const bias = <usize>(OUTPUT_BIAS + stage) * 4
  const value = weigh(weights + output) + <f64>load<f32>(weights + bias)
  const expected = sigmoid((value * OUTPUT_SCALE) / VALUE_SCALE)

  const judged = sigmoid(<f64>load<i16>(record, 47) / VALUE_SCALE)
  const result = <f64>load<u8>(record, 46) / 2
  const error = expected - (RESULT_SHARE * result + (1 - RESULT_SHARE) * judged)
  if (gradient == 0) return error * error

  const slope = <f32>(error * expected * (1 - expected))
  store<f32>(gradient + bias, load<f32>(gradient + bias) + slope)
  spreadOutput(slope, weights + output, gradient + output)
  spread(slopes, gradient, ownRows, count)
  spread(slopes + ROW, gradient, otherRows, count)
  return error * error
}

/**
 * Adds up the gradient of the positions that `order` names from one place to another, or only their
 * squared errors when `gradient` is 0. Every second one is seen in a mirror, which changes nothing in
 * the game.
 */
export function learn(
  records: usize,
  order: usize,
  from: i32,
  to: i32,
  weights: usize,
  gradient: usize,
  round: i32,
): f64 {
  if (gradient != 0) memory.fill(gradient, 0, <usize>SIZE * 4)
  let error: f64 = 0
  for (let i = from; i < to; i++) {
    const record = records + <usize>load<i32>(order + ((<usize>i) << 2)) * RECORD
    error += learnOne(record, ((i + round) & 1) == 1, weights, gradient)
  }
  return error
}
