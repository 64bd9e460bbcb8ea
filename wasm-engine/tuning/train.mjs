/**
 * Trains the evaluation network on the positions of selfplay.mjs:
 *   node wasm-engine/tuning/train.mjs OUTPUT EPOCHS WORKERS FILE...
 * and writes the weights as the engine reads them. Each worker computes the gradient of its share of a
 * batch (see gradient/); the main thread adds them up and takes the step. All work on one memory.
 */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { Worker, isMainThread, parentPort, workerData } from 'node:worker_threads'
import { RECORD, createRandom } from './game.mjs'

const BATCH = 16384
const RATE = 0.005
/**
 * Held back to see whether the network learns or only remembers: the last games, whole, since the
 * positions of one game give each other away.
 */
const TEST_SHARE = 0.03
/**
 * Bytes of working room for each worker; `useRoom` lays out 1536 of them: two row lists of 256,
 * then the hidden layer and its slopes with 512 each.
 */
const ROOM = 16384

/** The engine counts activations to 255 and output weights in 64ths, the latter up to 127. */
const ACTIVATION_UNIT = 255
const OUTPUT_UNIT = 64
/**
 * 127 / 64 = 1.984375, the largest weight that still fits after `quantize`.
 */
const LARGEST_OUTPUT = 127 / OUTPUT_UNIT
const OUTPUT_SCALE = 400

function compileGradient() {
  const folder = mkdtempSync(join(tmpdir(), 'gradient-'))
  const output = join(folder, 'gradient.wasm')
  const source = fileURLToPath(new URL('gradient/index.ts', import.meta.url))
  const compiler = createRequire(import.meta.url).resolve('assemblyscript/bin/asc.js')
  // The memory comes from outside so that all instances can share one. The maximum here must not
  // be below the one `train` gives its memory, or instantiation fails.
  const memory = ['--importMemory', '--initialMemory', '1', '--maximumMemory', '65536']
  const features = ['--sharedMemory', '--enable', 'threads', '--enable', 'simd']
  // `abort=` drops the import of an abort function, so `instantiate` has only the memory to
  // supply.
  const rest = ['-O3', '--noAssert', '--runtime', 'stub', '--use', 'abort=', '--outFile', output]
  execFileSync(process.execPath, [compiler, source, ...memory, ...features, ...rest])
  const module = new WebAssembly.Module(readFileSync(output))
  rmSync(folder, { recursive: true })
  return module
}

function instantiate(module, memory) {
  return new WebAssembly.Instance(module, { env: { memory } }).exports
}

/**
 * The memory is shared, but the module's globals belong to each instance, so every worker sets its
 * own room before its first share. The answer carries only the summed error; the gradient stays in
 * shared memory.
 */
function runWorker({ module, memory, room }) {
  const kernel = instantiate(module, memory)
  kernel.useRoom(room)
  parentPort.on('message', (share) => parentPort.postMessage(kernel.learn(...share)))
}

/** Hands out memory, beginning behind the module's own constants. */
function createLayout() {
  // Address 0 is never handed out, which lets `learn` take a gradient of 0 to mean "errors only".
  let end = 65536
  return (bytes) => {
    const start = end
    // Rounds up to 64 bytes, 49000 to 49024 for instance: records have an odd length, and the
    // typed arrays that follow need offsets divisible by 4.
    end += Math.ceil(bytes / 64) * 64
    return start
  }
}

function fillWeights(weights, parts) {
  const random = createRandom(99)
  const spread = () => random(20001) / 10000 - 1
  for (let i = 0; i < parts.BIAS; i++) weights[i] = spread() * 0.1
  // Starts the hidden units inside 0 to 1, since a unit outside these limits passes no slope back.
  // The output biases keep the zeros of fresh memory.
  for (let i = parts.BIAS; i < parts.OUTPUT; i++) weights[i] = 0.3
  for (let i = parts.OUTPUT; i < parts.OUTPUT_BIAS; i++) weights[i] = spread() * 0.15
}

/** Adam: each weight moves at a pace of its own, by how steadily it was pushed. */
function createOptimizer(weights, parts) {
  const mean = new Float32Array(weights.length)
  const square = new Float32Array(weights.length)
  let steps = 0
  return (gradients, scale, rate) => {
    steps++
    // Makes up for averages that start at 0. In step 1, mean is 0.1 and the root of square about
    // 0.032 times the slope; the pace of about 0.32 times the rate turns this into a move of about
    // one rate.
    const pace = (rate * Math.sqrt(1 - 0.999 ** steps)) / (1 - 0.9 ** steps)
    for (let i = 0; i < weights.length; i++) {
      let slope = 0
      for (const gradient of gradients) slope += gradient[i]
      slope *= scale
      mean[i] += 0.1 * (slope - mean[i])
      square[i] += 0.001 * (slope * slope - square[i])
      // The tiny addend keeps a weight that has had no slope yet from becoming 0 / 0.
      weights[i] -= (pace * mean[i]) / (Math.sqrt(square[i]) + 1e-8)
    }
    // Clipped after each step, so that training already works with the limit the engine's numbers
    // have.
    for (let i = parts.OUTPUT; i < parts.OUTPUT_BIAS; i++) {
      weights[i] = Math.min(LARGEST_OUTPUT, Math.max(-LARGEST_OUTPUT, weights[i]))
    }
  }
}

