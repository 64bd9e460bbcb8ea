/**
 * What the evaluation network sees: for each side its own view of the board, in which it plays from
 * the bottom. A feature is "a piece of this kind, mine or yours, on this square". network.ts in the
 * engine counts them the same way.
 */
import { RECORD } from './game.mjs'

export const FEATURES = 14 * 90
export const HIDDEN = 64
/** The output has weights of its own for so many stages of the game. */
export const STAGES = 4
/** A value of this much means ten to one. */
export const VALUE_SCALE = 400 / Math.LN10

export function featureOf(piece, square, view) {
  const kind = (piece & 7) - 1
  const mine = piece >> 3 === view
  return (mine ? kind : kind + 7) * 90 + (view === 0 ? square : 89 - square)
}

export function mirrored(feature) {
  const square = feature % 90
  return feature - square + (square - (square % 9)) + 8 - (square % 9)
}

/** The stage by the number of pieces on the board, 32 at most. */
export function stageOf(pieces) {
  return Math.min(STAGES - 1, (pieces - 1) >> 3)
}

/** Reads a record into two feature lists, the mover's first, and answers their common length. */
export function readFeatures(data, index, own, other) {
  const start = index * RECORD
  const mover = data[start + 45]
  let count = 0
  for (let square = 0; square < 90; square++) {
    const piece = (data[start + (square >> 1)] >> ((square & 1) * 4)) & 15
    if (piece === 0) continue
    own[count] = featureOf(piece, square, mover)
    other[count] = featureOf(piece, square, 1 - mover)
    count++
  }
  return count
}
