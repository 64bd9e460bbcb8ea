const PROBE_TIMEOUT_MS = 1500

const HEADER = [0x00, 0x61, 0x73, 0x6d, 1, 0, 0, 0]
const RETURNS_VECTOR = [1, 5, 1, 0x60, 0, 1, 0x7b]
const RETURNS_NOTHING = [1, 4, 1, 0x60, 0, 0]
const ONE_FUNCTION = [3, 2, 1, 0]
const ONE_PAGE = [5, 3, 1, 0, 1]

/** i32.const 0, i8x16.splat, i8x16.popcnt */
const SIMD_CODE = [10, 10, 1, 8, 0, 0x41, 0, 0xfd, 15, 0xfd, 98, 0x0b]
/** i32.const 1, i8x16.splat, i32.const 2, i8x16.splat, i8x16.relaxed_swizzle */
const RELAXED_SIMD_CODE = [
  10, 15, 1, 13, 0, 0x41, 1, 0xfd, 15, 0x41, 2, 0xfd, 15, 0xfd, 0x80, 2, 0x0b,
]
/** i32.const 0 three times, memory.copy */
const BULK_MEMORY_CODE = [10, 14, 1, 12, 0, 0x41, 0, 0x41, 0, 0x41, 0, 0xfc, 10, 0, 0, 0x0b]

export function hasSimd(): boolean {
  return validates(RETURNS_VECTOR, ONE_FUNCTION, SIMD_CODE)
}

export function hasRelaxedSimd(): boolean {
  return validates(RETURNS_VECTOR, ONE_FUNCTION, RELAXED_SIMD_CODE)
}

/** Without it no build of the engine runs. */
export async function probeBulkMemory(): Promise<boolean> {
  return validates(RETURNS_NOTHING, ONE_FUNCTION, ONE_PAGE, BULK_MEMORY_CODE)
}

function validates(...sections: number[][]): boolean {
  try {
    return WebAssembly.validate(new Uint8Array([...HEADER, ...sections.flat()]))
  } catch {
    return false
  }
}

export function hasSharedMemory(): boolean {
  try {
    const { buffer } = new WebAssembly.Memory({ initial: 1, maximum: 1, shared: true })
    return buffer instanceof SharedArrayBuffer
  } catch {
    return false
  }
}

/**
 * Whether a worker may start workers, as the threads of the engine need. Only a clear no counts: a
 * probe that fails in another way says nothing about the engine.
 */
export function canNestWorkers(): Promise<boolean> {
  return new Promise((resolve) => {
    const probe = startProbe()
    if (!probe) {
      resolve(true)
      return
    }
    const settle = (answer: boolean) => {
      clearTimeout(timer)
      probe.terminate()
      resolve(answer)
    }
    const timer = setTimeout(settle, PROBE_TIMEOUT_MS, true)
    probe.addEventListener('message', ({ data }) => settle(data === true))
    probe.addEventListener('error', (event) => {
      event.preventDefault()
      settle(true)
    })
  })
}

function startProbe(): Worker | null {
  try {
    return new Worker('/nested-worker-probe.js')
  } catch {
    return null
  }
}
