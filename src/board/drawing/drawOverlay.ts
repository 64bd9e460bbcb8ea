/*
 * Draws what lies over the pieces: the quality mark, arrows with their labels, the marks of
 * possible moves, the selection frame and the ghost piece. `isOverlayEmpty` tells the caller
 * beforehand whether `drawOverlay` would have anything to paint, so that an unused canvas can be
 * left alone. Squares become centres through the stage's geometry and view, while a ghost brings
 * its own centre.
 */
import { toPoint } from '@/core/game/steps'
import { type BoardArray, MoveType, type Point } from '@/core/types'
import { drawCanvasArrow } from '../arrows/moveArrows'
import { DEFAULT_PIECE_DISC } from '../pieceDisc'
import { type ArrowLabel, drawArrowLabels } from '../quality/arrowLabels'
import { squareCenter, type Spot } from '../squares'
import type { BoardArrow } from './boardArrows'
import { type BoardStage, drawMark, drawPiece, type Pen, penScale } from './boardStage'
import { drawMoveBadge, type MoveBadge } from './moveBadge'

/** A piece shown where it isn't: under the pointer, or where a tap would put it. */
export interface GhostPiece {
  piece: number
  center: Spot
  isDragged: boolean
}

/**
 * `drawBoard` compares scenes by their JSON text, so a change that JSON doesn't show would not
 * lead to a new painting.
 */
export interface OverlayScene {
  badge: MoveBadge | null
  treeArrows: readonly BoardArrow[]
  engineArrows: readonly BoardArrow[]
  arrowLabelScale: number
  /** Squares with a piece that labels should leave free. */
  occupied: readonly Point[]
  /** Move map of the selected piece. */
  targets: BoardArray | null
  /** Selected, and framed instead of lifted. */
  boxedSquare: Point | null
  ghost: GhostPiece | null
}

const GHOST_ALPHA = 0.5
const DRAG_ALPHA = 0.9
const DRAG_SHADOW_BLUR = 6

export function isOverlayEmpty(scene: OverlayScene): boolean {
  const { badge, treeArrows, engineArrows, targets, boxedSquare, ghost } = scene
  // Spreading the arrows makes an empty list add nothing. A move map counts as shown even if it
  // has no square to mark.
  const shown = [badge, targets, boxedSquare, ghost, ...treeArrows, ...engineArrows]
  return shown.every((part) => part === null)
}

export function drawOverlay(pen: Pen, stage: BoardStage, scene: OverlayScene): void {
  const { badge, treeArrows, engineArrows, boxedSquare, ghost } = scene
  // Later parts cover earlier ones: the quality mark lies lowest, and the ghost is drawn last so
  // that nothing hides it.
  if (badge) drawMoveBadge(pen, badge)
  drawArrows(pen, stage, treeArrows)
  if (scene.targets) drawTargets(pen, stage, scene.targets)
  if (boxedSquare) drawMark(pen, stage, 'selection', centerOf(boxedSquare, stage))
  drawArrows(pen, stage, engineArrows)
  drawLabels(pen, stage, scene)
  if (ghost) drawGhost(pen, stage, ghost)
}

function centerOf(square: Point, { geometry, view }: BoardStage): Spot {
  return squareCenter(square, geometry, view)
}

function drawArrows(pen: Pen, stage: BoardStage, arrows: readonly BoardArrow[]): void {
  for (const { move, fill, outline, headSize, headAngle } of arrows) {
    const from = centerOf(move[0], stage)
    const to = centerOf(move[1], stage)
    // These arrows run to the very centre of the destination, without the gap that the arrow of
    // the last move leaves.
    drawCanvasArrow(pen, from.x, from.y, to.x, to.y, fill, outline, headSize, headAngle)
  }
}

function drawTargets(pen: Pen, stage: BoardStage, targets: BoardArray): void {
  for (const [index, type] of targets.entries()) {
    if (type === MoveType.INVALID || type === MoveType.BLOCK) continue
    // The place in the map is the square's index, so entries have to be skipped, not filtered out
    // beforehand, or the indexes would shift.
    drawMark(pen, stage, 'path_go', centerOf(toPoint(index), stage))
  }
}

/** Together, so that no label covers another. */
function drawLabels(pen: Pen, stage: BoardStage, scene: OverlayScene): void {
  const labels = [...scene.treeArrows, ...scene.engineArrows].flatMap(
    ({ move, label }): ArrowLabel[] => {
      // An empty list makes `flatMap` drop an arrow that has no label.
      if (!label) return []
      const from = centerOf(move[0], stage)
      const to = centerOf(move[1], stage)
      return [{ ...label, from: [from.x, from.y], to: [to.x, to.y] }]
    },
  )
  if (labels.length === 0) return
  // The disc's radius is a share of the piece's width, so this gives a length in the units of the
  // centres.
  const radius = DEFAULT_PIECE_DISC.r * stage.geometry.pieceWidth
  const pieces = scene.occupied.map((square) => ({
    ...centerOf(square, stage),
    halfWidth: radius,
    radius,
  }))
  // Restoring brings the former transform back, which the ghost needs, as it is drawn after the
  // labels.
  pen.save()
  // Labels are laid out on the canvas's own pixels.
  pen.resetTransform()
  drawArrowLabels(pen, labels, penScale(pen), scene.arrowLabelScale, pieces)
  pen.restore()
}

function drawGhost(pen: Pen, stage: BoardStage, { piece, center, isDragged }: GhostPiece): void {
  pen.save()
  pen.globalAlpha = isDragged ? DRAG_ALPHA : GHOST_ALPHA
  if (isDragged) {
    pen.shadowColor = 'rgba(0, 0, 0, 0.35)'
    // Unlike lengths, a shadow doesn't follow the pen's scale.
    pen.shadowBlur = DRAG_SHADOW_BLUR * penScale(pen)
  }
  drawPiece(pen, stage, piece, center)
  pen.restore()
}
