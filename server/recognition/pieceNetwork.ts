import { type Convolution, type Field, type Linear, attend, convolve, multiply } from './convolve'
import { type Norm, type Spread, addTo, normalize, softmax } from './layers'
import type { Weights } from './weights'

export const SQUARES = 90
/** Pixels of the picture of one square and what is around it, three values each. */
export const SQUARE_SIDE = 60
export const SQUARE_VALUES = SQUARE_SIDE * SQUARE_SIDE * 3
/** What may stand on a square, in the order of the answers. */
export const KINDS: readonly string[] = [...'.RNBAKCPrnbakcp']
/** How likely each kind is on each square. */
export type Chances = Float32Array[]

export const WIDTH = 128
const HEADS = 4

interface Look {
  layers: Convolution[]
  /** Each looks once more at the same places, and adds what it finds. */
  again: Convolution[]
}

interface Mixing {
  before: Norm
  ask: Linear
  take: Linear
  after: Norm
  think: Linear
  conclude: Linear
}

/**
 * Tells how likely each kind of piece is on each square. It looks at every square alone; then each asks
 * all others, since equal pieces look alike and one thing tells the sides on the whole board.
 */
export class PieceNetwork {
  private readonly looks: Look[]
  private readonly conclusion: Linear
  private readonly places: Float32Array
  private readonly mixings: Mixing[]
  private readonly last: Norm
  private readonly answer: Linear

  constructor(weights: Weights) {
    const near = [
      weights.convolution(3, 48, 7, 3),
      weights.convolution(48, 64, 3, 2),
      weights.convolution(64, 64, 3),
    ]
    this.looks = [
      { layers: near, again: [weights.convolution(64, 64, 3)] },
      {
        layers: [weights.convolution(64, 128, 3, 2)],
        again: [weights.convolution(128, 128, 3), weights.convolution(128, 128, 3)],
      },
    ]
    this.conclusion = weights.linear(128 * (SQUARE_SIDE / 12) ** 2, WIDTH)
    this.places = weights.numbers(SQUARES * WIDTH)
    this.mixings = [1, 2, 3].map(() => ({
      before: weights.norm(WIDTH),
      ask: weights.linear(WIDTH, 3 * WIDTH),
      take: weights.linear(WIDTH, WIDTH),
      after: weights.norm(WIDTH),
      think: weights.linear(WIDTH, 2 * WIDTH),
      conclude: weights.linear(2 * WIDTH, WIDTH),
    }))
    this.last = weights.norm(WIDTH)
    this.answer = weights.linear(WIDTH, KINDS.length)
  }

  /** What each square shows by itself, WIDTH numbers each. There are at least four, in the light of their board. */
  describe(squares: Float32Array, { mean, deviation }: Spread): Float32Array {
    const values = squares.map((colour) => (colour - mean) / (deviation + 8))
    let seen: Field = { side: SQUARE_SIDE, channels: 3, values }
    for (const { layers, again } of this.looks) {
      seen = convolve(seen, layers)
      for (const layer of again) addTo(seen.values, convolve(seen, [layer]).values)
    }
    return multiply(seen.values, this.conclusion)
  }

  /** From what all squares show, row by row: as many chances for each as there are kinds. */
  compare(descriptions: Float32Array): Float32Array {
    const state = descriptions.slice()
    addTo(state, this.places)
    for (const mixing of this.mixings) mix(state, mixing)
    return softmax(multiply(normalize(state, this.last), this.answer), KINDS.length)
  }
}

function mix(state: Float32Array, { before, ask, take, after, think, conclude }: Mixing) {
  addTo(state, multiply(attend(multiply(normalize(state, before), ask), SQUARES, HEADS), take))
  addTo(state, multiply(multiply(normalize(state, after), think, 0), conclude))
}
