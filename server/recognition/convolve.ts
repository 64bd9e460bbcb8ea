import { readFileSync } from 'node:fs'

/** Outputs that stand together. */
const GROUP = 8
/** What is added to each of them, and by what its sum is multiplied. */
const HEAD_BYTES = 2 * GROUP * 4
/** Two weights for each output. */
const PAIR_BYTES = 2 * GROUP * 2
const LARGEST_NUMBER = 2 ** 15 - 1
const LARGEST_SUM = 2 ** 31 - 1

/** A matrix and what is added to its answers, as recognition/convolve.ts reads them. */
export interface Linear {
  inputs: number
  outputs: number
  /** For each group of outputs its head, then for every two inputs the weights of each output. */
  groups: Uint8Array
  /** The largest input with which no sum grows too large. */
  most: number
}

export interface Convolution extends Linear {
  size: number
  stride: number
  /** From one place that an output looks at to the next. */
  spread: number
}

/** Any number of pictures, one behind the other. Values of one place stand together: row, column, channel. */
export interface Field {
  /** Width and height of each. */
  side: number
  channels: number
  values: Float32Array
}

/** Whole numbers, a row for each output, and what they are to be multiplied by. */
export interface Matrix {
  values: Int8Array
  scales: Float32Array
}

/** Each place that an output looks at has so many channels. */
export function linear(
  { values, scales }: Matrix,
  bias: Float32Array,
  channels = values.length / bias.length,
): Linear {
  const outputs = bias.length
  const inputs = values.length / outputs
  const pairs = (inputs / channels) * Math.ceil(channels / 2)
  const groupBytes = HEAD_BYTES + pairs * PAIR_BYTES
  const groups = new Uint8Array(Math.ceil(outputs / GROUP) * groupBytes)
  const [heads, weights] = [new Float32Array(groups.buffer), new Int16Array(groups.buffer)]
  let largestSum = 1
  for (let output = 0; output < outputs; output++) {
    const inGroup = output % GROUP
    const start = Math.floor(output / GROUP) * groupBytes
    heads[start / 4 + inGroup] = bias[output]
    heads[start / 4 + GROUP + inGroup] = scales[output]
    let pair = (start + HEAD_BYTES) / 2 + 2 * inGroup
    let channel = 0
    let sum = 0
    const end = (output + 1) * inputs
    // Not by an iterator: these are millions, and the server begins anew with each picture.
    for (let i = end - inputs; i < end; i++) {
      weights[pair + (channel % 2)] = values[i]
      sum += Math.abs(values[i])
      channel = (channel + 1) % channels
      if (channel % 2 === 0) pair += PAIR_BYTES / 2
    }
    largestSum = Math.max(largestSum, sum)
  }
  // A fraction more would be rounded up, and a sum of nothing but such inputs would change its sign.
  const most = Math.min(LARGEST_NUMBER, Math.floor(LARGEST_SUM / largestSum))
  return { inputs, outputs, groups, most }
}

interface Module {
  memory: WebAssembly.Memory
  /** Where there is room for what it works on. */
  room: WebAssembly.Global<'i32'>
  convolve(
    values: number,
    amount: number,
    width: number,
    height: number,
    channels: number,
    size: number,
    stride: number,
    spread: number,
    matrix: number,
    groups: number,
    most: number,
    least: number,
    columns: number,
    rows: number,
    pictures: number,
    result: number,
  ): void
  attend(
    asked: number,
    rows: number,
    heads: number,
    size: number,
    shares: number,
    result: number,
  ): void
}

const file = readFileSync(new URL('convolve.wasm', import.meta.url))
const { exports } = new WebAssembly.Instance(new WebAssembly.Module(file))
const module = exports as unknown as Module
const ROOM = module.room.value

/** One layer after the other. Beyond a picture's edge there is nothing, and no answer is below `least`. */
export function convolve(field: Field, layers: readonly Convolution[], least = 0): Field {
  const { side, channels, values } = field
  const amount = values.length / (side * side * channels)
  return pass(values, { amount, width: side, height: side, channels }, layers, least)
}

/** Each row of `inputs`, of which there are at least four, times the matrix. */
export function multiply(inputs: Float32Array, matrix: Linear, least = -Infinity): Float32Array {
  const channels = matrix.inputs
  const shape = { amount: 1, width: inputs.length / channels, height: 1, channels }
  return pass(inputs, shape, [{ ...matrix, size: 1, stride: 1, spread: 1 }], least).values
}

interface Shape {
  amount: number
  width: number
  height: number
  channels: number
}

/** What one layer passes to the next, in full groups, stays in the module's memory. */
function pass(
  given: Float32Array,
  { amount, width, height, channels }: Shape,
  layers: readonly Convolution[],
  least: number,
): Field {
  let step = 0
  let values = ROOM + Math.max(...layers.map(({ groups }) => groups.length))
  new Float32Array(memoryOf(values + given.byteLength), values).set(given)
  for (const { groups, outputs, size, stride, spread, most } of layers) {
    const [columns, rows] = [Math.ceil(width / stride), Math.ceil(height / stride)]
    const rim = (size - 1) * spread
    const pairs = Math.ceil(channels / 2)
    const pictures = values + 4 * amount * width * height * channels
    const result = pictures + 4 * amount * (width + rim) * (height + rim) * pairs
    step = Math.ceil(outputs / GROUP) * GROUP
    const memory = memoryOf(result + 4 * amount * columns * rows * step)
    new Uint8Array(memory, ROOM).set(groups)
    module.convolve(
      values,
      amount,
      width,
      height,
      channels,
      size,
      stride,
      spread,
      ROOM,
      step / GROUP,
      most,
      least,
      columns,
      rows,
      pictures,
      result,
    )
    values = result
    ;[width, height, channels] = [columns, rows, outputs]
  }
  const found = new Float32Array(module.memory.buffer, values, amount * width * height * step)
  return { side: width, channels, values: withoutRest(found, step, channels) }
}

/** Where the last group isn't full. */
function withoutRest(found: Float32Array, step: number, outputs: number): Float32Array {
  if (step === outputs) return found.slice()
  const answers = new Float32Array((found.length / step) * outputs)
  for (let from = 0, to = 0; from < found.length; from += step) {
    for (let output = 0; output < outputs; output++, to++) answers[to] = found[from + output]
  }
  return answers
}

/** Each square's row holds its question, its name and what it has to say, for every head. */
export function attend(asked: Float32Array, rows: number, heads: number): Float32Array {
  const width = asked.length / rows / 3
  const result = ROOM + asked.byteLength
  const shares = result + 4 * rows * width
  new Float32Array(memoryOf(shares + 4 * rows), ROOM).set(asked)
  module.attend(ROOM, rows, heads, width / heads, shares, result)
  return new Float32Array(module.memory.buffer, result, rows * width).slice()
}

function memoryOf(bytes: number): ArrayBuffer {
  const lacking = bytes - module.memory.buffer.byteLength
  if (lacking > 0) module.memory.grow(Math.ceil(lacking / 65536))
  return module.memory.buffer
}
