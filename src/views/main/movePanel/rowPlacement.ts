import { clamp } from '@/core/numbers'

interface Band {
  top: number
  bottom: number
}

/** Near the edges of a list a drag scrolls it, the faster the nearer, by so many pixels a frame. */
const EDGE = 40
const MAX_STEP = 12

/**
 * The place that a row dragged by `distance` would take: as many rows lie above it. The boxes are
 * those from before the drag; the other rows have been scrolled since, the dragged one hasn't.
 */
export function dropTarget(
  boxes: readonly Band[],
  from: number,
  distance: number,
  scrolled: number,
): number {
  const centreOf = ({ top, bottom }: Band) => (top + bottom) / 2
  const centre = centreOf(boxes[from]) + distance
  return boxes.filter((box, index) => index !== from && centreOf(box) - scrolled < centre).length
}

/** How far each row moves to open a gap at the target; the dragged row's place moves into the gap. */
export function rowShifts(boxes: readonly Band[], from: number, to: number): number[] {
  const heights = boxes.map(({ top, bottom }) => bottom - top)
  const step = Math.sign(to - from)
  const isPassed = (index: number) => (index - from) * step > 0 && (index - to) * step <= 0
  const passed = heights.filter((_, index) => isPassed(index))
  const ownShift = step * passed.reduce((sum, height) => sum + height, 0)
  return heights.map((_, index) => {
    if (index === from) return ownShift
    return isPassed(index) ? -step * heights[from] : 0
  })
}

/** By how much to scroll a list for a pointer at this height; negative goes up. */
export function scrollStep({ top, bottom }: Band, y: number): number {
  const depth = Math.max(top + EDGE - y, y - (bottom - EDGE))
  if (depth <= 0) return 0
  const step = Math.ceil((MAX_STEP * clamp(depth, 0, EDGE)) / EDGE)
  return y < (top + bottom) / 2 ? -step : step
}
