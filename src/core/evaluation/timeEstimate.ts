import { isFiniteNumber } from '@/core/numbers'

const MAX_SAMPLES = 10
const MIN_SAMPLES = 3
const MINUTE = 60_000

/** The last durations, in milliseconds, with one more; anything but a duration is left out. */
export function pushDurationSample(
  samples: readonly number[],
  duration: number,
  max = MAX_SAMPLES,
): number[] {
  const isDuration = isFiniteNumber(duration) && duration > 0
  return (isDuration ? [...samples, duration] : [...samples]).slice(-max)
}

/** Nothing until enough positions are done to tell. */
export function estimateMinutesLeft(
  samples: readonly number[] | null | undefined,
  remaining: number,
  minSamples = MIN_SAMPLES,
): number | null {
  if (!samples || samples.length < minSamples || !(remaining > 0)) return null
  const mean = samples.reduce((sum, sample) => sum + sample, 0) / samples.length
  return Math.max(1, Math.ceil((mean * remaining) / MINUTE))
}
