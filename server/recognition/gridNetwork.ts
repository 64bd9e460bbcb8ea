import { type Convolution, type Field, convolve } from './convolve'
import { addTo } from './layers'
import type { Weights } from './weights'

/** What the network sees: a square of this many pixels. */
export const VIEW = 256
/** It answers for each square of 8 × 8 pixels. */
export const PLACES = 32

const WIDTHS = [16, 32, 48, 96]

/** Tells for each place of a picture which part of a board it shows, if any. */
export class GridNetwork {
  private readonly near: Convolution[]
  private readonly far: Convolution[]
  private readonly back: Convolution
  private readonly last: Convolution
  private readonly answer: Convolution

  constructor(weights: Weights) {
    const [first, second, third, fourth] = WIDTHS
    this.near = [
      weights.convolution(3, first, 3, 2),
      weights.convolution(first, second, 3, 2),
      weights.convolution(second, third, 3, 2),
    ]
    this.far = [
      weights.convolution(third, fourth, 3, 2),
      ...[1, 2, 4, 2].map((spread) => weights.convolution(fourth, fourth, 3, 1, spread)),
    ]
    this.back = weights.convolution(fourth, third, 1)
    this.last = weights.convolution(third, third, 3)
    this.answer = weights.convolution(third, 3, 1)
  }

  /** Column and row from the board's middle, and how sure it is (above 0) that there is a board. */
  look(colours: Float32Array): Float32Array {
    const values = new Float32Array(colours.length)
    for (let i = 0; i < values.length; i++) values[i] = colours[i] / 64 - 2
    const near = convolve({ side: VIEW, channels: 3, values }, this.near)
    const far = convolve(near, [...this.far, this.back])
    addTo(near.values, doubled(far).values)
    return convolve(convolve(near, [this.last]), [this.answer], -Infinity).values
  }
}

function doubled({ side, channels, values }: Field): Field {
  const result = new Float32Array(values.length * 4)
  for (let y = 0; y < 2 * side; y++) {
    for (let x = 0; x < 2 * side; x++) {
      const from = ((y >> 1) * side + (x >> 1)) * channels
      result.set(values.subarray(from, from + channels), (y * 2 * side + x) * channels)
    }
  }
  return { side: 2 * side, channels, values: result }
}
