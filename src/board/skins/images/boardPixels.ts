import type { Pixels } from '../../imagePixels'

const OPAQUE_ALPHA = 250
const TRANSPARENT_ALPHA = 128
const MAX_TRANSPARENT = 0.2
/** Larger pictures are sampled. */
const MANY_PIXELS = 400_000

export function isOpaque({ data }: Pixels): boolean {
  for (let i = 3; i < data.length; i += 16 * 4) {
    if (data[i] < OPAQUE_ALPHA) return false
  }
  return true
}

/** Whether the picture holds the lines of a board alone, and wants a ground under them. */
export function isMostlyTransparent({ data, width, height }: Pixels): boolean {
  const step = width * height > MANY_PIXELS ? 4 : 1
  let seen = 0
  let transparent = 0
  for (let i = 3; i < data.length; i += step * 4) {
    seen += 1
    if (data[i] < TRANSPARENT_ALPHA) transparent += 1
  }
  return transparent > MAX_TRANSPARENT * seen
}

/** Mean colour along the picture's edges, for a board that needs more room than the picture has. */
export function edgeColour({ data, width, height }: Pixels): string {
  const total = [0, 0, 0]
  let opacity = 0
  // What is transparent has no colour: counted as black, it would darken the edges.
  const add = (x: number, y: number) => {
    const pixel = (y * width + x) * 4
    const alpha = data[pixel + 3]
    for (const channel of total.keys()) total[channel] += data[pixel + channel] * alpha
    opacity += alpha
  }
  for (let x = 0; x < width; x += 2) {
    for (const y of [0, 1, height - 1]) add(x, Math.min(y, height - 1))
  }
  for (let y = 0; y < height; y += 2) {
    for (const x of [0, width - 1]) add(x, y)
  }
  if (opacity === 0) return 'transparent'
  return `rgb(${total.map((sum) => Math.round(sum / opacity)).join(', ')})`
}
