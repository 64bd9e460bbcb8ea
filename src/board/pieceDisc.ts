import { roundTo } from '@/core/numbers'

/** The round body of a piece in its picture: radius and shift of the centre, as fractions of the picture's size. */
export interface PieceDisc {
  r: number
  dx: number
  dy: number
}

/** Stands in wherever no disc was found. */
export const DEFAULT_PIECE_DISC: Readonly<PieceDisc> = Object.freeze({
  r: 0.442,
  dx: -0.028,
  dy: -0.025,
})

/** Pictures are drawn this wide and high before their disc is searched for. */
export const DISC_PICTURE_SIDE = 96

interface Point {
  x: number
  y: number
}

interface Circle extends Point {
  r: number
}

const MIN_COVERED_FRACTION = 0.05
const MIN_SOLID_ALPHA = 40
const MAX_FITS = 12
const MIN_POINTS = 8
const MIN_RADIUS = 0.3
const MAX_RADIUS = 0.55

/** Looks at the upper half of the rim only: shadows and sides of thick pieces lie below. */
export function detectPieceDisc(
  rgba: Uint8ClampedArray,
  width: number,
  height: number,
): PieceDisc | null {
  const threshold = solidAlpha(rgba, width * height)
  if (threshold === null) return null

  const isSolid = (x: number, y: number) => rgba[(y * width + x) * 4 + 3] >= threshold
  const circle = fitRim(upperEdge(isSolid, width, height))
  if (!circle) return null

  const r = circle.r / width
  if (r < MIN_RADIUS || r > MAX_RADIUS) return null
  return {
    r: roundTo(r, 3),
    dx: roundTo(circle.x / width - 0.5, 3),
    dy: roundTo(circle.y / height - 0.5, 3),
  }
}

/** Alpha from which a pixel belongs to the body and not to its shadow; null for an almost empty picture. */
function solidAlpha(rgba: Uint8ClampedArray, pixelCount: number): number | null {
  const countOf = new Uint32Array(256)
  for (let i = 3; i < rgba.length; i += 4) countOf[rgba[i]]++
  const covered = pixelCount - countOf[0]
  if (covered <= 0 || covered < pixelCount * MIN_COVERED_FRACTION) return null

  let median = 0
  let passed = 0
  while (passed <= Math.floor(covered / 2)) passed += countOf[++median]
  return Math.max(MIN_SOLID_ALPHA, 0.6 * median)
}

/** The outermost solid pixels from the left, the right and above. */
function upperEdge(
  isSolid: (x: number, y: number) => boolean,
  width: number,
  height: number,
): Point[] {
  const columns = Array.from({ length: width }, (_, x) => x)
  const rows = Array.from({ length: height }, (_, y) => y)
  const solidRows = rows.filter((y) => columns.some((x) => isSolid(x, y)))
  if (solidRows.length === 0) return []

  const top = solidRows[0]
  const middle = top + Math.floor((solidRows[solidRows.length - 1] - top) / 2)
  const sides = solidRows
    .filter((y) => y <= middle)
    .flatMap((y) => [
      { x: columns.findIndex((x) => isSolid(x, y)), y: y + 0.5 },
      { x: columns.findLastIndex((x) => isSolid(x, y)) + 1, y: y + 0.5 },
    ])
  const upperRows = rows.slice(top, middle + 1)
  const tops = columns.flatMap((x) => {
    const y = upperRows.find((row) => isSolid(x, row))
    return y === undefined ? [] : [{ x: x + 0.5, y }]
  })
  return [...sides, ...tops]
}

/** Fits a circle and drops what sticks out of it, such as a shadow's edge, until the rest lies on the circle. */
function fitRim(edge: Point[]): Circle | null {
  let points = edge
  let circle: Circle | null = null
  for (let fit = 0; fit < MAX_FITS && points.length >= MIN_POINTS; fit++) {
    circle = fitCircle(points)
    if (!circle) return null

    const { x, y, r } = circle
    const outwards = (point: Point) => Math.hypot(point.x - x, point.y - y) - r
    const distances = points.map(outwards).toSorted((a, b) => a - b)
    if (distances[distances.length - 1] < 1) break

    const limit = Math.max(distances[Math.floor(0.9 * distances.length)], 1)
    points = points.filter((point) => outwards(point) < limit)
  }
  return points.length < edge.length / 2 ? null : circle
}

/** The least squares of x² + y² = 2ax + 2by + c, whose centre is (a, b). */
function fitCircle(points: Point[]): Circle | null {
  const sum = (term: (point: Point) => number) =>
    points.reduce((total, point) => total + term(point), 0)
  const square = ({ x, y }: Point) => x * x + y * y
  const sumX = sum(({ x }) => x)
  const sumY = sum(({ y }) => y)
  const sumXY = sum(({ x, y }) => x * y)
  const solution = solve([
    [2 * sum(({ x }) => x * x), 2 * sumXY, sumX, sum((point) => point.x * square(point))],
    [2 * sumXY, 2 * sum(({ y }) => y * y), sumY, sum((point) => point.y * square(point))],
    [2 * sumX, 2 * sumY, points.length, sum(square)],
  ])
  if (!solution) return null

  const [a, b, c] = solution
  const squaredRadius = c + a * a + b * b
  return squaredRadius > 0 ? { x: a, y: b, r: Math.sqrt(squaredRadius) } : null
}

/** Solves linear equations, each given as its factors and its result; null when they don't settle one answer. */
function solve(equations: number[][]): number[] | null {
  let rows = equations
  for (let column = 0; column < equations.length; column++) {
    const size = (row: number[]) => Math.abs(row[column])
    const open = rows.slice(column).toSorted((a, b) => size(b) - size(a))
    const [pivot, ...rest] = open
    if (!(size(pivot) >= 1e-9)) return null

    const unit = pivot.map((value) => value / pivot[column])
    const withoutColumn = (row: number[]) => row.map((value, i) => value - row[column] * unit[i])
    rows = [...rows.slice(0, column).map(withoutColumn), unit, ...rest.map(withoutColumn)]
  }
  return rows.map((row) => row[row.length - 1])
}
