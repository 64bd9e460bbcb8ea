import { roundTo } from '@/core/numbers'

export interface HaloOptions {
  /** How far the glow reaches beyond the ring. */
  glow?: number
  /** Opacity at the ring, and its share a third of the way out. */
  edge?: number
  mid?: number
  /** Degrees and thickness of the bright arc. */
  arcSpan?: number
  arcWidth?: number
  /** How far the arc lies within the ring. */
  inset?: number
  starSize?: number
}

export interface HaloShape {
  /** Radius of the whole glow. */
  outer: number
  /** Of the glow's radial gradient. */
  stops: { offset: number; opacity: number }[]
  /** Paths. */
  crescent: string
  star: string
  spark: { cx: number; cy: number; r: number }
}

const CENTRE = 50

/** Lines of the halo round the last moved piece, in a drawing of 100 × 100. */
export function haloShape(ringRadius: number, options: HaloOptions = {}): HaloShape {
  const { glow = 10, edge = 0.95, mid = 0.5, arcSpan = 70, arcWidth = 2.2 } = options
  const { inset = 1, starSize = 7.5 } = options
  const outer = ringRadius + glow
  const arcRadius = ringRadius - inset
  const spark = pointAt(0, arcRadius + 0.6 * arcWidth)
  return {
    outer: roundTo(outer, 3),
    stops: [
      { offset: 0, opacity: 0 },
      { offset: roundTo((ringRadius - 0.8) / outer, 3), opacity: 0 },
      { offset: roundTo(ringRadius / outer, 3), opacity: edge },
      {
        offset: roundTo((ringRadius + 0.35 * glow) / outer, 3),
        opacity: roundTo(edge * mid, 3),
      },
      { offset: 1, opacity: 0 },
    ],
    crescent: crescentPath(arcRadius, arcSpan, arcWidth),
    star: `${rhombus(spark, starSize, starSize * 0.13)} ${rhombus(spark, starSize * 0.13, starSize)}`,
    spark: { cx: spark.x, cy: spark.y, r: roundTo(1.3 * starSize, 3) },
  }
}

function crescentPath(radius: number, span: number, width: number): string {
  const start = pointAt(-span / 2, radius)
  const end = pointAt(span / 2, radius)
  const bulge = pointAt(0, radius + 2 * width)
  const r = roundTo(radius, 3)
  return `M${start.x} ${start.y}A${r} ${r} 0 0 1 ${end.x} ${end.y}Q${bulge.x} ${bulge.y} ${start.x} ${start.y}Z`
}

function rhombus({ x, y }: { x: number; y: number }, halfWidth: number, halfHeight: number) {
  const [left, right, top, bottom] = [
    x - halfWidth,
    x + halfWidth,
    y - halfHeight,
    y + halfHeight,
  ].map((value) => roundTo(value, 3))
  return `M${left} ${y}L${x} ${top}L${right} ${y}L${x} ${bottom}Z`
}

/** Degrees run clockwise from straight up. */
function pointAt(degrees: number, radius: number): { x: number; y: number } {
  const angle = ((degrees - 90) * Math.PI) / 180
  return {
    x: roundTo(CENTRE + radius * Math.cos(angle), 2),
    y: roundTo(CENTRE + radius * Math.sin(angle), 2),
  }
}
