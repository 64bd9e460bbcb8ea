import type { PlotRect } from './graphPlot'

export interface PillOptions {
  /** The point that the pill belongs to. */
  x: number
  y: number
  plot: PlotRect
  width: number
  height: number
  gap?: number
  /** Height at the bottom that belongs to something else. */
  bottomReserve?: number
  maxRight?: number
}

/** Beside the point's line, in the half of the plot where the point isn't. */
export function graphPillPlacement(options: PillOptions): { left: number; top: number } {
  const { x, y, plot, width, height, gap = 4, bottomReserve = 0, maxRight = plot.right } = options
  const isPointHigh = y < plot.top + plot.height / 2
  const top = isPointHigh ? Math.max(plot.top, plot.bottom - bottomReserve - height) : plot.top

  const right = x + gap
  if (right + width <= maxRight) return { left: right, top }
  const left = x - gap - width
  if (left >= plot.left) return { left, top }
  return { left: Math.max(plot.left, Math.min(right, maxRight - width)), top }
}
