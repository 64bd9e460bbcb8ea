/*
 * Paints the tray on a canvas: the wood plate with a sunken well, then a hollow and a piece for
 * every entry, and last the mark of the selected slot. The scene brings the layout, the palette
 * and the pieces; `shadesOf` turns the palette and `isDark` into light and shadow. The helpers
 * that trace shapes share one pen and replace its current path, so a path must be filled, stroked
 * or clipped before the next is begun.
 */
import { TRAY_RADIUS } from '../boardSize'
import { type BoardStage, drawMark, drawPiece, type Pen } from '../drawing/boardStage'
import type { Rgb } from '../oklab'
import type { Spot } from '../squares'
import type { TrayPalette } from '../trayColour'
import { type TrayLayout, type TraySlot, traySlotCenter } from './trayLayout'

export interface TrayPiece {
  slot: TraySlot
  piece: number
  isExhausted: boolean
}

export interface TrayScene {
  layout: TrayLayout
  palette: TrayPalette
  isDark: boolean
  pieces: readonly TrayPiece[]
  selectedSlot: TraySlot | null
}

/** Light and shade of the tray, on dark wood and on light. */
interface TrayShades {
  wellRim: string
  wellShadow: string
  edgeShadow: string
  hollowTop: string
  hollowBottom: string
  hollowRim: string
}

const WELL_RADIUS = 10
const WELL_MARGIN = 4
const WELL_SHADOW = 8
const EDGE_SHADOW = 6
const EXHAUSTED_ALPHA = 0.25

/** Drawn before the pieces, which may fly over it. */
export function drawTray(pen: Pen, stage: BoardStage, scene: TrayScene): void {
  const { layout, palette, pieces, selectedSlot } = scene
  const { x0, top, width, height } = layout
  const shades = shadesOf(scene)
  const pieceWidth = stage.geometry.pieceWidth * layout.pieceScale
  // A copy of the stage with the tray's piece width goes to `drawPiece` and `drawMark`; the
  // board's own stage keeps its width. At a `pieceScale` of 0.92 a width of 50 becomes 46.
  const trayStage = { ...stage, geometry: { ...stage.geometry, pieceWidth } }

  pen.save()
  // The top corners stay square, and the clip cuts the fills below to the rounded bottom corners
  // until `restore` lifts it.
  tracePlate(pen, x0, top, width, height, 0, TRAY_RADIUS)
  pen.clip()
  pen.fillStyle = fade(pen, top, height, rgb(palette.top), rgb(palette.bottom))
  pen.fillRect(x0, top, width, height)
  drawWell(pen, layout, rgb(palette.inset), shades)
  // Painted after the well, which begins 4 below the plate's top, so this shadow, 6 high, also
  // falls on the well's upper 2.
  pen.fillStyle = fade(pen, top, EDGE_SHADOW, shades.edgeShadow, 'transparent')
  pen.fillRect(x0, top, width, EDGE_SHADOW)
  pen.restore()

  for (const { slot, piece, isExhausted } of pieces) {
    const center = traySlotCenter(slot, layout)
    drawHollow(pen, center, pieceWidth / 2, shades)
    // Set after the hollow, which keeps its full strength, and put back to 1 so that the next
    // hollow and the mark don't fade.
    pen.globalAlpha = isExhausted ? EXHAUSTED_ALPHA : 1
    drawPiece(pen, trayStage, piece, center)
    pen.globalAlpha = 1
  }
  if (selectedSlot) drawMark(pen, trayStage, 'selection', traySlotCenter(selectedSlot, layout))
}

function shadesOf({ isDark, palette }: TrayScene): TrayShades {
  const shade = (alpha: number) => `rgba(${palette.shade.join(', ')}, ${alpha})`
  return isDark
    ? {
        wellRim: 'rgba(255, 255, 255, 0.10)',
        wellShadow: 'rgba(0, 0, 0, 0.35)',
        edgeShadow: 'rgba(0, 0, 0, 0.45)',
        hollowTop: 'rgba(0, 0, 0, 0.45)',
        hollowBottom: 'rgba(0, 0, 0, 0.15)',
        hollowRim: 'rgba(255, 255, 255, 0.14)',
      }
    : {
        wellRim: 'rgba(255, 255, 255, 0.35)',
        wellShadow: shade(0.18),
        edgeShadow: shade(0.28),
        hollowTop: shade(0.34),
        hollowBottom: shade(0.1),
        hollowRim: 'rgba(255, 255, 255, 0.55)',
      }
}

function drawWell(pen: Pen, layout: TrayLayout, ground: string, shades: TrayShades): void {
  const x = layout.x0 + layout.padX - WELL_MARGIN
  const y = layout.top + WELL_MARGIN
  const width = layout.slotWidth * layout.cols + 2 * WELL_MARGIN
  const height = layout.height - 2 * WELL_MARGIN
  pen.save()
  tracePlate(pen, x, y, width, height, WELL_RADIUS, WELL_RADIUS)
  pen.fillStyle = ground
  pen.fill()
  pen.lineWidth = 1
  pen.strokeStyle = shades.wellRim
  pen.stroke()
  // Clipped after the stroke, or the outer half of the rim would be cut off. Fill, stroke and clip
  // use the same path.
  pen.clip()
  pen.fillStyle = fade(pen, y, WELL_SHADOW, shades.wellShadow, 'transparent')
  pen.fillRect(x, y, width, WELL_SHADOW)
  pen.restore()
}

function drawHollow(pen: Pen, { x, y }: Spot, radius: number, shades: TrayShades): void {
  pen.beginPath()
  pen.arc(x, y, radius, 0, 2 * Math.PI)
  pen.fillStyle = fade(pen, y - radius, 2 * radius, shades.hollowTop, shades.hollowBottom)
  pen.fill()
  pen.beginPath()
  // Canvas angles run clockwise from the right, so this arc is the lower edge. Without a new path
  // the stroke would go round the whole hollow.
  pen.arc(x, y, radius, 0.15 * Math.PI, 0.85 * Math.PI)
  pen.lineWidth = 1.2
  pen.strokeStyle = shades.hollowRim
  pen.stroke()
}

/** The canvas's own rounded rectangle is too new for many phones. */
function tracePlate(
  pen: Pen,
  x: number,
  y: number,
  width: number,
  height: number,
  topRadius: number,
  bottomRadius: number,
): void {
  pen.beginPath()
  // Starting in the middle of the top edge gives the first `arcTo` a straight run into its corner;
  // a radius of 0 leaves a corner sharp.
  pen.moveTo(x + width / 2, y)
  pen.arcTo(x + width, y, x + width, y + height, topRadius)
  pen.arcTo(x + width, y + height, x, y + height, bottomRadius)
  pen.arcTo(x, y + height, x, y, bottomRadius)
  pen.arcTo(x, y, x + width, y, topRadius)
  pen.closePath()
}

function fade(pen: Pen, top: number, height: number, from: string, to: string): CanvasGradient {
  const gradient = pen.createLinearGradient(0, top, 0, top + height)
  gradient.addColorStop(0, from)
  gradient.addColorStop(1, to)
  return gradient
}

function rgb(colour: Readonly<Rgb>): string {
  return `rgb(${colour.join(', ')})`
}
