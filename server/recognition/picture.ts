import type { Homography } from './homography'

/** Colours of 0 to 255, three values a pixel. Coordinates count from the corner: pixels have their middle at halves. */
export interface Picture {
  width: number
  height: number
  values: Uint8ClampedArray | Float32Array
  /** Values from one pixel to the next. */
  step: 3 | 4
  /** Coordinates to a pixel: those of the picture that was scaled down still hold. */
  unit: number
}

/** Each pixel of the answer is the mean of `factor` × `factor` pixels, a single one of which says little. */
export function shrink(picture: Picture, factor: number): Picture {
  if (factor <= 1) return picture
  const width = Math.ceil(picture.width / factor - 1e-6)
  const height = Math.ceil(picture.height / factor - 1e-6)
  const values = new Float32Array(width * height * 3)
  const columns = sharesOf(picture.width, width, factor)
  const rows = sharesOf(picture.height, height, factor)
  const row = new Float32Array(width * 3)
  for (const { from, to, share } of rows) {
    sumColumns(picture, from, columns, row)
    const start = to * width * 3
    for (let i = 0; i < row.length; i++) values[start + i] += row[i] * share
  }
  return { width, height, values, step: 3, unit: picture.unit * factor }
}

/** Smaller copies of a picture, each of which is made once. */
export class Scales {
  private readonly copies = new Map<number, Picture>()

  constructor(readonly picture: Picture) {}

  /** At most a fifth larger than asked for. */
  at(factor: number): Picture {
    const step = Math.floor(4 * Math.log2(factor))
    const copy = this.copies.get(step) ?? shrink(this.picture, 2 ** (step / 4))
    this.copies.set(step, copy)
    return copy
  }
}

interface Share {
  from: number
  to: number
  share: number
}

/** How much each old pixel of a line adds to which new ones. */
function sharesOf(length: number, newLength: number, factor: number): Share[] {
  const shares: Share[] = []
  for (let to = 0; to < newLength; to++) {
    const start = to * factor
    const end = Math.min(length, start + factor)
    for (let from = Math.floor(start); from < end; from++) {
      const covered = Math.min(end, from + 1) - Math.max(start, from)
      if (covered > 1e-9) shares.push({ from, to, share: covered / (end - start) })
    }
  }
  return shares
}

function sumColumns(
  { width, values, step }: Picture,
  y: number,
  columns: Share[],
  row: Float32Array,
) {
  row.fill(0)
  const start = y * width
  for (const { from, to, share } of columns) {
    const source = (start + from) * step
    const target = to * 3
    row[target] += values[source] * share
    row[target + 1] += values[source + 1] * share
    row[target + 2] += values[source + 2] * share
  }
}

/**
 * Writes what the picture shows at each of `width` × `height` places, a step of one from each to the
 * next. Beyond the picture stands its edge, or nothing.
 */
export function samplePicture(
  picture: Picture,
  toPicture: Homography,
  { left, top, step, size }: { left: number; top: number; step: number; size: number },
  beyond: 'edge' | 'black',
  target: Float32Array,
  start = 0,
) {
  const { width, height, unit } = picture
  const [a, b, c, d, e, f, g, h, i] = toPicture
  let at = start
  for (let row = 0; row < size; row++) {
    const v = top + row * step
    for (let column = 0; column < size; column++, at += 3) {
      // As movePoint() does, without making an array for each of a million places.
      const u = left + column * step
      const depth = (g * u + h * v + i) * unit
      const x = (a * u + b * v + c) / depth
      const y = (d * u + e * v + f) / depth
      if (beyond === 'black' && (x < 0 || y < 0 || x > width || y > height))
        target.fill(0, at, at + 3)
      else readColour(picture, x - 0.5, y - 0.5, target, at)
    }
  }
}

function readColour(
  { width, height, values, step }: Picture,
  x: number,
  y: number,
  target: Float32Array,
  at: number,
) {
  const insideX = Math.min(width - 1, Math.max(0, x))
  const insideY = Math.min(height - 1, Math.max(0, y))
  const left = Math.floor(insideX)
  const top = Math.floor(insideY)
  const right = insideX - left
  const down = insideY - top
  const aside = left + 1 < width ? step : 0
  const below = top + 1 < height ? step * width : 0
  const first = (top * width + left) * step
  for (let colour = first; colour < first + 3; colour++, at++) {
    const upper = values[colour] * (1 - right) + values[colour + aside] * right
    const lower = values[colour + below] * (1 - right) + values[colour + below + aside] * right
    target[at] = upper * (1 - down) + lower * down
  }
}
