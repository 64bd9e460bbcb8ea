import {
  type ArrowEnd,
  type ArrowLabelBody,
  type Pill,
  placeArrowLabels,
} from './arrowLabelPlacement'
import type { MoveGlyph } from './moveClassStyle'
import { drawMoveGlyph } from './moveGlyphs'
import type { Spot } from '../squares'

/** A small sign on an arrow: a number in a pill, with a glyph before it, or a glyph alone as a star. */
export interface ArrowLabel {
  from: ArrowEnd
  to: ArrowEnd
  text: string | number
  /** Colour of the ground. */
  bg: string
  glyph?: MoveGlyph
  /** Comes with a glyph. */
  glyphMode?: 'star' | 'pill'
}

type PlacedLabel = ArrowLabel & ArrowLabelBody & Spot

const FONT_FAMILIES = 'ui-monospace, SFMono-Regular, Menlo, Consolas, monospace'

/**
 * Draws all labels of a frame, so that they keep clear of each other and of the pieces. `scale` is the number of canvas
 * pixels for each pixel of the reference board.
 */
export function drawArrowLabels(
  pen: CanvasRenderingContext2D,
  labels: readonly ArrowLabel[],
  scale: number,
  labelScale = 1,
  pieces: readonly Pill[] = [],
): void {
  pen.save()
  pen.font = `bold ${11 * labelScale * scale}px ${FONT_FAMILIES}`
  pen.textAlign = 'center'
  pen.textBaseline = 'alphabetic'
  const digits = pen.measureText('0123456789')
  const textDrop = (digits.actualBoundingBoxAscent - digits.actualBoundingBoxDescent) / 2
  const bodies = labels.map((label) => {
    const textWidth = pen.measureText(String(label.text)).width / scale
    return { ...label, ...labelSize(label, textWidth, labelScale) }
  })
  const canvas = { width: pen.canvas.width / scale, height: pen.canvas.height / scale }
  for (const label of placeArrowLabels(bodies, canvas, pieces)) {
    if (isStar(label)) drawStar(pen, label, scale)
    else drawPill(pen, label, scale, labelScale, textDrop)
  }
  pen.restore()
}

function isStar({ glyph, glyphMode }: ArrowLabel): boolean {
  return glyph !== undefined && glyphMode === 'star'
}

function labelSize(label: ArrowLabel, textWidth: number, labelScale: number) {
  const radius = 8 * labelScale
  if (isStar(label)) return { halfWidth: radius * 1.25, radius: radius * 1.25 }
  const halfWidth = label.glyph
    ? radius + textWidth / 2 + 1.5 * labelScale
    : Math.max(radius, textWidth / 2 + 4 * labelScale)
  return { halfWidth, radius }
}

function drawStar(
  pen: CanvasRenderingContext2D,
  { x, y, radius, bg, glyph }: PlacedLabel,
  scale: number,
): void {
  pen.beginPath()
  pen.arc(x * scale, y * scale, radius * scale, 0, 2 * Math.PI)
  pen.fillStyle = bg
  pen.fill()
  pen.lineWidth = 1.5 * scale
  pen.strokeStyle = '#fff'
  pen.stroke()
  if (glyph) drawMoveGlyph(pen, glyph, x * scale, y * scale, radius * scale)
}

function drawPill(
  pen: CanvasRenderingContext2D,
  { x, y, halfWidth, radius, bg, glyph, text }: PlacedLabel,
  scale: number,
  labelScale: number,
  textDrop: number,
): void {
  const left = (x - (halfWidth - radius)) * scale
  const right = (x + (halfWidth - radius)) * scale
  pen.beginPath()
  pen.arc(left, y * scale, radius * scale, Math.PI / 2, (3 * Math.PI) / 2)
  pen.arc(right, y * scale, radius * scale, -Math.PI / 2, Math.PI / 2)
  pen.closePath()
  pen.fillStyle = bg
  pen.fill()
  pen.lineWidth = scale
  pen.strokeStyle = 'rgba(255,255,255,0.6)'
  pen.stroke()

  if (glyph) drawMoveGlyph(pen, glyph, left, y * scale, radius * scale)
  const textX = glyph ? x + radius * 0.55 + 0.5 * labelScale : x
  pen.fillStyle = '#fff'
  pen.fillText(String(text), textX * scale, y * scale + textDrop)
}
