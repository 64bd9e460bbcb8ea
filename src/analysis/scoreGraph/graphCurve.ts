/*
 * Builds SVG path strings for the score graph from its points. `graphCurvePaths` sorts the
 * segments between neighbours into a solid and a dashed path, while `graphAdvantageBands` cuts the
 * scored points into runs, adds the crossings with the 50 percent line and closes each run into an
 * area on either side.
 */
import { roundCoord } from '@/board/roundCoord'
import { graphX, graphY, type PlotRect } from './graphPlot'
import type { ScoreGraphPoint } from './graphPoints'

type Spot = [x: number, y: number]

function spotOf({ index, winPercent }: ScoreGraphPoint, count: number, plot: PlotRect): Spot {
  return [graphX(index, count, plot), graphY(winPercent, plot)]
}

function pathTo(letter: 'M' | 'L', spot: Spot): string {
  return letter + spot.map(roundCoord).join(' ')
}

/** The curve; dashed where a move has no score. */
export function graphCurvePaths(
  points: readonly ScoreGraphPoint[],
  plot: PlotRect,
): { solid: string; dashed: string } {
  let solid = ''
  let dashed = ''
  // After a solid segment the pen already stands where the next one starts, so three scored points
  // give one M and two L, an unbroken line.
  let isOnSolid = false
  for (const [index, point] of points.entries()) {
    if (index === 0) continue
    const before = points[index - 1]
    const start = pathTo('M', spotOf(before, points.length, plot))
    const end = pathTo('L', spotOf(point, points.length, plot))
    const isSolid = before.analyzed && point.analyzed
    if (isSolid) solid += isOnSolid ? end : start + end
    else dashed += start + end
    isOnSolid = isSolid
  }
  return { solid, dashed }
}

/** The areas between the curve and the middle line, above and below it. */
export function graphAdvantageBands(
  points: readonly ScoreGraphPoint[],
  plot: PlotRect,
): { upper: string; lower: string } {
  const middle = graphY(50, plot)
  const outlines = analyzedRuns(points).map((run) =>
    withCrossings(
      run.map((point) => spotOf(point, points.length, plot)),
      middle,
    ),
  )
  // y grows downwards, so `Math.min` keeps what lies above the middle and flattens the rest onto
  // it; `Math.max` does the reverse.
  const band = (pick: (y: number, middle: number) => number) =>
    outlines.map((outline) => bandPath(outline, middle, pick)).join('')
  return { upper: band(Math.min), lower: band(Math.max) }
}

/** Neighbours that all have a score; one alone has no area. */
function analyzedRuns(points: readonly ScoreGraphPoint[]): ScoreGraphPoint[][] {
  // Scores at 0, 1, 2 and 4 but not at 3 give the runs 0 to 2 and 4, and the second is dropped.
  const runs: ScoreGraphPoint[][] = [[]]
  for (const point of points) {
    if (point.analyzed) runs.at(-1)?.push(point)
    else runs.push([])
  }
  return runs.filter((run) => run.length > 1)
}

/** Adds the places where the curve crosses the middle line, so that both areas end there. */
function withCrossings(spots: readonly Spot[], middle: number): Spot[] {
  return spots.flatMap((spot, index): Spot[] => {
    if (index === 0) return [spot]
    const [x1, y1] = spots[index - 1]
    const [x2, y2] = spot
    // Both ends on one side, or one of them on the middle, need no extra spot. Past this check y1
    // and y2 differ, so the divisor below isn't zero.
    if ((y1 - middle) * (y2 - middle) >= 0) return [spot]
    // From (10, 20) to (20, 60) with the middle at 40 this gives 10 + 10 * 20 / 40 = 15.
    const crossing = x1 + ((x2 - x1) * (middle - y1)) / (y2 - y1)
    return [[crossing, middle], spot]
  })
}

function bandPath(
  outline: readonly Spot[],
  middle: number,
  pick: (y: number, middle: number) => number,
): string {
  const [first] = outline[0]
  const [last] = outline[outline.length - 1]
  const edge = outline.map(([x, y]) => pathTo('L', [x, pick(y, middle)])).join('')
  return `${pathTo('M', [first, middle])}${edge}${pathTo('L', [last, middle])}Z`
}
