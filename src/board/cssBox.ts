import { REFERENCE_BOARD_WIDTH } from './geometry'

/** In reference pixels. */
export interface Box {
  x: number
  y: number
  width: number
  height: number
}

/** Lays an element of the page over the same place of the canvas, whose height is given in reference pixels. */
export function cssBox({ x, y, width, height }: Box, imageHeight: number) {
  return {
    left: percent(x, REFERENCE_BOARD_WIDTH),
    top: percent(y, imageHeight),
    width: percent(width, REFERENCE_BOARD_WIDTH),
    height: percent(height, imageHeight),
  }
}

function percent(part: number, whole: number): string {
  return `${((part / whole) * 100).toFixed(3)}%`
}
