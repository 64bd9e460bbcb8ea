import { clamp } from '@/core/numbers'
import { DEFAULT_ARROW_HEAD_SIZE } from '../arrows/moveArrows'
import type { Spot } from '../squares'

/** A pill lying on its side; a disc when it is no wider than high. */
export interface Pill extends Spot {
  halfWidth: number
  radius: number
}

/** On the reference board. */
export type ArrowEnd = readonly [x: number, y: number]

/** What a label needs for its place: its arrow and its size. */
export interface ArrowLabelBody extends Omit<Pill, keyof Spot> {
  from: ArrowEnd
  to: ArrowEnd
}

export interface Size {
  width: number
  height: number
}

/** Between two places that are tried. */
const STEP = 4
/** Room for the label's rim. */
const EDGE = 1
const GAP = 1.5
/** A hidden number is lost, a piece can be told by what is left of it. */
const LABEL_WEIGHT = 20
/** Without its head an arrow doesn't tell where it ends. */
const HEAD_WEIGHT = 4
/** Where two arrows run over each other, nobody can tell whose number it is. */
const SHARED_WEIGHT = 2
/** No position has more moves, and each label is weighed against all others. */
const MAX_LABELS = 100

/**
 * Puts each label on the middle of its arrow, or as near to it as it covers neither a piece, an arrow's head, an earlier
 * label nor a stretch that another arrow shares, and never beyond the canvas. The places follow from the arguments
 * alone, so that labels stand still while the engine thinks. A damaged game can hold thousands of arrows: only the first
 * get a label.
 */
export function placeArrowLabels<Label extends ArrowLabelBody>(
  given: readonly Label[],
  canvas: Size,
  pieces: readonly Pill[] = [],
): (Label & Spot)[] {
  const labels = given.slice(0, MAX_LABELS)
  const heads = labels.map(arrowHead)
  const placed: (Label & Spot)[] = []
  for (const label of labels) {
    const fellows = labels.filter((other) => other !== label && isOnLine(other, label))
    const coverage = (spot: Spot) => {
      const pill = { ...spot, halfWidth: label.halfWidth, radius: label.radius }
      return (
        covered(pill, pieces) +
        HEAD_WEIGHT * covered(pill, heads) +
        SHARED_WEIGHT *
          covered(
            pill,
            fellows.map((arrow) => nearestOnShaft(arrow, spot)),
          ) +
        LABEL_WEIGHT * covered(pill, placed)
      )
    }
    placed.push({ ...label, ...freestSpot(spotsOnShaft(label, canvas), coverage) })
  }
  return placed
}

/** Whether both ends of one arrow lie on the line of the other. */
function isOnLine({ from, to }: ArrowLabelBody, line: ArrowLabelBody): boolean {
  const [x, y] = line.from
  const [dx, dy] = [line.to[0] - x, line.to[1] - y]
  const length = Math.hypot(dx, dy)
  return [from, to].every((end) => Math.abs(dx * (end[1] - y) - dy * (end[0] - x)) < length)
}

function nearestOnShaft({ from: [x1, y1], to: [x2, y2] }: ArrowLabelBody, { x, y }: Spot): Pill {
  const [dx, dy] = [x2 - x1, y2 - y1]
  const share = clamp(((x - x1) * dx + (y - y1) * dy) / (dx * dx + dy * dy || 1), 0, 1)
  return { x: x1 + share * dx, y: y1 + share * dy, halfWidth: 0, radius: 0 }
}

function arrowHead({ from: [x1, y1], to: [x2, y2] }: ArrowLabelBody): Pill {
  const length = Math.hypot(x2 - x1, y2 - y1)
  const radius = Math.min(DEFAULT_ARROW_HEAD_SIZE, length / 2) / 2
  const share = length > 0 ? radius / length : 0
  return { x: x2 - (x2 - x1) * share, y: y2 - (y2 - y1) * share, halfWidth: radius, radius }
}

/** From the middle outwards, first towards the moving piece. */
function spotsOnShaft({ from, to, halfWidth, radius }: ArrowLabelBody, canvas: Size): Spot[] {
  const [x1, y1] = from
  const [x2, y2] = to
  const length = Math.hypot(x2 - x1, y2 - y1)
  const shares = [0.5]
  for (let shift = STEP; shift < length / 2; shift += STEP) {
    shares.push(0.5 - shift / length, 0.5 + shift / length)
  }
  return shares.map((share) => ({
    x: keepWithin(x1 + (x2 - x1) * share, halfWidth + EDGE, canvas.width),
    y: keepWithin(y1 + (y2 - y1) * share, radius + EDGE, canvas.height),
  }))
}

function keepWithin(center: number, margin: number, size: number): number {
  return Math.max(margin, Math.min(center, size - margin))
}

function freestSpot([middle, ...others]: readonly Spot[], coverage: (spot: Spot) => number): Spot {
  let best = middle
  let least = coverage(middle)
  for (const spot of others) {
    if (least === 0) break
    const cost = coverage(spot)
    if (cost < least) {
      best = spot
      least = cost
    }
  }
  return best
}

/** Squares keep a label between two pieces half way, where it takes least of either. */
function covered(pill: Pill, others: readonly Pill[]): number {
  return others.reduce((sum, other) => sum + overlap(pill, other) ** 2, 0)
}

function overlap(a: Pill, b: Pill): number {
  const reach = a.radius + b.radius + GAP
  const dy = Math.abs(a.y - b.y)
  const straight = a.halfWidth - a.radius + b.halfWidth - b.radius
  const dx = Math.max(0, Math.abs(a.x - b.x) - straight)
  // Most are far apart, and there are many.
  if (dx >= reach || dy >= reach) return 0
  return Math.max(0, reach - Math.hypot(dx, dy))
}
