/** A grid that is expected in a picture; whole numbers are the middles of pixels. */
export interface GridTemplate {
  left: number
  top: number
  spacingX: number
  spacingY: number
}

const SQUARES_HIGH_PER_WIDE = 1.1
const MAX_RATIO_ERROR = 0.066

/** Ten squares fill the picture's width, and one lies between each outer line and the edge. */
export function qiyunTemplate(width: number): GridTemplate {
  const square = width / 10
  return { left: square - 0.5, top: square - 0.5, spacingX: square, spacingY: square }
}

/** The lines of `qiyunTemplate`; null for a picture whose height doesn't fit them. */
export function squareGridTemplate(width: number, height: number): GridTemplate | null {
  const error = Math.abs(height / width - SQUARES_HIGH_PER_WIDE)
  return error <= MAX_RATIO_ERROR ? qiyunTemplate(width) : null
}
