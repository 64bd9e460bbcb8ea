import { addEquation, noEquations, solve } from './leastSquares'

/** Row by row; takes points of one plane to another, as a camera does. */
export type Homography = readonly number[]
export type Point = readonly [x: number, y: number]

export function movePoint([a, b, c, d, e, f, g, h, i]: Homography, [x, y]: Point): Point {
  const depth = g * x + h * y + i
  return [(a * x + b * y + c) / depth, (d * x + e * y + f) / depth]
}

export function scaleAndShift(scale: number, right: number, down: number): Homography {
  return [scale, 0, right, 0, scale, down, 0, 0, 1]
}

/** The corners of a rectangle, clockwise from the first, as the move leaves them. */
export function moveRectangle(
  move: Homography,
  [left, top]: Point,
  [right, bottom]: Point,
): readonly Point[] {
  const corners: Point[] = [
    [left, top],
    [right, top],
    [right, bottom],
    [left, bottom],
  ]
  return corners.map((corner) => movePoint(move, corner))
}

/** The second move is done first. */
export function joinMoves(last: Homography, first: Homography): Homography {
  return Array.from({ length: 9 }, (_, i) => {
    const [row, column] = [3 * Math.floor(i / 3), i % 3]
    return (
      last[row] * first[column] +
      last[row + 1] * first[column + 3] +
      last[row + 2] * first[column + 6]
    )
  })
}

export function turnBack([a, b, c, d, e, f, g, h, i]: Homography): Homography {
  return [
    e * i - f * h,
    c * h - b * i,
    b * f - c * e,
    f * g - d * i,
    a * i - c * g,
    c * d - a * f,
    d * h - e * g,
    b * g - a * h,
    a * e - b * d,
  ]
}

export interface Pair {
  from: Point
  to: Point
}

/** The move that brings the points nearest to their partners; four pairs are met exactly. */
export function fitHomography(
  pairs: readonly Pair[],
  weights?: ArrayLike<number>,
): Homography | null {
  const sums = noEquations(8)
  for (const [i, { from, to }] of pairs.entries()) {
    const [x, y] = from
    const [u, v] = to
    const weight = weights?.[i] ?? 1
    addEquation(sums, [x, y, 1, 0, 0, 0, -u * x, -u * y, u], weight)
    addEquation(sums, [0, 0, 0, x, y, 1, -v * x, -v * y, v], weight)
  }
  const solved = solve(sums)
  return solved && [...solved, 1]
}
