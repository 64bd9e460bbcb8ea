import { type EngineLimits, hardwareThreads } from '../builds/engineLimits'
import { isMultiThreaded } from '../builds/engineVariant'

/** The name that an engine outside the browser goes by. */
export const NATIVE_BUILD = 'native'

const DEFAULT_HASH_MB = 256

/** 1 before an engine has told which build runs. */
export function maxThreadsOf(build: string, limits: EngineLimits | null): number {
  if (build === NATIVE_BUILD) return Math.max(1, limits?.maxThreads ?? 1)
  if (!isMultiThreaded(build)) return 1
  return Math.max(1, Math.min(hardwareThreads(), limits?.maxThreads ?? Infinity))
}

/** A whole-game analysis may take every thread, also those that the device's tier spares. */
export function analyzeThreadMaxOf(build: string, limits: EngineLimits | null): number {
  return isMultiThreaded(build) ? hardwareThreads() : maxThreadsOf(build, limits)
}

/** Megabytes. `ceiling` is what this device is known to survive. */
export function maxHashOf(build: string, limits: EngineLimits | null, ceiling: number): number {
  if (build === NATIVE_BUILD) return Math.min(limits?.maxHash ?? DEFAULT_HASH_MB, ceiling)
  const buildMax = defaultMaxHash(build)
  const tierMax = limits?.maxHash ?? buildMax
  return Math.min(limits?.devOverride ? tierMax : Math.min(buildMax, tierMax), ceiling)
}

function defaultMaxHash(build: string): number {
  if (build === 'single') return 64
  return build.includes('multi_simd') ? 512 : DEFAULT_HASH_MB
}
