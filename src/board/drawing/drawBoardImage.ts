/*
 * Stretches a picture, or the part of it that a crop window names, over the whole reference board.
 * The crop is worked out from the picture's own size, so a picture of one pixel is stretched whole
 * instead.
 */
import type { FractionRect } from '../fractionRect'
import { REFERENCE_BOARD_HEIGHT, REFERENCE_BOARD_WIDTH } from '../geometry'
import { type Picture, pictureSize } from '../imagePixels'
import { cropDrawRects } from '../skins/boardCrop'
import type { Pen } from './boardStage'

/** Fills the reference board with the picture, or with its window. */
export function drawBoardImage(pen: Pen, image: Picture, imageCrop?: FractionRect): void {
  const { width, height } = pictureSize(image)
  // A placeholder has one pixel.
  if (!imageCrop || width <= 1) {
    pen.drawImage(image, 0, 0, REFERENCE_BOARD_WIDTH, REFERENCE_BOARD_HEIGHT)
    return
  }
  const rects = cropDrawRects(
    imageCrop,
    width,
    height,
    REFERENCE_BOARD_WIDTH,
    REFERENCE_BOARD_HEIGHT,
  )
  // No rectangles means that nothing is painted, not that the whole picture is used.
  if (!rects) return
  const { sx, sy, sw, sh, dx, dy, dw, dh } = rects
  pen.drawImage(image, sx, sy, sw, sh, dx, dy, dw, dh)
}
