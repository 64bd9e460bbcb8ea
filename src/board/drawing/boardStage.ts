import { COVERED_BIT, getSide, PieceToCharMap } from '@/core/board/pieces'
import type { BoardView } from '@/core/game/storedGame'
import type { BoardImages } from '../boardImages'
import { type BoardGeometry, pieceImageBox, REFERENCE_BOARD_WIDTH } from '../geometry'
import type { Picture } from '../imagePixels'
import type { Spot } from '../squares'

/** Canvas pixels for each reference pixel in pictures of the board, and the most on any screen. */
export const FULL_SCALE = 2

export type Pen = CanvasRenderingContext2D

/** What all drawing needs: the pictures, and where squares are shown. */
export interface BoardStage {
  images: BoardImages
  geometry: BoardGeometry
  view: BoardView
  /** The pictures have the size at which pieces are drawn. On whole pixels they are then copied and not blurred. */
  isFitted?: boolean
}

/** Canvas pixels for each reference pixel: every canvas is as wide as the board. */
export function penScale({ canvas }: Pen): number {
  return canvas.width / REFERENCE_BOARD_WIDTH
}

/** Empties the canvas. From here on the pen takes reference pixels, of which `top` is the canvas's first row. */
export function startLayer(pen: Pen, top = 0): void {
  const scale = penScale(pen)
  pen.resetTransform()
  pen.clearRect(0, 0, pen.canvas.width, pen.canvas.height)
  pen.setTransform(scale, 0, 0, scale, 0, -Math.round(top * scale))
}

/** Face-down pieces of a side look alike. */
export function pieceImage(images: BoardImages, piece: number): Picture | undefined {
  if (piece & COVERED_BIT) return images.get(getSide(piece) === 'w' ? 'X' : 'x')
  return images.get(PieceToCharMap[piece])
}

/** The picture stands round the centre of its square as the piece skin says, stretched about its own middle. */
export function drawPiece(
  pen: Pen,
  { images, geometry, isFitted }: Pick<BoardStage, 'images' | 'geometry' | 'isFitted'>,
  piece: number,
  center: Spot,
  stretch: Spot = { x: 1, y: 1 },
): void {
  const image = pieceImage(images, piece)
  if (!image) return
  const { x, y, cx, cy, size } = pieceImageBox(center.x, center.y, geometry)
  const scale = penScale(pen)
  if (isFitted && stretch.x === 1 && stretch.y === 1 && Math.abs(image.width - size * scale) < 1) {
    const onPixel = (place: number) => Math.round(place * scale) / scale
    pen.drawImage(image, onPixel(x), onPixel(y), image.width / scale, image.height / scale)
    return
  }
  const width = size * stretch.x
  const height = size * stretch.y
  pen.drawImage(image, cx - width / 2, cy - height / 2, width, height)
}

/** A mark of the board skin, as wide as a piece. */
export function drawMark(pen: Pen, stage: BoardStage, name: string, center: Spot): void {
  const image = stage.images.get(name)
  const size = stage.geometry.pieceWidth
  if (image) pen.drawImage(image, center.x - size / 2, center.y - size / 2, size, size)
}
