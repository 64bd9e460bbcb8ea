import { COVERED_BIT, getSide, PieceToCharMap } from '@/core/board/pieces'
import type { BoardView } from '@/core/game/storedGame'
import type { BoardImages } from '../boardImages'
import { type BoardGeometry, pieceImageBox } from '../geometry'
import type { Picture } from '../imagePixels'
import type { Spot } from '../squares'

/** Canvas pixels for each reference pixel, on every screen. */
export const RENDER_SCALE = 2

export type Pen = CanvasRenderingContext2D

/** What all drawing needs: the pictures, and where squares are shown. */
export interface BoardStage {
  images: BoardImages
  geometry: BoardGeometry
  view: BoardView
}

/** From here on the pen takes reference pixels. */
export function startLayer(pen: Pen): void {
  const { width, height } = pen.canvas
  pen.setTransform(RENDER_SCALE, 0, 0, RENDER_SCALE, 0, 0)
  pen.clearRect(0, 0, width, height)
}

/** Face-down pieces of a side look alike. */
export function pieceImage(images: BoardImages, piece: number): Picture | undefined {
  if (piece & COVERED_BIT) return images.get(getSide(piece) === 'w' ? 'X' : 'x')
  return images.get(PieceToCharMap[piece])
}

/** The picture stands round the centre of its square as the piece skin says, stretched about its own middle. */
export function drawPiece(
  pen: Pen,
  { images, geometry }: Pick<BoardStage, 'images' | 'geometry'>,
  piece: number,
  center: Spot,
  stretch: Spot = { x: 1, y: 1 },
): void {
  const image = pieceImage(images, piece)
  if (!image) return
  const { cx, cy, size } = pieceImageBox(center.x, center.y, geometry)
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
