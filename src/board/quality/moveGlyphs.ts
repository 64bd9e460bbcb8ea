/*
 * Parses the path texts of `GLYPH_SHAPES` once at load and serves them in two forms: as SVG path
 * data and as drawing on a canvas. Both look the glyph up in the same map and place its numbers
 * with `placeCoordinates`, so the two outputs share one geometry. They differ in rounding: only
 * the SVG texts are rounded.
 */
import { roundCoord } from '../roundCoord'
import { GLYPH_SHAPES, type GlyphShape } from './glyphShapes'

/** A letter of the path language and its coordinates, x and y in turn. */
type PathCommand = readonly [letter: string, ...coordinates: number[]]

interface GlyphPart {
  type: 'fill' | 'stroke'
  commands: readonly PathCommand[]
  /** Of the stroke; 0 for a fill. */
  width: number
}

export type GlyphSvgPart =
  | { type: 'fill'; d: string }
  | { type: 'stroke'; d: string; width: number }

/** Glyphs are designed for a circle of this radius about (50, 50). */
const DESIGN_RADIUS = 50

/**
 * A map finds nothing for a name such as "constructor", which a plain object would inherit.
 */
export const MOVE_CLASS_GLYPHS: ReadonlyMap<string, readonly GlyphPart[]> = new Map(
  Object.entries(GLYPH_SHAPES).map(([glyph, shapes]) => [glyph, shapes.map(readShape)]),
)

/**
 * 'M 34 34 L 66 66' becomes ['M', 34, 34] and ['L', 66, 66]. A shape without a width gets 0 and so
 * counts as a fill.
 */
function readShape({ d, width = 0 }: GlyphShape): GlyphPart {
  const commands = [...d.matchAll(/([MLCZ])([^MLCZ]*)/g)].map(
    ([, letter, numbers]): PathCommand => [
      letter,
      ...(numbers.match(/[\d.-]+/g) ?? []).map(Number),
    ],
  )
  return { type: width > 0 ? 'stroke' : 'fill', commands, width }
}

/** The glyph as paths for a circle; an unknown glyph has none. */
export function moveGlyphSvgParts(glyph: string, cx = 50, cy = 50, r = 50): GlyphSvgPart[] {
  const scale = r / DESIGN_RADIUS
  return (MOVE_CLASS_GLYPHS.get(glyph) ?? []).map(({ type, commands, width }) => {
    const d = commands
      .map(([letter, ...coordinates]) => {
        // With centre (20, 30) and radius 10 the scale is 0.2, so the star's tip at (50, 27.1)
        // lands on (20, 25.42). Z has no numbers and stays a bare letter.
        const placed = placeCoordinates(coordinates, cx, cy, scale)
        return letter + placed.map(roundCoord).join(' ')
      })
      .join('')
    return type === 'fill' ? { type, d } : { type, d, width: roundCoord(width * scale) }
  })
}

/** An unknown glyph draws nothing. */
export function drawMoveGlyph(
  pen: CanvasRenderingContext2D,
  glyph: string,
  cx: number,
  cy: number,
  radius: number,
  color = '#ffffff',
): void {
  const scale = radius / DESIGN_RADIUS
  // Colour, caps, joins and line width all change below; saving them keeps the caller's own
  // settings intact.
  pen.save()
  pen.fillStyle = color
  pen.strokeStyle = color
  // Round caps finish the open strokes, such as the tick and the hook of "?", and round joins
  // soften the star's tips.
  pen.lineCap = 'round'
  pen.lineJoin = 'round'
  for (const { type, commands, width } of MOVE_CLASS_GLYPHS.get(glyph) ?? []) {
    pen.beginPath()
    for (const [letter, ...coordinates] of commands) {
      tracePath(pen, letter, placeCoordinates(coordinates, cx, cy, scale))
    }
    pen.lineWidth = width * scale
    if (type === 'fill') pen.fill()
    else pen.stroke()
  }
  pen.restore()
}

/**
 * Numbers at even positions are x and the others y, which holds because each command starts its
 * own list.
 */
function placeCoordinates(
  coordinates: readonly number[],
  cx: number,
  cy: number,
  scale: number,
): number[] {
  return coordinates.map(
    (value, index) => (index % 2 === 0 ? cx : cy) + (value - DESIGN_RADIUS) * scale,
  )
}

/**
 * M and L fill only the first pair and leave the rest undefined; the last branch is for Z.
 */
function tracePath(
  pen: CanvasRenderingContext2D,
  letter: string,
  [x1, y1, x2, y2, x, y]: readonly number[],
): void {
  if (letter === 'M') pen.moveTo(x1, y1)
  else if (letter === 'L') pen.lineTo(x1, y1)
  else if (letter === 'C') pen.bezierCurveTo(x1, y1, x2, y2, x, y)
  else pen.closePath()
}
