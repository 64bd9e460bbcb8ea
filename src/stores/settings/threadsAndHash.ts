/*
 * Derives thread presets, slider ticks and an automatic hash size from the limits passed in. The
 * nearest preset is sought among the merged ticks, so the key it answers belongs to a tick of the
 * slider.
 */
import { readNumber } from '@/core/numbers'
import { readCount } from './readCount'

const HASH_MB_PER_THREAD = 64

export type ThreadPreset = 'eco' | 'balanced' | 'max'
export interface ThreadTick {
  at: number
  key: ThreadPreset
}

export function capThreads(threads: unknown, maxThreads: unknown): number {
  return Math.min(readCount(threads), readCount(maxThreads))
}

export function threadPresets(maxThreads: unknown): Record<ThreadPreset, number> {
  const max = readCount(maxThreads)
  // Rounding up keeps balanced at 1 when max is 1; a max of 5 gives 1, 3 and 5.
  return { eco: 1, balanced: Math.ceil(max / 2), max }
}

/** The preset counts as the ticks of a slider; where counts coincide, "balanced" names the tick first. */
export function threadPresetTicks(maxThreads: unknown): ThreadTick[] {
  const presets = threadPresets(maxThreads)
  const ticks: ThreadTick[] = []
  // With a max of 2, balanced and eco are both 1, so eco, coming last, gets no tick.
  for (const key of ['balanced', 'max', 'eco'] as const) {
    if (!ticks.some((tick) => tick.at === presets[key])) ticks.push({ at: presets[key], key })
  }
  return ticks.toSorted((a, b) => a.at - b.at)
}

export function threadPresetKey(threads: unknown, maxThreads: unknown): ThreadPreset {
  const count = capThreads(threads, maxThreads)
  // The ticks ascend and the comparison is strict, so the lower one wins a tie: with a max of 5, a
  // count of 2 gives eco.
  return threadPresetTicks(maxThreads).reduce((best, tick) =>
    Math.abs(tick.at - count) < Math.abs(best.at - count) ? tick : best,
  ).key
}

export function autoHashSize(threads: unknown, hashMax: unknown): number {
  return Math.min(readCount(threads) * HASH_MB_PER_THREAD, readCount(hashMax))
}

export function isAutoHash(
  hash: unknown,
  threads: unknown,
  maxThreads: unknown,
  hashMax: unknown,
): boolean {
  // Threads are capped before the size is worked out: 8 threads with a maximum of 4 give 256, or
  // hashMax if that is lower.
  return readNumber(hash) === autoHashSize(capThreads(threads, maxThreads), hashMax)
}
