export function clamp(value: number, min: number, max: number): number {
  return Math.min(Math.max(value, min), max)
}

export function isFiniteNumber(value: unknown): value is number {
  return Number.isFinite(value)
}

/** The number that a setting or a form field stands for, as a number or as text; NaN when it stands for none. */
export function readNumber(value: unknown): number {
  if (typeof value === 'number') return value
  return typeof value === 'string' && value.trim() !== '' ? Number(value) : Number.NaN
}

/** Presets pass through sliders and stored text, which may leave a rounding error. */
export function isSameNumber(preset: number, value: unknown): boolean {
  return Math.abs(preset - readNumber(value)) < 1e-6
}

/** A count or limit from a setting or form field: whole and not negative, 0 when it is none. */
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

/** Of the finite ones among the values; the mean of the middle two when their count is even. */
export function median(values: readonly number[], fallback = 1): number {
  const sorted = values.filter(isFiniteNumber).toSorted((a, b) => a - b)
  if (sorted.length === 0) return fallback
  const middle = sorted.length >> 1
  return sorted.length % 2 ? sorted[middle] : (sorted[middle - 1] + sorted[middle]) / 2
}
