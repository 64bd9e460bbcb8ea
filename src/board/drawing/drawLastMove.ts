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

/** Answers the place of the turning mark, or null while none is to be seen. */
export function drawLastMove(
  pen: Pen,
  stage: BoardStage,
  scene: LastMoveScene,
): MarkerPlace | null {
  const { lastMove, sprite, markerMode } = scene
  const from = squareCenter(lastMove[0], stage.geometry, stage.view)
  const to = sprite
    ? spriteCenter(sprite, stage)
    : squareCenter(lastMove[1], stage.geometry, stage.view)
  if (scene.usesArrow) {
    drawLastMoveArrow(pen, from, to, VARIANT_ARROW_COLORS, scene.arrowHeadAngle)
    return null
  }

  drawMark(pen, stage, 'from', from)
  if (markerMode === 'static') drawMark(pen, stage, 'to', to)
  if (markerMode === 'static' || sprite?.isInAnimation) return null
  return placeMarker(stage, to, markerMode, scene.pieceDisc)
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

function placeMarker(
  { geometry }: BoardStage,
  square: Spot,
  mode: 'halo' | 'spin',
  disc: PieceDisc | undefined,
): MarkerPlace {
  if (mode === 'spin') return { box: markerBoxPercent(square.x, square.y, geometry.pieceWidth) }
  const image = pieceImageBox(square.x, square.y, geometry)
  const { cx, cy, size, ringRadius } = markerPlacement(image.cx, image.cy, image.size, disc)
  return { box: markerBoxPercent(cx, cy, size), ringRadius }
}
