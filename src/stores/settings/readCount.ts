import { readNumber } from '@/core/numbers'

/** Counts of threads and megabytes: whole and at least 1, whatever was stored. */
export function readCount(value: unknown): number {
  const count = Math.floor(readNumber(value))
  return count >= 1 ? count : 1
}
