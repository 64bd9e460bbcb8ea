import { drawTray, type TrayScene } from '../editing/drawTray'
import { REFERENCE_BOARD_HEIGHT, REFERENCE_BOARD_WIDTH } from '../geometry'
import type { Picture, Size } from '../imagePixels'
import type { BoardStage, Pen } from './boardStage'
import type { CachedLayer } from './cachedLayer'
import { drawBoardImage } from './drawBoardImage'
import { drawLastMove, type LastMoveScene } from './drawLastMove'
import { drawOverlay, isOverlayEmpty, type OverlayScene } from './drawOverlay'
import { drawPieces, type PieceScene, spriteCenter } from './drawPieces'
import { drawFileLabels, type FileLabelScene } from './fileLabels'
import { drawMoveBadge, type MoveBadge } from './moveBadge'

/** One canvas over the other. */
export interface BoardLayers {
  /** Without it, the board lies on the canvas of the pieces. */
  background: CachedLayer | null
  pieces: CachedLayer
  overlay: CachedLayer
  /** Only seen while a position is set up. Pieces fly and are dragged over it, so it repeats them. */
  tray: CachedLayer
}

/** All that one frame shows. */
export interface BoardScene extends BoardStage, PieceScene {
  /** Another frame follows at once. */
  isMoving: boolean
  fileLabels: FileLabelScene
  tray: TrayScene | null
  lastMove: LastMoveScene | null
  /** Of a piece on its way. Where it stands, its mark is part of the uppermost layer. */
  movingBadge: MoveBadge | null
  overlay: OverlayScene
}

/** `size` is that of a canvas with the whole board. */
export function drawBoard(layers: BoardLayers, scene: BoardScene, size: Size): void {
  const { images, geometry, view, tray, overlay } = scene
  const places = JSON.stringify([geometry, view])
  const background = [images.get('board'), places, JSON.stringify(scene.fileLabels)]
  const pieces = [...pieceImages(scene), places, piecesText(scene)]
  const marks = [images, places, JSON.stringify(overlay)]
  const boardHeight = (size.height * REFERENCE_BOARD_WIDTH) / size.width

  layers.pieces.draw(size, layers.background ? pieces : [...background, ...pieces], (pen) => {
    if (!layers.background) paintBackground(pen, scene, boardHeight)
    paintPieces(pen, scene)
  })
  const isOverlayTouched = layers.overlay.draw(
    size,
    marks,
    isOverlayEmpty(overlay) ? null : (pen) => drawOverlay(pen, scene, overlay),
  )
  if (tray) {
    const height = Math.round((size.width * tray.layout.height) / REFERENCE_BOARD_WIDTH)
    const paintTray = (pen: Pen) => {
      drawTray(pen, scene, tray)
      paintPieces(pen, scene)
      drawOverlay(pen, scene, overlay)
    }
    const content = [...pieces, ...marks, JSON.stringify(tray)]
    layers.tray.draw({ ...size, height }, content, paintTray, tray.layout.top)
  }
  // Two layers beside the pieces would make a moving one falter.
  if (isOverlayTouched && scene.isMoving) return
  layers.background?.draw(size, background, (pen) => paintBackground(pen, scene, boardHeight))
}

/** All that is to be seen of the pieces. A new one that only arrives on its own square looks the same all the while. */
function piecesText(scene: BoardScene): string {
  const { sprites, time, poses, movingBadge } = scene
  const places = sprites.map((sprite) => [
    sprite.piece,
    sprite.captured,
    sprite.flipFrom,
    sprite.flipProgress(time),
    spriteCenter(sprite, scene),
  ])
  return JSON.stringify([places, poses, { ...scene.lastMove, sprite: null }, movingBadge])
}

/** Those on the canvas of the pieces, whose names are letters. The marks come one by one after the first frame. */
function pieceImages({ images, lastMove }: BoardScene): Picture[] {
  const marks = lastMove ? ['from', 'to'] : []
  return [...images].flatMap(([name, image]) =>
    name.length === 1 || marks.includes(name) ? [image] : [],
  )
}

/** `height` is the board's. On a canvas of whole pixels it can differ a little from that of the picture. */
export function paintBackground(
  pen: Pen,
  scene: BoardScene,
  height = REFERENCE_BOARD_HEIGHT,
): void {
  const board = scene.images.get('board')
  pen.save()
  pen.scale(1, height / REFERENCE_BOARD_HEIGHT)
  pen.imageSmoothingQuality = 'high'
  if (board) drawBoardImage(pen, board, scene.geometry.imageCrop)
  drawFileLabels(pen, scene, scene.fileLabels)
  pen.restore()
}

export function paintPieces(pen: Pen, scene: BoardScene): void {
  drawPieces(pen, scene, scene)
  if (scene.lastMove) drawLastMove(pen, scene, scene.lastMove)
  if (scene.movingBadge) drawMoveBadge(pen, scene.movingBadge)
}
