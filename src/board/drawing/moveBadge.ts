import { type BoardGeometry, REFERENCE_BOARD_WIDTH } from '../geometry'
import { drawMoveGlyph } from '../quality/moveGlyphs'
import { getMoveClassStyle, MOVE_CLASS_BADGE_GEOMETRY } from '../quality/moveClassStyle'
import type { Spot } from '../squares'
import type { Pen } from './boardStage'

/** The quality mark at the shoulder of the piece that moved last. */
export interface MoveBadge extends Spot {
  r: number
  color: string
  glyph: string
}

const RIM = 2
/** Fingers are wider than the mark. */
const TAP_REACH = 1.2

/** Null for a class without a mark. The whole mark stays on the board. */
export function placeMoveBadge(
  moveClass: string,
  pieceCenter: Spot,
  { pieceWidth }: Pick<BoardGeometry, 'pieceWidth'>,
): MoveBadge | null {
  const style = getMoveClassStyle(moveClass)
  if (!style) return null
  const { offset, radius } = MOVE_CLASS_BADGE_GEOMETRY
  const r = pieceWidth * radius
  return {
    x: Math.min(pieceCenter.x + pieceWidth * offset, REFERENCE_BOARD_WIDTH - r - RIM),
    y: Math.max(pieceCenter.y - pieceWidth * offset, r + RIM),
    r,
    color: style.color,
    glyph: style.glyph,
  }
}

export function isOnMoveBadge({ x, y, r }: MoveBadge, spot: Spot): boolean {
  return Math.hypot(spot.x - x, spot.y - y) <= r * TAP_REACH
}

export function drawMoveBadge(pen: Pen, { x, y, r, color, glyph }: MoveBadge): void {
  pen.beginPath()
  pen.arc(x, y, r, 0, 2 * Math.PI)
  pen.fillStyle = color
  pen.fill()
  pen.lineWidth = RIM
  pen.strokeStyle = '#ffffff'
  pen.stroke()
  drawMoveGlyph(pen, glyph, x, y, r)
}
