import { luma } from '../luma'

/** How much of each column and row stands out from the picture, as fractions of its length. */
export interface LineProfiles {
  width: number
  height: number
  /** Grey level of the middle pixel, were all sorted by brightness. */
  median: number
  /** Clearly darker pixels. */
  cols: Float64Array
  rows: Float64Array
  /** Clearly lighter pixels. */
  colsLight: Float64Array
  rowsLight: Float64Array
}

const MIN_CONTRAST = 28
const CONTRAST_OF_MEDIAN = 0.18

/** Lines that run through the whole picture stand high in the profile across them. */
export function lineProfiles(rgba: Uint8ClampedArray, width: number, height: number): LineProfiles {
  const grey = greyLevels(rgba, width * height)
  const median = medianLevel(grey)
  const contrast = Math.max(MIN_CONTRAST, CONTRAST_OF_MEDIAN * median)
  const cols = new Float64Array(width)
  const rows = new Float64Array(height)
  const colsLight = new Float64Array(width)
  const rowsLight = new Float64Array(height)
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const level = grey[y * width + x]
      if (level < median - contrast) {
        cols[x] += 1 / height
        rows[y] += 1 / width
      } else if (level > median + contrast) {
        colsLight[x] += 1 / height
        rowsLight[y] += 1 / width
      }
    }
  }
  return { width, height, median, cols, rows, colsLight, rowsLight }
}

/** What is transparent shows white. */
function greyLevels(rgba: Uint8ClampedArray, pixelCount: number): Uint8Array {
  const grey = new Uint8Array(pixelCount)
  for (let i = 0; i < pixelCount; i++) {
    const pixel = i * 4
    const alpha = rgba[pixel + 3]
    const level = luma(rgba[pixel], rgba[pixel + 1], rgba[pixel + 2])
    grey[i] = Math.round((level * alpha + 255 * (255 - alpha)) / 255)
  }
  return grey
}

function medianLevel(grey: Uint8Array): number {
  const countOf = new Uint32Array(256)
  for (const level of grey) countOf[level]++
  let level = 0
  let passed = countOf[0]
  while (passed < grey.length / 2) passed += countOf[++level]
  return level
}
