import { REFERENCE_BOARD_WIDTH } from '../geometry'
import type { Spot } from '../squares'

export interface CanvasSpot extends Spot {
  /** The pointer is over the surface; a drag goes on beyond it. */
  inside: boolean
}

/** Where the pointer is in reference pixels; null while the board isn't shown. */
export function canvasSpot(
  { clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>,
  surface: Element,
  imageHeight: number,
): CanvasSpot | null {
  const { left, top, right, bottom, width, height } = surface.getBoundingClientRect()
  if (width === 0 || height === 0) return null
  return {
    x: ((clientX - left) / width) * REFERENCE_BOARD_WIDTH,
    y: ((clientY - top) / height) * imageHeight,
    inside: clientX >= left && clientX <= right && clientY >= top && clientY <= bottom,
  }
}
