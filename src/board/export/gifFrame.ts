import { toPoint } from '@/core/game/steps'
import type { BoardArray, MoveCord } from '@/core/types'
import { placeholderImage } from '../boardImages'
import { type BoardStage, drawPiece, type Pen } from '../drawing/boardStage'
import { drawBoardImage } from '../drawing/drawBoardImage'
import { drawLastMoveArrow } from '../drawing/drawLastMove'
import { squareCenter } from '../squares'

const MOVE_COLORS = { fill: '#9d7857', outline: '#70563f' }

export interface GifFrame {
  board: BoardArray
  /** That led to the position. */
  move: MoveCord | null
  arrowHeadAngle: number
  /** Pixels of the frame for each reference pixel. */
  scale: number
}

/** One position of an animated game: the board, the pieces and the move, and nothing of what the live board shows. */
export function drawGifFrame(
  canvas: HTMLCanvasElement,
  pen: Pen,
  stage: BoardStage,
  { board, move, arrowHeadAngle, scale }: GifFrame,
): void {
  pen.save()
  pen.resetTransform()
  pen.clearRect(0, 0, canvas.width, canvas.height)
  pen.scale(scale, scale)
  // Pictures are far larger than the pieces of a small frame.
  pen.imageSmoothingQuality = 'high'
  const pictures = ['board_plain', 'board'].map((name) => stage.images.get(name))
  const ground = pictures.find((picture) => picture && picture !== placeholderImage())
  if (!ground) throw new Error('The board has no picture')
  drawBoardImage(pen, ground, stage.geometry.imageCrop)
  for (const [index, piece] of board.entries()) {
    if (piece === 0) continue
    drawPiece(pen, stage, piece, squareCenter(toPoint(index), stage.geometry, stage.view))
  }
  if (move) {
    const [from, to] = move.map((square) => squareCenter(square, stage.geometry, stage.view))
    drawLastMoveArrow(pen, from, to, MOVE_COLORS, arrowHeadAngle)
  }
  pen.restore()
}
