import { clamp } from '@/core/numbers'
import type { Side } from '@/core/types'

const MIN_WINDOW = 2
const MAX_WINDOW = 8
const MIN_WEIGHT = 0.5
const MAX_WEIGHT = 12

type Series = readonly (number | null)[]

export interface SideAccuracy {
  w: number | null
  b: number | null
}

/** How well a move kept the mover's win percentage, 0 to 100. */
export function moveAccuracy(before: number, after: number): number
export function moveAccuracy(before: number | null, after: number | null): number | null
export function moveAccuracy(before: number | null, after: number | null): number | null {
  if (before === null || after === null) return null
  if (after >= before) return 100
  const fitted = 103.1668100711649 * Math.exp(-0.04354415386753951 * (before - after))
  return clamp(fitted - 3.166924740191411 + 1, 0, 100)
}

/** Of the whole population, not of a sample. */
export function stdDev(values: readonly number[]): number | null {
  if (values.length === 0) return null
  const mean = values.reduce((sum, value) => sum + value, 0) / values.length
  const squares = values.reduce((sum, value) => sum + (value - mean) ** 2, 0)
  return Math.sqrt(squares / values.length)
}

export function weightedMean(pairs: readonly (readonly [number, number])[]): number | null {
  const weights = pairs.reduce((sum, [, weight]) => sum + weight, 0)
  return weights === 0 ? null : pairs.reduce((sum, [x, weight]) => sum + x * weight, 0) / weights
}

export function harmonicMean(values: readonly number[]): number | null {
  if (values.length === 0) return null
  return values.length / values.reduce((sum, value) => sum + 1 / Math.max(value, 1e-9), 0)
}

/**
 * The accuracy of each side over red's win percentages, one a position. A move weighs more where the
 * game swings around it, and one bad move counts for more than an average would show.
 */
export function sideAccuracy(series: Series, first: Side = 'w'): SideAccuracy {
  const moves: Record<Side, [accuracy: number, weight: number][]> = { w: [], b: [] }
  const windows = slidingWindows(series)

  for (let index = 0; index + 1 < series.length; index++) {
    const mover = (index % 2 === 0) === (first === 'w') ? 'w' : 'b'
    const [before, after] = series.slice(index, index + 2)
    const accuracy = mover === 'w' ? moveAccuracy(before, after) : moveAccuracy(after, before)
    if (accuracy === null) continue
    const window = windows[Math.min(index, windows.length - 1)]
    moves[mover].push([accuracy, swingOf(window)])
  }
  return { w: combine(moves.w), b: combine(moves.b) }
}

/** The first window repeats, so that the opening moves have one each. */
function slidingWindows(series: Series): Series[] {
  const size = clamp(Math.floor((series.length - 1) / 10), MIN_WINDOW, MAX_WINDOW)
  const first = series.slice(0, size)
  const windows = Array.from({ length: Math.max(0, first.length - 2) }, () => first)
  for (let start = 0; start + size <= series.length; start++) {
    windows.push(series.slice(start, start + size))
  }
  return windows
}

function swingOf(window: Series): number {
  const known = window.filter((value) => value !== null)
  return clamp(stdDev(known) ?? MIN_WEIGHT, MIN_WEIGHT, MAX_WEIGHT)
}

function combine(moves: readonly (readonly [accuracy: number, weight: number])[]): number | null {
  const weighted = weightedMean(moves)
  const harmonic = harmonicMean(moves.map(([accuracy]) => accuracy))
  return weighted === null || harmonic === null ? null : clamp((weighted + harmonic) / 2, 0, 100)
}
