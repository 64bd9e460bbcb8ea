/**
 * Trains the evaluation network on the positions of selfplay.mjs:
 *   node wasm-engine/tuning/train.mjs OUTPUT EPOCHS WORKERS FILE...
 * and writes the weights as the engine reads them (see quantize). Each worker computes the gradient
 * of its share of a batch; the main thread adds them up and takes the step.
 */
/* oxlint-disable unicorn/require-post-message-target-origin -- workers have none */
import { readFileSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { Worker, isMainThread, parentPort, workerData } from 'node:worker_threads'
import {
  FEATURES,
  HIDDEN,
  STAGES,
  VALUE_SCALE,
  mirrored,
  readFeatures,
  stageOf,
} from './features.mjs'
import { RECORD, createRandom } from './game.mjs'

const BATCH = 16384
const RESULT_SHARE = 0.35
const RATE = 0.005
/** Held back to see whether the network learns or only remembers. */
const TEST_SHARE = 0.02

// Where each part lies among the weights.
const BIAS = FEATURES * HIDDEN
const OUTPUT = BIAS + HIDDEN
const OUTPUT_BIAS = OUTPUT + STAGES * HIDDEN * 2
const SIZE = OUTPUT_BIAS + STAGES

/** The engine counts activations to 255 and output weights in 64ths. */
const ACTIVATION_UNIT = 255
const OUTPUT_UNIT = 64
const LARGEST_OUTPUT = 127 / OUTPUT_UNIT
/** The network's output of 1 stands for this value. */
const OUTPUT_SCALE = 400

const sigmoid = (x) => 1 / (1 + Math.exp(-x))

function createNetwork(weights) {
  const own = new Int32Array(90)
  const other = new Int32Array(90)
  const hidden = new Float32Array(HIDDEN * 2)

  function activate(features, count, offset) {
    for (let h = 0; h < HIDDEN; h++) hidden[offset + h] = weights[BIAS + h]
    for (let i = 0; i < count; i++) {
      const row = features[i] * HIDDEN
      for (let h = 0; h < HIDDEN; h++) hidden[offset + h] += weights[row + h]
    }
  }

  function spread(features, count, gradient, deltas, offset) {
    for (let h = 0; h < HIDDEN; h++) gradient[BIAS + h] += deltas[offset + h]
    for (let i = 0; i < count; i++) {
      const row = features[i] * HIDDEN
      for (let h = 0; h < HIDDEN; h++) gradient[row + h] += deltas[offset + h]
    }
  }

  const deltas = new Float32Array(HIDDEN * 2)

  /** Adds one position's gradient, when asked for, and answers its squared error. */
  function learn(data, index, mirror, gradient) {
    const count = readFeatures(data, index, own, other)
    if (mirror) {
      for (let i = 0; i < count; i++) {
        own[i] = mirrored(own[i])
        other[i] = mirrored(other[i])
      }
    }
    activate(own, count, 0)
    activate(other, count, HIDDEN)
    const stage = stageOf(count)
    const row = OUTPUT + stage * HIDDEN * 2
    let output = weights[OUTPUT_BIAS + stage]
    for (let h = 0; h < HIDDEN * 2; h++) {
      const active = Math.min(Math.max(hidden[h], 0), 1)
      output += active * active * weights[row + h]
    }
    const start = index * RECORD
    const score = data[start + 47] | ((data[start + 48] << 24) >> 16)
    const target =
      (RESULT_SHARE * data[start + 46]) / 2 + (1 - RESULT_SHARE) * sigmoid(score / VALUE_SCALE)
    const expected = sigmoid((output * OUTPUT_SCALE) / VALUE_SCALE)
    const error = expected - target
    if (gradient === null) return error * error
    const slope = error * expected * (1 - expected)
    gradient[OUTPUT_BIAS + stage] += slope
    for (let h = 0; h < HIDDEN * 2; h++) {
      const active = Math.min(Math.max(hidden[h], 0), 1)
      gradient[row + h] += slope * active * active
      deltas[h] = active > 0 && active < 1 ? slope * weights[row + h] * 2 * active : 0
    }
    spread(own, count, gradient, deltas, 0)
    spread(other, count, gradient, deltas, HIDDEN)
    return error * error
  }

  return { learn }
}

// --- Workers -----------------------------------------------------------------------------------

function runWorker({ files, weights, gradient, order }) {
  const data = readAll(files)
  const network = createNetwork(new Float32Array(weights))
  const sums = new Float32Array(gradient)
  const positions = new Int32Array(order)
  parentPort.on('message', ({ from, to, learning }) => {
    if (learning) sums.fill(0)
    let error = 0
    for (let i = from; i < to; i++) {
      error += network.learn(data, positions[i], learning && (i & 1) === 1, learning ? sums : null)
    }
    parentPort.postMessage(error)
  })
}

function readAll(files) {
  return Buffer.concat(files.map((file) => readFileSync(file)))
}

// --- Training ----------------------------------------------------------------------------------

function createWeights() {
  const weights = new Float32Array(new SharedArrayBuffer(SIZE * 4))
  const random = createRandom(99)
  const spread = () => random(20001) / 10000 - 1
  for (let i = 0; i < BIAS; i++) weights[i] = spread() * 0.1
  for (let i = BIAS; i < OUTPUT; i++) weights[i] = 0.3
  for (let i = OUTPUT; i < OUTPUT_BIAS; i++) weights[i] = spread() * 0.15
  return weights
}

function createOptimizer(weights) {
  const mean = new Float32Array(SIZE)
  const square = new Float32Array(SIZE)
  let steps = 0
  return (gradients, scale, rate) => {
    steps++
    const correction = Math.sqrt(1 - 0.999 ** steps) / (1 - 0.9 ** steps)
    for (let i = 0; i < SIZE; i++) {
      let slope = 0
      for (const gradient of gradients) slope += gradient[i]
      slope *= scale
      mean[i] += 0.1 * (slope - mean[i])
      square[i] += 0.001 * (slope * slope - square[i])
      weights[i] -= (rate * correction * mean[i]) / (Math.sqrt(square[i]) + 1e-8)
    }
    for (let i = OUTPUT; i < OUTPUT_BIAS; i++) {
      weights[i] = Math.min(LARGEST_OUTPUT, Math.max(-LARGEST_OUTPUT, weights[i]))
    }
  }
}

function shuffle(order, length, random) {
  for (let i = length - 1; i > 0; i--) {
    const j = random(i + 1)
    const kept = order[i]
    order[i] = order[j]
    order[j] = kept
  }
}

/** Whole numbers of 2 bytes: features, their bias, and the output weights and biases by stage. */
function quantize(weights) {
  const numbers = Int16Array.from(weights, (weight, index) => {
    if (index < OUTPUT) return Math.round(weight * ACTIVATION_UNIT)
    if (index < OUTPUT_BIAS) return Math.round(weight * OUTPUT_UNIT)
    return Math.round(weight * OUTPUT_SCALE)
  })
  return Buffer.from(numbers.buffer)
}

async function train([output, epochs, workers, ...files]) {
  const total = readAll(files).length / RECORD
  const order = new Int32Array(new SharedArrayBuffer(total * 4))
  for (let i = 0; i < total; i++) order[i] = i
  const random = createRandom(5)
  shuffle(order, total, random)
  const learnt = Math.floor(total * (1 - TEST_SHARE))
  const weights = createWeights()
  const step = createOptimizer(weights)
  const threads = Array.from({ length: Number(workers) }, () => {
    const gradient = new SharedArrayBuffer(SIZE * 4)
    const shares = { files, weights: weights.buffer, gradient, order: order.buffer }
    const worker = new Worker(fileURLToPath(import.meta.url), { workerData: shares })
    return { worker, gradient: new Float32Array(gradient) }
  })

  async function runShares(from, to, learning) {
    const size = Math.ceil((to - from) / threads.length)
    const errors = await Promise.all(
      threads.map(
        ({ worker }, index) =>
          new Promise((resolve) => {
            const start = Math.min(to, from + index * size)
            worker.once('message', resolve)
            worker.postMessage({ from: start, to: Math.min(to, start + size), learning })
          }),
      ),
    )
    return errors.reduce((sum, error) => sum + error, 0)
  }

  console.log(`${total} positions`)
  for (let epoch = 0; epoch < Number(epochs); epoch++) {
    const progress = epoch / Number(epochs)
    const rate = RATE * (0.02 + 0.98 * 0.5 * (1 + Math.cos(Math.PI * progress)))
    shuffle(order, learnt, random)
    let error = 0
    for (let from = 0; from < learnt; from += BATCH) {
      const to = Math.min(learnt, from + BATCH)
      error += await runShares(from, to, true)
      step(
        threads.map(({ gradient }) => gradient),
        1 / (to - from),
        rate,
      )
    }
    const test = await runShares(learnt, total, false)
    console.log(
      `epoch ${epoch + 1}: error ${(error / learnt).toFixed(5)}, unseen ${(test / (total - learnt)).toFixed(5)}`,
    )
    writeFileSync(output, quantize(weights))
  }
  for (const { worker } of threads) await worker.terminate()
}

if (isMainThread) await train(process.argv.slice(2))
else runWorker(workerData)
