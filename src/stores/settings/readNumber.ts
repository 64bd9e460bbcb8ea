/** The number that a stored value stands for, as a number or as text; NaN when it stands for none. */
export function readNumber(value: unknown): number {
  if (typeof value === 'number') return value
  return typeof value === 'string' && value.trim() !== '' ? Number(value) : Number.NaN
}

/** Counts of threads and megabytes: whole and at least 1, whatever was stored. */
export function readCount(value: unknown): number {
  const count = Math.floor(readNumber(value))
  return count >= 1 ? count : 1
}
