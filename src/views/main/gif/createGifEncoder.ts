import { GIFEncoder } from 'gifenc'
import { createNearestColor, paletteFor, UNCHANGED } from './gifPalette'

/** More than this would be made up for by a speck of quite another colour. */
const MOST_LACK = 24

/** Spread of what a pixel's colour lacks: ahead, behind below, below, ahead below. */
const SHARES = [7 / 16, 3 / 16, 5 / 16, 1 / 16] as const

/**
 * Makes an animation of frames of one size, mixing the colours that the palette lacks. Only what changes
 * is drawn again: that keeps the still board from flickering, and the file small.
 */
export function createGifEncoder(width: number, height: number) {
  const encoder = GIFEncoder()
  let palette: ReturnType<typeof paletteFor> = []
  let nearestColor: ReturnType<typeof createNearestColor>
  let before: Uint32Array | null = null

  /** `pixels` holds red, green, blue and alpha of each; the encoder keeps it. */
  function addFrame(pixels: Uint8ClampedArray<ArrayBuffer>, delay: number): void {
    if (!before) {
      palette = paletteFor(pixels)
      nearestColor = createNearestColor(palette)
    }
    const colors = new Uint32Array(pixels.buffer)
    const index = dither(pixels, colors)
    encoder.writeFrame(
      index,
      width,
      height,
      before
        ? { delay, transparent: true, transparentIndex: UNCHANGED, dispose: 1 }
        : { delay, palette, dispose: 1 },
    )
    before = colors
  }

  /** Every other row runs backwards, or the mixed colours would form slanting lines. */
  function dither(pixels: Uint8ClampedArray, colors: Uint32Array): Uint8Array {
    const index = new Uint8Array(width * height).fill(UNCHANGED)
    // One pixel more at each end takes what falls off the edge.
    let row = new Float32Array((width + 2) * 3)
    let below = new Float32Array((width + 2) * 3)
    const wanted = new Float32Array(3)
    for (let y = 0; y < height; y++) {
      const step = y % 2 === 0 ? 1 : -1
      for (let x = step > 0 ? 0 : width - 1; x >= 0 && x < width; x += step) {
        const at = y * width + x
        if (before && before[at] === colors[at]) continue
        const lack = (x + 1) * 3
        for (let part = 0; part < 3; part++) {
          const lacked = Math.min(MOST_LACK, Math.max(-MOST_LACK, row[lack + part]))
          wanted[part] = Math.min(255, Math.max(0, pixels[at * 4 + part] + lacked))
        }
        const chosen = nearestColor(wanted[0], wanted[1], wanted[2])
        index[at] = chosen
        for (let part = 0; part < 3; part++) {
          const missing = wanted[part] - palette[chosen][part]
          const here = lack + part
          row[here + step * 3] += missing * SHARES[0]
          below[here - step * 3] += missing * SHARES[1]
          below[here] += missing * SHARES[2]
          below[here + step * 3] += missing * SHARES[3]
        }
      }
      ;[row, below] = [below, row.fill(0)]
    }
    return index
  }

  function finish(): Uint8Array<ArrayBuffer> {
    encoder.finish()
    return encoder.bytes()
  }

  return { addFrame, finish }
}
