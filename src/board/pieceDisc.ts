import { isFiniteNumber } from '@/core/numbers'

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

interface EdgePoint {
  x: number
  y: number
}

interface Circle extends EdgePoint {
  r: number
}

const MIN_COVERED_FRACTION = 0.05
const MIN_SOLID_ALPHA = 40
const MAX_FITS = 12
const MIN_POINTS = 8
const MIN_RADIUS = 0.3
const MAX_RADIUS = 0.55

/** The upper half shows the rim best: shadows fall downwards. */
export function detectPieceDisc(
  rgba: Uint8ClampedArray,
  width: number,
  height: number,
): PieceDisc | null {
  const threshold = solidAlpha(rgba, width * height)
  if (threshold === null) return null

  const circle = fitRim(upperEdge(rgba, width, height, threshold))
  if (!circle) return null

  const r = circle.r / width
  if (r < MIN_RADIUS || r > MAX_RADIUS) return null
  return {
    r: roundThousandth(r),
    dx: roundThousandth(circle.x / width - 0.5),
    dy: roundThousandth(circle.y / height - 0.5),
  }
}

/** Opacity from which a pixel belongs to the body and not to a shadow; null for an almost empty picture. */
function solidAlpha(rgba: Uint8ClampedArray, pixels: number): number | null {
  const covered = rgba.filter((value, index) => index % 4 === 3 && value > 0).toSorted()
  if (covered.length < pixels * MIN_COVERED_FRACTION) return null

  const median = covered[Math.floor(covered.length / 2)]
  return median === undefined ? null : Math.max(MIN_SOLID_ALPHA, 0.6 * median)
}

function upperEdge(
  rgba: Uint8ClampedArray,
  width: number,
  height: number,
  threshold: number,
): EdgePoint[] {
  const isSolid = (x: number, y: number) => (rgba[(y * width + x) * 4 + 3] ?? 0) >= threshold
  const rows = solidRows(isSolid, width, height)
  const top = rows.findIndex((row) => row !== null)
  if (top < 0) return []

  const bottom = rows.findLastIndex((row) => row !== null)
  const middle = top + Math.floor((bottom - top) / 2)
  const points: EdgePoint[] = []
  for (let y = top; y <= middle; y++) {
    const row = rows[y]
    if (row) points.push({ x: row.first, y: y + 0.5 }, { x: row.last + 1, y: y + 0.5 })
  }
  for (let x = 0; x < width; x++) {
    for (let y = top; y <= middle; y++) {
      if (!isSolid(x, y)) continue
      points.push({ x: x + 0.5, y })
      break
    }
  }
  return points
}

function solidRows(
  isSolid: (x: number, y: number) => boolean,
  width: number,
  height: number,
): ({ first: number; last: number } | null)[] {
  const columns = Array.from({ length: width }, (_, x) => x)
  return Array.from({ length: height }, (_, y) => {
    const first = columns.findIndex((x) => isSolid(x, y))
    return first < 0 ? null : { first, last: columns.findLastIndex((x) => isSolid(x, y)) }
  })
}

/** Fits a circle and drops what sticks out of it (a ribbon, a shadow's edge) until the rest lies on the circle. */
function fitRim(edge: EdgePoint[]): Circle | null {
  let points = edge
  let circle: Circle | null = null
  for (let fit = 0; fit < MAX_FITS && points.length >= MIN_POINTS; fit++) {
    const fitted = fitCircle(points)
    if (!fitted) return null
    circle = fitted

    const outwards = (point: EdgePoint) =>
      Math.hypot(point.x - fitted.x, point.y - fitted.y) - fitted.r
    const residuals = points.map(outwards).toSorted((a, b) => a - b)
    if ((residuals.at(-1) ?? 0) < 1) break

    const limit = Math.max(residuals[Math.floor(0.9 * residuals.length)] ?? 0, 1)
    points = points.filter((point) => outwards(point) < limit)
  }
  return points.length < edge.length / 2 ? null : circle
}

/** Least squares for x² + y² = 2ax + 2by + c. */
function fitCircle(points: EdgePoint[]): Circle | null {
  const sum = (term: (point: EdgePoint) => number) =>
    points.reduce((total, point) => total + term(point), 0)
  const square = ({ x, y }: EdgePoint) => x * x + y * y
  const sx = sum(({ x }) => x)
  const sy = sum(({ y }) => y)
  const sxy = sum(({ x, y }) => x * y)
  const solution = solveThree([
    [2 * sum(({ x }) => x * x), 2 * sxy, sx, sum((point) => point.x * square(point))],
    [2 * sxy, 2 * sum(({ y }) => y * y), sy, sum((point) => point.y * square(point))],
    [2 * sx, 2 * sy, points.length, sum(square)],
  ])
  if (!solution) return null

  const [a, b, c] = solution
  const squaredRadius = c + a * a + b * b
  return squaredRadius > 0 ? { x: a, y: b, r: Math.sqrt(squaredRadius) } : null
}

type Equation = [number, number, number, number]

/** Cramer's rule would lose digits here: the sums differ by several orders of size. */
function solveThree(equations: [Equation, Equation, Equation]): [number, number, number] | null {
  const rows = [...equations]
  for (const column of [0, 1, 2] as const) {
    const rest = rows.slice(column)
    const pivot = rest.reduce((best, row) =>
      Math.abs(row[column]) > Math.abs(best[column]) ? row : best,
    )
    if (!isFiniteNumber(pivot[column]) || Math.abs(pivot[column]) < 1e-9) return null
    rows.splice(rows.indexOf(pivot), 1)
    const unit = pivot.map((value) => value / pivot[column]) as Equation
    for (const [index, row] of rows.entries()) {
      rows[index] = row.map((value, i) => value - row[column] * (unit[i] ?? 0)) as Equation
    }
    rows.splice(column, 0, unit)
  }
  const [first, second, third] = rows
  return first && second && third ? [first[3], second[3], third[3]] : null
}

function roundThousandth(value: number): number {
  return Math.round(value * 1000) / 1000
}
