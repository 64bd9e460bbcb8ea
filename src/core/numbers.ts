export function clamp(value: number, min: number, max: number): number {
  return Math.min(Math.max(value, min), max)
}

export function isFiniteNumber(value: unknown): value is number {
  return Number.isFinite(value)
}

/** Reads a number from a setting or a form field, which may hold it as text. NaN for anything else. */
export function readNumber(value: unknown): number {
  if (typeof value === 'number') return value
  return typeof value === 'string' && value.trim() !== '' ? Number(value) : Number.NaN
}

/** Allows for rounding errors: the value may come from a slider or from stored text. */
export function isSameNumber(preset: number, value: unknown): boolean {
  return Math.abs(preset - readNumber(value)) < 1e-6
}

/**
 * Reads a count or a limit from a setting or a form field. The result is whole and never negative; it is 0 for
 * anything that is no number.
 */
export function readWhole(value: unknown): number {
  const number = Math.floor(readNumber(value))
  return isFiniteNumber(number) ? Math.max(0, number) : 0
}

export function roundTo(value: number, decimals: number): number {
  const scale = 10 ** decimals
  return Math.round(value * scale) / scale
}

export function roundToTenth(value: number): number {
  return roundTo(value, 1)
}

/** Skips values that aren't finite. For an even count, the result is the mean of the middle two. */
export function median(values: readonly number[], fallback = 1): number {
  const sorted = values.filter(isFiniteNumber).toSorted((a, b) => a - b)
  if (sorted.length === 0) return fallback
  const middle = sorted.length >> 1
  return sorted.length % 2 ? sorted[middle] : (sorted[middle - 1] + sorted[middle]) / 2
}
