import { clamp } from '@/core/numbers'

/** Left and right of the plot. */
export const SCORE_GRAPH_PAD = 6
/** What a layout keeps free for the graph. */
export const SCORE_GRAPH_HEIGHT = 94

const BADGE_DIAMETER = 16
const SMALL_BADGE_DIAMETER = 12
/** Points that stand closer get small badges. */
const MIN_BADGE_STEP = 6

/** Where the curve is drawn, in pixels of the graph's box. */
export interface PlotRect {
  left: number
  top: number
  right: number
  bottom: number
  width: number
  height: number
}

/** The margins keep a badge whole at either end and at 0 and 100 percent. */
export function graphPlotRect(
  width: number,
  height: number,
  { pad = SCORE_GRAPH_PAD, rightExtra = 8 }: { pad?: number; rightExtra?: number } = {},
): PlotRect {
  const margin = Math.max(pad, BADGE_DIAMETER / 2 + 1)
  const right = Math.max(pad, width - pad - rightExtra)
  const bottom = Math.max(margin, height - margin)
  return { left: pad, top: margin, right, bottom, width: right - pad, height: bottom - margin }
}

/** Pixels from one of `count` points to the next. */
export function graphStep(count: number, plot: PlotRect): number {
  return plot.width / Math.max(count - 1, 1)
}

export function graphX(index: number, count: number, plot: PlotRect): number {
  return count <= 1 ? plot.left + plot.width / 2 : plot.left + index * graphStep(count, plot)
}

export function graphY(winPercent: number, plot: PlotRect): number {
  return plot.top + (1 - winPercent / 100) * plot.height
}

/** The nearest point; -1 when there is none. */
export function graphIndexAt(x: number, count: number, plot: PlotRect): number {
  if (count <= 1) return count - 1
  return clamp(Math.round((x - plot.left) / graphStep(count, plot)), 0, count - 1)
}

export function badgeRadius(count: number, plot: PlotRect): number {
  const isDense = count > 1 && graphStep(count, plot) < MIN_BADGE_STEP
  return (isDense ? SMALL_BADGE_DIAMETER : BADGE_DIAMETER) / 2
}
