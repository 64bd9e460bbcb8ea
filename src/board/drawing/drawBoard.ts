import type { PieceSprite } from '../motion/pieceSprite'
import type { LiftPose } from '../motion/selectionLift'
import { drawTray, type TrayScene } from '../editing/drawTray'
import { type BoardStage, type Pen, startLayer } from './boardStage'
import type { CachedLayer } from './cachedLayer'
import { drawBoardImage } from './drawBoardImage'
import { drawLastMove, type LastMoveScene, type MarkerPlace } from './drawLastMove'
import { drawOverlay, isOverlayEmpty, type OverlayScene } from './drawOverlay'
import { drawPieces } from './drawPieces'
import { drawFileLabels, type FileLabelScene } from './fileLabels'
import { drawMoveBadge, type MoveBadge } from './moveBadge'

/** One canvas over the other. */
export interface BoardLayers {
  /** Without it, the board lies on the canvas of the pieces. */
  background: CachedLayer | null
  pieces: Pen
  overlay: CachedLayer
}

/** All that one frame shows. */
export interface BoardScene extends BoardStage {
  /** Of the frame, in milliseconds. */
  time: number
  /** Another frame follows at once. */
  isMoving: boolean
  fileLabels: FileLabelScene
  sprites: readonly PieceSprite[]
  poses: readonly LiftPose[]
  tray: TrayScene | null
  lastMove: LastMoveScene | null
  /** Of a piece on its way. Where it stands, its mark is part of the uppermost layer. */
  movingBadge: MoveBadge | null
  overlay: OverlayScene
}

/** Answers where the turning mark of the last move belongs, which is an element of the page. */
export function drawBoard(layers: BoardLayers, scene: BoardScene): MarkerPlace | null {
  const { images, geometry, view, fileLabels, overlay } = scene
  const paintBackground = (pen: Pen) => {
    const board = images.get('board')
    if (board) drawBoardImage(pen, board, geometry.imageCrop)
    drawFileLabels(pen, scene, fileLabels)
  }
  startLayer(layers.pieces)
  if (!layers.background) paintBackground(layers.pieces)
  if (scene.tray) drawTray(layers.pieces, scene, scene.tray)
  drawPieces(layers.pieces, scene, scene)
  const marker = scene.lastMove && drawLastMove(layers.pieces, scene, scene.lastMove)
  if (scene.movingBadge) drawMoveBadge(layers.pieces, scene.movingBadge)

  const places = JSON.stringify([geometry, view])
  const isOverlayTouched = layers.overlay.draw(
    [images, places, JSON.stringify(overlay)],
    isOverlayEmpty(overlay) ? null : (pen) => drawOverlay(pen, scene, overlay),
  )
  // Two layers beside the pieces would make a moving one falter.
  if (isOverlayTouched && scene.isMoving) return marker
  layers.background?.draw([images, places, JSON.stringify(fileLabels)], paintBackground)
  return marker
}
