/** The steps of a network between its products. */

export interface Norm {
  scale: Float32Array
  shift: Float32Array
}

/** Brings each row to the same mean and spread. */
export function normalize(values: Float32Array, { scale, shift }: Norm): Float32Array {
  // A row is as long as the norm's scale, so the values have to hold a whole number of such rows.
  const length = scale.length
  const result = new Float32Array(values.length)
  for (let start = 0; start < values.length; start += length) {
    const row = values.subarray(start, start + length)
    const { mean, deviation } = spreadOf(row)
    // The small addend keeps a row of equal numbers from dividing by zero: such a row comes out as
    // the shift alone.
    const factor = 1 / Math.sqrt(deviation ** 2 + 1e-5)
    for (let i = 0; i < length; i++) {
      result[start + i] = (row[i] - mean) * factor * scale[i] + shift[i]
    }
  }
  // The input stays as it was, since mix() adds what it works out from this result to that same
  // state.
  return result
}

export interface Spread {
  mean: number
  deviation: number
}

export function spreadOf(values: Float32Array): Spread {
  let [sum, squares] = [0, 0]
  for (const value of values) {
    sum += value
    squares += value * value
  }
  const mean = sum / values.length
  // Rounding can push the difference slightly below zero, whose root would be NaN.
  return { mean, deviation: Math.sqrt(Math.max(0, squares / values.length - mean * mean)) }
}

export function addTo(target: Float32Array, values: Float32Array) {
  for (let i = 0; i < target.length; i++) target[i] += values[i]
}

/** Turns each row into shares of one. */
export function softmax(values: Float32Array, length: number): Float32Array {
  for (let start = 0; start < values.length; start += length) {
    const row = values.subarray(start, start + length)
    // With the largest taken off, the highest power is exp(0) = 1, so nothing overflows: 1000 and
    // 1000 become 1 and 1, then a half each. The rows are views, so the values themselves are
    // overwritten.
    const most = Math.max(...row)
    let sum = 0
    for (let i = 0; i < length; i++) sum += row[i] = Math.exp(row[i] - most)
    for (let i = 0; i < length; i++) row[i] /= sum
  }
  return values
}
