import type { MoveCord } from '@/core/types'
import {
  DEFAULT_ARROW_HEAD_SIZE,
  drawCanvasArrow,
  VARIANT_ARROW_COLORS,
} from '../arrows/moveArrows'
import { pieceImageBox } from '../geometry'
import {
  type BoxPercent,
  type LastMoveMarkerMode,
  markerBoxPercent,
  markerPlacement,
} from '../lastMoveMarker'
import type { PieceSprite } from '../motion/pieceSprite'
import type { PieceDisc } from '../pieceDisc'
import { squareCenter, type Spot } from '../squares'
import { type BoardStage, drawMark, type Pen } from './boardStage'
import { spriteCenter } from './drawPieces'

export interface LastMoveScene {
  lastMove: MoveCord
  /** The piece on the destination; it may still be on its way. */
  sprite: PieceSprite | undefined
  usesArrow: boolean
  arrowHeadAngle: number
  markerMode: LastMoveMarkerMode
  /** Body of the pieces in their pictures, round which the halo lies. */
  pieceDisc: PieceDisc | undefined
}

/** Where the element of the turning mark belongs. */
export interface MarkerPlace {
  box: BoxPercent
  /** Percent of the box; only a halo has a ring. */
  ringRadius?: number
}

/** An arrow ends at the rim of the piece, not on its character. */
const ARROW_GAP = 30

export function drawLastMove(pen: Pen, stage: BoardStage, scene: LastMoveScene): void {
  const from = squareCenter(scene.lastMove[0], stage.geometry, stage.view)
  const to = destinationOf(scene, stage)
  if (scene.usesArrow) {
    drawLastMoveArrow(pen, from, to, VARIANT_ARROW_COLORS, scene.arrowHeadAngle)
    return
  }
  drawMark(pen, stage, 'from', from)
  if (scene.markerMode === 'static') drawMark(pen, stage, 'to', to)
}

function destinationOf({ lastMove, sprite }: LastMoveScene, stage: BoardStage): Spot {
  return sprite
    ? spriteCenter(sprite, stage)
    : squareCenter(lastMove[1], stage.geometry, stage.view)
}

/** Where the turning mark belongs, or null while none is to be seen. */
export function markerPlace(scene: LastMoveScene, stage: BoardStage): MarkerPlace | null {
  const { markerMode, usesArrow, sprite, pieceDisc } = scene
  if (usesArrow || markerMode === 'static' || sprite?.isInAnimation) return null
  const { x, y } = destinationOf(scene, stage)
  const { pieceWidth } = stage.geometry
  if (markerMode === 'spin') return { box: markerBoxPercent(x, y, pieceWidth) }
  const image = pieceImageBox(x, y, stage.geometry)
  const { cx, cy, size, ringRadius } = markerPlacement(image.cx, image.cy, image.size, pieceDisc)
  return { box: markerBoxPercent(cx, cy, size), ringRadius }
}

export function drawLastMoveArrow(
  pen: Pen,
  from: Spot,
  to: Spot,
  { fill, outline }: { fill: string; outline: string },
  headAngle: number,
): void {
  const end = arrowEnd(from, to)
  if (!end) return
  drawCanvasArrow(
    pen,
    from.x,
    from.y,
    end.x,
    end.y,
    fill,
    outline,
    DEFAULT_ARROW_HEAD_SIZE,
    headAngle,
  )
}

/** Null while the piece has just set out and there is no room for an arrow behind it. */
export function arrowEnd(from: Spot, to: Spot): Spot | null {
  const distance = Math.hypot(to.x - from.x, to.y - from.y)
  if (distance <= ARROW_GAP) return null
  const share = (distance - ARROW_GAP) / distance
  return { x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share }
}
