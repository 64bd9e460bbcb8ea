import type { Peak } from './findPeaks'
import { clamp } from '../numbers'

export const FILE_LINES = 9
export const RANK_LINES = 10

/** Evenly spaced lines along one side of a board. */
export interface LineFit {
  lines: number[]
  /** Whether each line lies on a peak. */
  matched: boolean[]
  missing: number
  /** Mean distance of the matched lines from their places, as a fraction of what is allowed. */
  cost: number
  /** The strength of the weakest peak that was matched. */
  strength: number
  span: number
}

/** Where the lines are expected. */
export interface LinePrior {
  first: number
  spacing: number
}

/** Places of the lines before they are compared with the peaks. */
interface LineRow {
  origin: number
  spacing: number
  count: number
  /** Which half of the lines `origin` holds for; the other one may be shifted. */
  half: number
}

const MAX_PEAKS = 40
const MAX_MISSING = 2
/** A share of the distance from the first to the last line. */
const TOLERANCE = 0.015
/** Many boards draw the river a little wider or narrower than a square. Of the spacing. */
const MAX_RIVER_SHIFT = 0.05
const MAX_PRIOR_SPACING_ERROR = 0.1
const MAX_PRIOR_FIRST_ERROR = 0.5
const SAME_COST = 1e-9

/** Tries every pair of peaks as every pair of lines. `size` is the picture's length along the lines' row. */
export function fitGridLines(
  peaks: readonly Peak[],
  size: number,
  count: typeof FILE_LINES | typeof RANK_LINES,
  prior: LinePrior | null = null,
): LineFit | null {
  const known = strongestPeaks(peaks)
  const anchors = anchorLines(count)
  let best: LineFit | null = null
  for (const [index, first] of known.entries()) {
    for (const second of known.slice(index + 1)) {
      for (const [from, to] of anchors) {
        const spacing = (second.pos - first.pos) / (to - from)
        if (!isLikelySpacing(spacing, size / 2 / (count - 1), prior)) continue
        const origin = first.pos - from * spacing
        const fit = placeLines({ origin, spacing, count, half: halfOf(from, count) }, known, size)
        if (!fit || (prior && !startsNear(fit, prior))) continue
        if (!best || isBetter(fit, best)) best = fit
      }
    }
  }
  return best
}

function strongestPeaks(peaks: readonly Peak[]): Peak[] {
  return peaks
    .toSorted((a, b) => b.strength - a.strength)
    .slice(0, MAX_PEAKS)
    .toSorted((a, b) => a.pos - b.pos)
}

/** Two lines of the same half tell the spacing; between the halves lies the river. */
function anchorLines(count: number): [from: number, to: number][] {
  const pairs: [number, number][] = []
  for (let from = 0; from < count; from++) {
    for (let to = from + 1; to < count && halfOf(to, count) === halfOf(from, count); to++) {
      pairs.push([from, to])
    }
  }
  return pairs
}

/** The river runs between ranks, so files have one half only. */
function halfOf(line: number, count: number): number {
  return count === RANK_LINES && line >= RANK_LINES / 2 ? 1 : 0
}

function isLikelySpacing(spacing: number, least: number, prior: LinePrior | null): boolean {
  if (spacing < least) return false
  return !prior || Math.abs(spacing - prior.spacing) <= MAX_PRIOR_SPACING_ERROR * prior.spacing
}

function startsNear({ lines }: LineFit, { first, spacing }: LinePrior): boolean {
  return Math.abs(lines[0] - first) <= MAX_PRIOR_FIRST_ERROR * spacing
}

function placeLines(row: LineRow, peaks: readonly Peak[], size: number): LineFit | null {
  const { origin, spacing, count, half } = row
  const tolerance = Math.max(1, TOLERANCE * (count - 1) * spacing)
  const shift = riverShift(row, peaks, tolerance)
  const lines: number[] = []
  const matched: boolean[] = []
  let missing = 0
  let distances = 0
  let strength = Infinity
  for (let line = 0; line < count; line++) {
    const place = origin + line * spacing + (halfOf(line, count) === half ? 0 : shift)
    if (place < -tolerance || place > size - 1 + tolerance) return null

    const peak = nearestPeak(peaks, place)
    const distance = Math.abs(peak.pos - place)
    const isMatched = distance <= tolerance
    if (isMatched) {
      distances += distance
      strength = Math.min(strength, peak.strength)
    } else {
      missing += 1
      // Beside the picture's edge any spacing would find room for one more line.
      const isAtEdge = place < spacing / 4 || place > size - 1 - spacing / 4
      if (isAtEdge || missing > MAX_MISSING) return null
    }
    lines.push(isMatched ? peak.pos : place)
    matched.push(isMatched)
  }
  const cost = distances / ((count - missing) * tolerance)
  return { lines, matched, missing, cost, strength, span: lines[count - 1] - lines[0] }
}

/** How far the other half's lines lie from where an even spacing would put them. */
function riverShift(
  { origin, spacing, count, half }: LineRow,
  peaks: readonly Peak[],
  tolerance: number,
): number {
  const limit = MAX_RIVER_SHIFT * spacing
  const offsets: number[] = []
  for (let line = 0; line < count; line++) {
    if (halfOf(line, count) === half) continue
    const place = origin + line * spacing
    const offset = nearestPeak(peaks, place).pos - place
    if (Math.abs(offset) <= limit + tolerance) offsets.push(offset)
  }
  if (offsets.length === 0) return 0
  const middle = offsets.toSorted((a, b) => a - b)[offsets.length >> 1]
  return clamp(middle, -limit, limit)
}

function nearestPeak(peaks: readonly Peak[], place: number): Peak {
  return peaks.reduce((nearest, peak) =>
    Math.abs(peak.pos - place) < Math.abs(nearest.pos - place) ? peak : nearest,
  )
}

function isBetter(fit: LineFit, best: LineFit): boolean {
  if (fit.missing !== best.missing) return fit.missing < best.missing
  if (Math.abs(fit.cost - best.cost) > SAME_COST) return fit.cost < best.cost
  return fit.span > best.span
}
