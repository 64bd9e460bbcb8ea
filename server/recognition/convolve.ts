import { readFileSync } from 'node:fs'

/** Outputs that stand together. */
const GROUP = 8

/** A matrix and what is added to its answers, as recognition/convolve.ts reads them. */
export interface Linear {
  inputs: number
  outputs: number
  /** For each group of outputs what is added, then for each input the weight of every output. */
  groups: Float32Array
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

export function linear(values: Float32Array, bias: Float32Array): Linear {
  const outputs = bias.length
  const inputs = values.length / outputs
  const groups = new Float32Array(wholeGroups(outputs) * (inputs + 1))
  for (let output = 0; output < outputs; output++) {
    const inGroup = output % GROUP
    let at = (output - inGroup) * (inputs + 1) + inGroup
    groups[at] = bias[output]
    const row = output * inputs
    for (let i = 0; i < inputs; i++) groups[(at += GROUP)] = values[row + i]
  }
  return { inputs, outputs, groups }
}

const wholeGroups = (outputs: number) => Math.ceil(outputs / GROUP) * GROUP

interface Module {
  memory: WebAssembly.Memory
  convolve(
    pictures: number,
    amount: number,
    width: number,
    channels: number,
    size: number,
    stride: number,
    spread: number,
    matrix: number,
    groups: number,
    least: number,
    columns: number,
    rows: number,
    result: number,
  ): void
}

const file = readFileSync(new URL('convolve.wasm', import.meta.url))
const { exports } = new WebAssembly.Instance(new WebAssembly.Module(file))
const module = exports as unknown as Module

/** Beyond a picture's edge there is nothing. No answer is below `least`. */
export function convolve({ side, channels, values }: Field, layer: Convolution, least = 0): Field {
  const reach = ((layer.size - 1) / 2) * layer.spread
  const width = side + 2 * reach
  const amount = values.length / (side * side * channels)
  const newSide = Math.ceil(side / layer.stride)
  const shape = { amount, width, height: width, channels, columns: newSide, rows: newSide }
  const answers = answer(shape, layer, least, (pictures) => {
    pictures.fill(0)
    for (let row = 0; row < amount * side; row++) {
      const line = Math.floor(row / side) * width + (row % side) + reach
      const start = row * side * channels
      pictures.set(
        values.subarray(start, start + side * channels),
        (line * width + reach) * channels,
      )
    }
  })
  return { side: newSide, channels: layer.outputs, values: answers }
}

/** Each row of `inputs`, of which there are at least four, times the matrix. */
export function multiply(inputs: Float32Array, matrix: Linear, least = -Infinity): Float32Array {
  const channels = matrix.inputs
  const width = inputs.length / channels
  const shape = { amount: 1, width, height: 1, channels, columns: width, rows: 1 }
  const layer = { ...matrix, size: 1, stride: 1, spread: 1 }
  return answer(shape, layer, least, (pictures) => pictures.set(inputs))
}

/** Pictures with a rim, and the columns and rows of the answers to each. */
interface Shape {
  amount: number
  width: number
  height: number
  channels: number
  columns: number
  rows: number
}

function answer(
  { amount, width, height, channels, columns, rows }: Shape,
  { groups, outputs, size, stride, spread }: Convolution,
  least: number,
  fill: (pictures: Float32Array) => void,
): Float32Array {
  const places = amount * columns * rows
  const step = wholeGroups(outputs)
  const start = groups.length
  const end = start + amount * width * height * channels
  const numbers = numbersOfMemory(end + places * step)
  numbers.set(groups)
  fill(numbers.subarray(start, end))
  module.convolve(
    4 * start,
    amount,
    width,
    channels,
    size,
    stride,
    spread,
    0,
    step / GROUP,
    least,
    columns,
    rows,
    4 * end,
  )
  if (step === outputs) return numbers.slice(end, end + places * step)
  const answers = new Float32Array(places * outputs)
  for (let place = 0; place < places; place++) {
    const from = end + place * step
    answers.set(numbers.subarray(from, from + outputs), place * outputs)
  }
  return answers
}

function numbersOfMemory(amount: number): Float32Array {
  const lacking = 4 * amount - module.memory.buffer.byteLength
  if (lacking > 0) module.memory.grow(Math.ceil(lacking / 65536))
  return new Float32Array(module.memory.buffer)
}
