import { type EngineLimits, keepInitial, keepMaximum } from './engineLimits'

const PAGES_PER_MB = 16

/** Sizes that work where the device refuses the one that fits it best. */
const SMALLER_SIZES = [
  [282, 512],
  [256, 256],
  [96, 256],
] as const

export interface MemoryCandidate {
  key: string
  initialMB: number
  maximumMB: number
  /** Both in pages of 64 KiB. */
  initial: number
  maximum: number
}

/** The memories that the engine worker tries to get, one after the other. */
export interface MemoryPlan {
  shared: boolean
  candidates: MemoryCandidate[]
}

type MemoryLimits = Pick<EngineLimits, 'isMulti' | 'memoryInitialMB' | 'memoryMaximumMB'>

/** Every candidate is smaller than the one before. */
export function memoryCandidates(limits: MemoryLimits): MemoryPlan {
  const { isMulti, memoryInitialMB, memoryMaximumMB } = limits
  const candidates: MemoryCandidate[] = []
  for (const [initialMB, maximumMB] of [[memoryInitialMB, memoryMaximumMB], ...SMALLER_SIZES]) {
    const last = candidates.at(-1)
    const next = candidateOf(
      Math.min(initialMB, last?.initialMB ?? memoryMaximumMB),
      Math.min(maximumMB, last?.maximumMB ?? Infinity),
    )
    if (!candidates.some(({ key }) => key === next.key)) candidates.push(next)
  }
  return { shared: isMulti, candidates }
}

function candidateOf(wantedInitialMB: number, wantedMaximumMB: number): MemoryCandidate {
  const maximumMB = keepMaximum(wantedMaximumMB)
  const initialMB = keepInitial(wantedInitialMB, maximumMB)
  return {
    key: `${initialMB}/${maximumMB}`,
    initialMB,
    maximumMB,
    initial: initialMB * PAGES_PER_MB,
    maximum: maximumMB * PAGES_PER_MB,
  }
}
