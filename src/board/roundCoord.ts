import { roundTo } from '@/core/numbers'

/** Coordinates in path texts; finer ones can't be seen. */
export function roundCoord(value: number): number {
  return roundTo(value, 2)
}
