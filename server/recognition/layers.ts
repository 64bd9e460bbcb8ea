/** The steps of a network. Values of one place stand together: row, column, channel. */

export interface Linear {
  /** One row for each output. */
  values: Float32Array
  inputs: number
  outputs: number
  bias: Float32Array
}

export interface Convolution extends Linear {
  size: number
  stride: number
  /** From one place that an output looks at to the next. */
  spread: number
}

export interface Field {
  /** Width and height. */
  side: number
  channels: number
  values: Float32Array
}

/** Each row of `inputs` times each row of the matrix. Four rows at a time share what is read of it. */
export function multiply(
  inputs: Float32Array,
  { values, inputs: length, outputs, bias }: Linear,
): Float32Array {
  const rows = inputs.length / length
  const result = new Float32Array(rows * outputs)
  let row = 0
  for (; row + 4 <= rows; row += 4) {
    const a0 = row * length
    const [a1, a2, a3] = [a0 + length, a0 + 2 * length, a0 + 3 * length]
    for (let output = 0; output < outputs; output++) {
      const b = output * length
      let [s0, s1, s2, s3] = [0, 0, 0, 0]
      for (let i = 0; i < length; i++) {
        const weight = values[b + i]
        s0 += inputs[a0 + i] * weight
        s1 += inputs[a1 + i] * weight
        s2 += inputs[a2 + i] * weight
        s3 += inputs[a3 + i] * weight
      }
      const to = row * outputs + output
      result[to] = s0 + bias[output]
      result[to + outputs] = s1 + bias[output]
      result[to + 2 * outputs] = s2 + bias[output]
      result[to + 3 * outputs] = s3 + bias[output]
    }
  }
  for (; row < rows; row++) {
    for (let output = 0; output < outputs; output++) {
      let sum = bias[output]
      for (let i = 0; i < length; i++) sum += inputs[row * length + i] * values[output * length + i]
      result[row * outputs + output] = sum
    }
  }
  return result
}

export function convolve(field: Field, layer: Convolution): Field {
  const side = Math.ceil(field.side / layer.stride)
  const values = multiply(gatherPatches(field, layer, side), layer)
  return { side, channels: layer.outputs, values }
}

/** What each output looks at, in a row of its own. Beyond the field's edge there is nothing. */
function gatherPatches(
  { side, channels, values }: Field,
  { size, stride, spread, inputs }: Convolution,
  newSide: number,
): Float32Array {
  const patches = new Float32Array(newSide * newSide * inputs)
  const reach = ((size - 1) / 2) * spread
  let to = 0
  for (let row = 0; row < newSide; row++) {
    for (let column = 0; column < newSide; column++) {
      for (let y = row * stride - reach, i = 0; i < size; i++, y += spread) {
        for (let x = column * stride - reach, j = 0; j < size; j++, x += spread, to += channels) {
          if (x < 0 || y < 0 || x >= side || y >= side) continue
          const from = (y * side + x) * channels
          for (let channel = 0; channel < channels; channel++) {
            patches[to + channel] = values[from + channel]
          }
        }
      }
    }
  }
  return patches
}

export function rectify<T extends Float32Array>(values: T): T {
  for (let i = 0; i < values.length; i++) if (values[i] < 0) values[i] = 0
  return values
}

export interface Norm {
  scale: Float32Array
  shift: Float32Array
}

/** Brings each row to the same mean and spread. */
export function normalize(values: Float32Array, { scale, shift }: Norm): Float32Array {
  const length = scale.length
  const result = new Float32Array(values.length)
  for (let start = 0; start < values.length; start += length) {
    const row = values.subarray(start, start + length)
    const { mean, deviation } = spreadOf(row)
    const factor = 1 / Math.sqrt(deviation ** 2 + 1e-5)
    for (let i = 0; i < length; i++) {
      result[start + i] = (row[i] - mean) * factor * scale[i] + shift[i]
    }
  }
  return result
}

export function spreadOf(values: Float32Array) {
  let [sum, squares] = [0, 0]
  for (const value of values) {
    sum += value
    squares += value * value
  }
  const mean = sum / values.length
  return { mean, deviation: Math.sqrt(Math.max(0, squares / values.length - mean * mean)) }
}

export function addTo(target: Float32Array, values: Float32Array) {
  for (let i = 0; i < target.length; i++) target[i] += values[i]
}

/** Turns each row into shares of one. */
export function softmax(values: Float32Array, length: number): Float32Array {
  for (let start = 0; start < values.length; start += length) {
    const row = values.subarray(start, start + length)
    const most = Math.max(...row)
    let sum = 0
    for (let i = 0; i < length; i++) sum += row[i] = Math.exp(row[i] - most)
    for (let i = 0; i < length; i++) row[i] /= sum
  }
  return values
}
