/*
 * Works out how many threads, how much hash and how much WebAssembly memory a build of the engine
 * may use on a device. The row of the device's tier is the start; the kind of build, the machine's
 * thread count and fixed bounds then narrow it. The memory plan takes its first candidate from the
 * result, and the two clamp functions cut requested settings down to it. All sizes are whole
 * megabytes until the memory plan turns them into pages.
 */
import { clamp, isFiniteNumber, readWhole } from '@/core/numbers'
import { type DeviceTier, deviceTier } from './deviceTier'
import { isMultiThreaded } from './engineVariant'

const DEFAULT_HASH_MB = 16
const MIN_MEMORY_MB = 64
const MAX_MEMORY_MB = 4096
/**
 * Gives way to a smaller maximum: with 64 as the maximum, the memory starts at 64.
 */
const MIN_INITIAL_MEMORY_MB = 96
export const SINGLE_INITIAL_MEMORY_MAX = 224

interface TierLimits {
  /** Megabytes, as all sizes here. */
  maxHashMulti: number
  maxHashSingle: number
  /**
   * Counts only for builds with threads; Infinity leaves the machine's own count as the limit.
   */
  threadCap: number
  memoryInitialMB: number
  memoryMaximumMB: number
}

/** Beyond these, browsers are known to end the page without a word. */
export const TIER_LIMITS: Readonly<Record<DeviceTier, TierLimits>> = {
  ios: {
    maxHashMulti: 128,
    maxHashSingle: 128,
    threadCap: 4,
    memoryInitialMB: 408,
    memoryMaximumMB: 512,
  },
  android: {
    maxHashMulti: 512,
    maxHashSingle: 256,
    threadCap: Infinity,
    memoryInitialMB: 512,
    memoryMaximumMB: 1024,
  },
  default: {
    maxHashMulti: 512,
    maxHashSingle: 256,
    threadCap: Infinity,
    memoryInitialMB: 512,
    memoryMaximumMB: 2048,
  },
}

export interface EngineLimits {
  tier: DeviceTier
  mode: 'multi' | 'single'
  isMulti: boolean
  maxHash: number
  maxThreads: number
  memoryInitialMB: number
  memoryMaximumMB: number
  /** A developer's own limits are in force. */
  devOverride: boolean
}

/** Limits in megabytes that a developer's build puts in place of the tier's; 0 leaves the tier's. */
export function devLimitOverrides(): { hashMax: number; heapMax: number } {
  return { hashMax: 0, heapMax: 0 }
}

/**
 * On iOS with 8 cores, a build with threads gets 4 threads, 128 of hash and memory from 408 to
 * 512; one without gets 1 thread, the same hash and 224 to 512.
 */
export function engineLimits(
  variant: string,
  { tier = deviceTier() }: { tier?: DeviceTier } = {},
): EngineLimits {
  const row = TIER_LIMITS[tier]
  const isMulti = isMultiThreaded(variant)
  const { hashMax, heapMax } = devLimitOverrides()
  const initial = isMulti
    ? row.memoryInitialMB
    : Math.min(SINGLE_INITIAL_MEMORY_MAX, row.memoryInitialMB)
  // Settled before the initial size, which may not exceed it.
  const memoryMaximumMB = keepMaximum(heapMax > 0 ? heapMax : row.memoryMaximumMB)
  return {
    tier,
    mode: isMulti ? 'multi' : 'single',
    isMulti,
    maxHash: hashMax > 0 ? hashMax : isMulti ? row.maxHashMulti : row.maxHashSingle,
    maxThreads: Math.max(1, Math.min(isMulti ? row.threadCap : 1, hardwareThreads())),
    memoryInitialMB: keepInitial(initial, memoryMaximumMB),
    memoryMaximumMB,
    devOverride: hashMax > 0 || heapMax > 0,
  }
}

/** The platform's count; 1 where it doesn't tell. */
export function hardwareThreads(): number {
  return typeof navigator === 'undefined'
    ? 1
    : Math.max(1, readWhole(navigator.hardwareConcurrency))
}

/**
 * A size that isn't finite falls to the smallest maximum, not the largest. Fractions are cut off,
 * and 9000 becomes 4096.
 */
export function keepMaximum(sizeMB: number): number {
  return isFiniteNumber(sizeMB)
    ? clamp(Math.floor(sizeMB), MIN_MEMORY_MB, MAX_MEMORY_MB)
    : MIN_MEMORY_MB
}

/**
 * The maximum is applied last and so wins over the lower bound, because WebAssembly refuses a
 * memory whose initial size is above its maximum.
 */
export function keepInitial(sizeMB: number, maximumMB: number): number {
  return Math.min(Math.max(Math.floor(sizeMB), MIN_INITIAL_MEMORY_MB), maximumMB)
}

/**
 * The default is cut to the limit as well. There is no other lower bound, so a request for 8 stays
 * 8.
 */
export function clampHash(requested: unknown, { maxHash }: Pick<EngineLimits, 'maxHash'>): number {
  return Math.min(readWhole(requested) || DEFAULT_HASH_MB, maxHash)
}

export function clampThreads(
  requested: unknown,
  { maxThreads }: Pick<EngineLimits, 'maxThreads'>,
): number {
  return clamp(readWhole(requested), 1, maxThreads)
}