/**
 * Only the first `length` entries change places; the held-back ones behind them stay put.
 */
function shuffle(order, length, random) {
  for (let i = length - 1; i > 0; i--) {
    const j = random(i + 1)
    const kept = order[i]
    order[i] = order[j]
    order[j] = kept
  }
}

/** Whole numbers of 2 bytes, in the order of the weights. */
function quantize(weights, parts) {
  // A bias of 0.3 becomes 77, an output weight of 1.984375 becomes 127 and an output bias of 0.5
  // becomes 200.
  const numbers = Int16Array.from(weights, (weight, index) => {
    if (index < parts.OUTPUT) return Math.round(weight * ACTIVATION_UNIT)
    return Math.round(weight * (index < parts.OUTPUT_BIAS ? OUTPUT_UNIT : OUTPUT_SCALE))
  })
  // Wraps the underlying bytes; passing the array itself would cut each number to one byte.
  return Buffer.from(numbers.buffer)
}

async function train([output, epochs, workers, ...files]) {
  const data = Buffer.concat(files.map((file) => readFileSync(file)))
  const total = data.length / RECORD
  const module = compileGradient()
  const threads = Number(workers)
  // Records and order, then 4 MiB for each thread and twice that for the first page and the
  // weights. `place` checks no limit, so larger parts need more here.
  const pages = Math.ceil((data.length + total * 4) / 65536) + 64 * (threads + 2)
  const memory = new WebAssembly.Memory({ initial: pages, maximum: 65536, shared: true })
  const { buffer } = memory
  const kernel = instantiate(module, memory)
  const parts = Object.fromEntries(
    ['BIAS', 'OUTPUT', 'OUTPUT_BIAS', 'SIZE'].map((name) => [name, kernel[name].value]),
  )

  const place = createLayout()
  const records = place(data.length)
  new Uint8Array(buffer).set(data, records)
  const orderAt = place(total * 4)
  const order = new Int32Array(buffer, orderAt, total)
  for (let i = 0; i < total; i++) order[i] = i
  const weightsAt = place(parts.SIZE * 4)
  const weights = new Float32Array(buffer, weightsAt, parts.SIZE)
  fillWeights(weights, parts)
  const shares = Array.from({ length: threads }, () => {
    const gradientAt = place(parts.SIZE * 4)
    const tools = { module, memory, room: place(ROOM) }
    const worker = new Worker(fileURLToPath(import.meta.url), { workerData: tools })
    return { worker, gradientAt, gradient: new Float32Array(buffer, gradientAt, parts.SIZE) }
  })

  // Weights change only between calls, when all workers have answered, so no locks are needed.
  // Each worker writes to a gradient of its own.
  async function learn(from, to, learning, round) {
    const size = Math.ceil((to - from) / threads)
    const errors = await Promise.all(
      shares.map(({ worker, gradientAt }, index) => {
        // With 5 positions and 4 threads the shares are 2, 2, 1 and 0. An empty share is sent too:
        // its worker clears the gradient, which would otherwise count again in the next step.
        const start = Math.min(to, from + index * size)
        const end = Math.min(to, start + size)
        const target = learning ? gradientAt : 0
        // The order must match the parameters of `learn` in gradient/index.ts.
        worker.postMessage([records, orderAt, start, end, weightsAt, target, round])
        return new Promise((resolve) => worker.once('message', resolve))
      }),
    )
    return errors.reduce((sum, error) => sum + error, 0)
  }

  const random = createRandom(5)
  const learnt = Math.floor(total * (1 - TEST_SHARE))
  const step = createOptimizer(weights, parts)
  const gradients = shares.map(({ gradient }) => gradient)
  console.log(`${total} positions`)
  for (let epoch = 0; epoch < Number(epochs); epoch++) {
    // Falls along a cosine from the full RATE in the first epoch towards a hundredth of it.
    const rate = RATE * (0.01 + 0.495 * (1 + Math.cos((Math.PI * epoch) / Number(epochs))))
    shuffle(order, learnt, random)
    let error = 0
    for (let from = 0; from < learnt; from += BATCH) {
      const to = Math.min(learnt, from + BATCH)
      error += await learn(from, to, true, epoch)
      step(gradients, 1 / (to - from), rate)
    }
    // Round 0 and an unshuffled order mirror the same positions each time, so the epochs can be
    // compared.
    const unseen = (await learn(learnt, total, false, 0)) / (total - learnt)
    console.log(`epoch ${epoch + 1}: ${(error / learnt).toFixed(5)}, unseen ${unseen.toFixed(5)}`)
    writeFileSync(output, quantize(weights, parts))
  }
  // Their message listeners would otherwise keep the process running.
  await Promise.all(shares.map(({ worker }) => worker.terminate()))
}

if (isMainThread) await train(process.argv.slice(2))
else runWorker(workerData)
