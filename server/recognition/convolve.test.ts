/*
 * Checks the compiled convolution against a slow, plain sum, and the limit on inputs against
 * overflow. `linear` packs the weights, `convolve` or `multiply` runs them, and `addUp` works out
 * the same answers directly from the unpacked weights. Its results must come in the same order:
 * picture, row, column, output.
 */
import { expect, it } from 'vitest'
import { type Convolution, type Field, convolve, linear, multiply } from './convolve'

/** Whole numbers, so that the order in which they are added changes nothing. */
const numbers = (amount: number) =>
  Float32Array.from({ length: amount }, (_, i) => ((i * 37) % 11) - 5)

// Outputs are packed in groups of eight: 3 and 10 leave the last group partly empty, 16 fills two.
// Three channels also leave half a pair of weights unused.
it.each([
  { side: 6, channels: 3, outputs: 3, size: 3, stride: 1, spread: 1 },
  { side: 9, channels: 2, outputs: 16, size: 5, stride: 2, spread: 1 },
  { side: 7, channels: 8, outputs: 10, size: 3, stride: 1, spread: 2 },
])('adds up what $outputs outputs see of several pictures: %o', (shape) => {
  const { side, channels, outputs, size, stride, spread } = shape
  const weights = Int8Array.from(numbers(outputs * size * size * channels))
  const scales = new Float32Array(outputs).fill(1)
  const bias = numbers(outputs)
  const field = { side, channels, values: numbers(3 * side * side * channels) }
  const layer = { ...linear({ values: weights, scales }, bias, channels), size, stride, spread }
  // Without -Infinity the default floor of 0 would cut off negative sums.
  expect([...convolve(field, [layer], -Infinity).values]).toEqual(
    addUp(field, layer, weights, bias),
  )
})

it('keeps the sign of the largest sum', () => {
  const inputs = 864
  const weights = { values: new Int8Array(inputs).fill(127), scales: new Float32Array([1]) }
  const matrix = linear(weights, new Float32Array(1))
  // About 19570.97. Rounded up to 19571, times 127 × 864, it would pass 2³¹ - 1 and turn negative.
  const largest = (2 ** 31 - 1) / (127 * inputs)
  const [sum] = multiply(new Float32Array(4 * inputs).fill(largest), matrix)
  expect(sum / 2 ** 31).toBeCloseTo(1, 3)
})

function addUp(
  { side, channels, values }: Field,
  { size, stride, spread, inputs }: Convolution,
  weights: Int8Array,
  bias: Float32Array,
): number[] {
  const at = (picture: number, y: number, x: number, channel: number) =>
    Math.min(x, y) < 0 || Math.max(x, y) >= side
      ? 0
      : values[((picture * side + y) * side + x) * channels + channel]
  // With side 9 and stride 2 these are 0, 2, 4, 6 and 8.
  const places = Array.from({ length: Math.ceil(side / stride) }, (_, i) => i * stride)
  const middle = (size - 1) / 2
  return [0, 1, 2].flatMap((picture) =>
    places.flatMap((top) =>
      places.flatMap((left) =>
        Array.from(bias, (sum, output) => {
          for (let i = 0; i < inputs; i++) {
            const [place, channel] = [Math.floor(i / channels), i % channels]
            const y = top + (Math.floor(place / size) - middle) * spread
            const x = left + ((place % size) - middle) * spread
            sum += weights[output * inputs + i] * at(picture, y, x, channel)
          }
          return sum
        }),
      ),
    ),
  )
}
