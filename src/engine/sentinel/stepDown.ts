import { readWhole } from '@/core/numbers'

export const MIN_HASH_MB = 16
const HASH_STEP_MB = 64

export interface StepDown {
  newHash: number
  newThreads: number
  /** What was lowered. */
  target: 'hash' | 'threads' | 'none'
  changed: boolean
}

/** Smaller settings for an engine that took the page down with it: first less memory, then fewer threads. */
export function sentinelStepDown(hash: unknown, threads: unknown): StepDown {
  const oldHash = Math.max(MIN_HASH_MB, readWhole(hash))
  const oldThreads = Math.max(1, readWhole(threads))
  if (oldHash > HASH_STEP_MB) {
    const newHash = Math.max(MIN_HASH_MB, halveHash(oldHash))
    return { newHash, newThreads: oldThreads, target: 'hash', changed: newHash !== oldHash }
  }
  if (oldThreads > 1) {
    return { newHash: oldHash, newThreads: oldThreads - 1, target: 'threads', changed: true }
  }
  return { newHash: oldHash, newThreads: oldThreads, target: 'none', changed: false }
}

export function halveHash(hash: number): number {
  const half = Math.floor(hash / 2)
  if (half >= HASH_STEP_MB) return toStep(half)
  return half >= 32 ? 32 : MIN_HASH_MB
}

/** The most that may be asked for once a Hash of `killMin` has taken a page down. */
export function hashCeilingFor(killMin: number | null): number {
  if (!killMin || killMin <= 0) return Infinity
  return Math.max(HASH_STEP_MB, toStep(killMin / 2))
}

function toStep(hash: number): number {
  return Math.floor(hash / HASH_STEP_MB) * HASH_STEP_MB
}
