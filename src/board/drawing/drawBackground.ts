/*
 * Paints the bottom of the stage: the board picture first, then a row of digits and a row of
 * numerals over it if labels are wanted. The picture comes from the stage's images by name, and
 * while it is absent only the labels are drawn. Positions are in units of the reference board, so
 * the pen has to be scaled to the canvas beforehand.
 */
import { BOARD_FILES } from '@/core/board/position'
import type { Point } from '@/core/types'
import type { FractionRect } from '../fractionRect'
import { REFERENCE_BOARD_HEIGHT, REFERENCE_BOARD_WIDTH } from '../geometry'
import { type Picture, pictureSize } from '../imagePixels'
import { cropDrawRects } from '../skins/boardCrop'
import { squareCenter } from '../squares'
import type { BoardStage, Pen } from './boardStage'

const FILE_NUMERALS = [...'一二三四五六七八九']
/** Just outside the first and the last line. */
const DIGIT_ROW = -0.3
const NUMERAL_ROW = 9.35

/** The board with its file numbers. */
export function drawBackground(pen: Pen, stage: BoardStage, showLabels: boolean): void {
  const board = stage.images.get('board')
  if (board) drawBoardImage(pen, board, stage.geometry.imageCrop)
  if (showLabels) drawLabels(pen, stage)
}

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
  // Without rectangles for the window nothing is drawn, and the canvas keeps what it had.
  if (!rects) return
  const { sx, sy, sw, sh, dx, dy, dw, dh } = rects
  pen.drawImage(image, sx, sy, sw, sh, dx, dy, dw, dh)
}

function drawLabels(pen: Pen, stage: BoardStage): void {
  pen.font = 'bold 15px Arial, sans-serif'
  pen.textAlign = 'center'
  pen.textBaseline = 'middle'
  pen.lineWidth = 1
  pen.strokeStyle = 'rgba(255,255,255,0.5)'
  pen.fillStyle = 'rgba(122, 87, 51, 0.8)'
  const drawLabel = (text: string, square: Point) => {
    const { x, y } = squareCenter(square, stage.geometry, stage.view)
    // The outline goes first so that the fill lies over its inner half and keeps the character's
    // full shape.
    pen.strokeText(text, x, y)
    pen.fillText(text, x, y)
  }
  for (let file = 0; file < BOARD_FILES; file++) {
    drawLabel(String(file + 1), [file, DIGIT_ROW])
    // The numerals run against the digits: with nine files, file 0 has '1' in one row and index 8,
    // '九', in the other.
    drawLabel(FILE_NUMERALS[BOARD_FILES - 1 - file], [file, NUMERAL_ROW])
  }
}
