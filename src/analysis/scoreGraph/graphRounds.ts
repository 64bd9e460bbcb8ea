/*
 * Chooses which round numbers stand under the curve and where. The spacing comes first, from the
 * width of the plot and the count of points; then rounds off that spacing are dropped, and last
 * those whose text would reach into the reserved left end or past the right limit.
 */
import { graphStep, graphX, type PlotRect } from './graphPlot'
import type { ScoreGraphPoint } from './graphPoints'

const MIN_LABEL_GAP = 28
const DIGIT_WIDTH = 6
const ROUND_STEPS = [1, 2, 5, 10, 20, 50, 100, 200, 500]

export interface RoundLabel {
  round: number
  x: number
}

export interface RoundLabelOptions {
  minGap?: number
  /** Pixels at the left end that belong to something else. */
  reserveLeft?: number
  maxRight?: number
}

/** Every how many rounds a number fits under the curve. */
export function graphRoundStep(count: number, plot: PlotRect, minGap = MIN_LABEL_GAP): number {
  // A round takes two points, one for each side's move. With points 2.5 pixels apart it is 5 wide,
  // so a gap of 28 skips step 5 (25 pixels) and takes 10 (50 pixels).
  const roundWidth = 2 * graphStep(count, plot)
  return ROUND_STEPS.find((step) => step * roundWidth >= minGap) ?? 500
}

export function graphRoundLabels(
  points: readonly ScoreGraphPoint[],
  plot: PlotRect,
  { minGap, reserveLeft = 0, maxRight = Infinity }: RoundLabelOptions = {},
): RoundLabel[] {
  const step = graphRoundStep(points.length, plot, minGap)
  // Both moves of a round carry its number, so only the first of them gets the label.
  return points
    .filter(({ round }, index) => round % step === 0 && round !== points[index - 1]?.round)
    .map(({ round, index }) => ({ round, x: graphX(index, points.length, plot) }))
    .filter(({ round, x }) => {
      // The text is centred on `x`: "100" is taken as 18 pixels wide and needs 9 on either side.
      const half = (String(round).length * DIGIT_WIDTH) / 2
      return x - half >= plot.left + reserveLeft && x + half <= maxRight
    })
}
