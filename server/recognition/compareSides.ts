import { addEquation, noEquations, solve } from './leastSquares'
import { type Chances, KINDS, SQUARE_SIDE } from './pieceNetwork'

/** What a piece looks like in numbers: its colours ring by ring, and how much of it is how dark. */
export type Look = readonly number[]

const RED = KINDS.flatMap((kind, i) => (/[A-Z]/.test(kind) ? i : []))
const BLACK = KINDS.flatMap((kind, i) => (/[a-z]/.test(kind) ? i : []))
/** Where each ring around the middle ends, in pixels. */
const RINGS = [5.4, 9, 11.7, 14, 16.2, 18.9]
const MIDDLE = (SQUARE_SIDE - 1) / 2
/** No smaller piece shows what is beside it, up to here. */
const PIECE = 15
const SHADES = 16
/** Colours that differ by less tell little. */
const CLEAR_DIFFERENCE = 14
/** Begins each look, so that one side may have more pieces. */
const CONSTANT = 3
/** No piece is an example of its side with more certainty. */
const MOST_CERTAIN = 0.96
/** How much the others may say about a piece's side, as a logarithm of chances. */
const TRUST = 1.5

const PLACES = Array.from({ length: SQUARE_SIDE ** 2 }, (_, place) => ({
  start: 3 * place,
  distance: Math.hypot((place % SQUARE_SIDE) - MIDDLE, Math.floor(place / SQUARE_SIDE) - MIDDLE),
}))
const RING_PLACES = RINGS.map((end, ring) =>
  PLACES.filter(({ distance }) => distance < end && distance >= (RINGS[ring - 1] ?? 0)),
)
const PIECE_PLACES = PLACES.filter(({ distance }) => distance < PIECE)

/** Of a square's picture. */
export function lookOf(square: Float32Array): Look {
  const rings = RING_PLACES.flatMap((places) =>
    [0, 1, 2].map(
      (colour) =>
        places.reduce((sum, { start }) => sum + square[start + colour], 0) / places.length,
    ),
  )
  const greys = PIECE_PLACES.map(
    ({ start }) => (square[start] + square[start + 1] + square[start + 2]) / 3,
  )
  greys.sort((one, other) => one - other)
  const shades = Array.from(
    { length: SHADES },
    (_, shade) => greys[Math.floor(((shade + 0.5) * greys.length) / SHADES)],
  )
  return [CONSTANT, ...[...rings, ...shades].map((value) => value / CLEAR_DIFFERENCE)]
}

/** A piece, and whose it seems to be: from -1 for Black's to 1 for Red's. */
interface Example {
  look: Look
  side: number
}

/**
 * Where only a shade tells the sides apart, as in grey pictures, one piece may be taken for the other side's. So each is
 * compared with the others: with how they look, and whose they seem to be.
 */
export function compareSides(chances: Chances, lookAt: (square: number) => Look): Chances {
  const examples = new Map<number, Example>()
  for (const [square, chance] of chances.entries()) {
    const [red, black] = [sumOf(chance, RED), sumOf(chance, BLACK)]
    if (red + black < 0.5) continue
    examples.set(square, {
      look: lookAt(square),
      side: (MOST_CERTAIN * (red - black)) / (red + black),
    })
  }
  return chances.map((chance, square) => {
    const piece = examples.get(square)
    if (!piece) return chance
    const others = [...examples.values()].filter((example) => example !== piece)
    return favour(chance, TRUST * guessSide(piece.look, others))
  })
}

/** What the others teach, so carefully that a few of them can't teach much. */
function guessSide(look: Look, others: readonly Example[]): number {
  const sums = noEquations(look.length)
  for (const [i, sum] of sums.entries()) sum[i] = 1
  for (const other of others) addEquation(sums, [...other.look, other.side])
  const factors = solve(sums) ?? []
  const side = factors.reduce((sum, factor, i) => sum + factor * look[i], 0)
  return Math.max(-1, Math.min(1, side))
}

/** Changes whose piece it is, but not how likely there is one. */
function favour(chance: Float32Array, red: number): Float32Array {
  const changed = chance.slice()
  for (const kind of RED) changed[kind] *= Math.exp(red)
  for (const kind of BLACK) changed[kind] *= Math.exp(-red)
  const pieces = [...RED, ...BLACK]
  const share = sumOf(chance, pieces) / sumOf(changed, pieces)
  for (const kind of pieces) changed[kind] *= share
  return changed
}

const sumOf = (chance: Float32Array, kinds: readonly number[]) =>
  kinds.reduce((sum, kind) => sum + chance[kind], 0)
