import { errorMessage } from '@/core/errorMessage'
import type { MemoryCandidate, MemoryPlan } from '../builds/memoryPlan'

const MAX_ERROR_LENGTH = 120

export interface AllocatedMemory {
  memory: WebAssembly.Memory | null
  candidate: MemoryCandidate | null
  /** One text for each candidate that the platform refused. */
  errors: string[]
}

/** Takes the first memory of the plan that the platform gives. */
export function allocateEngineMemory(
  plan: MemoryPlan,
  log: (message: string) => void,
): AllocatedMemory {
  const errors: string[] = []
  for (const candidate of plan.candidates) {
    const size = `${candidate.key}MB`
    try {
      const memory = createMemory(candidate, plan.shared)
      if (memory) {
        log(`engine heap ${size}${plan.shared ? ' (shared)' : ''}`)
        return { memory, candidate, errors }
      }
      log('shared memory request produced a non-shared buffer, trying next candidate')
      errors.push(`${size}: non-shared buffer`)
    } catch (error) {
      const reason = errorMessage(error)
      log(`could not allocate ${size} heap: ${reason}`)
      errors.push(`${size}: ${reason}`.slice(0, MAX_ERROR_LENGTH))
    }
  }
  return { memory: null, candidate: null, errors }
}

/** null when the platform quietly gave memory that threads can't share. */
function createMemory(
  { initial, maximum }: MemoryCandidate,
  shared: boolean,
): WebAssembly.Memory | null {
  const memory = new WebAssembly.Memory({ initial, maximum, shared })
  const isUnshared =
    typeof SharedArrayBuffer !== 'undefined' && !(memory.buffer instanceof SharedArrayBuffer)
  return shared && isUnshared ? null : memory
}
