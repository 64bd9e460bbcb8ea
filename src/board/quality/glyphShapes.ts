/*
 * Builds the outlines of the move-quality glyphs as path texts, once, when the module loads. Small
 * helpers turn a centre and a scale into pieces of path, so the same "!" or "?" can stand alone in
 * the middle or be shrunk and paired with another. Circles and rounded ends are made of cubic
 * curves, which keeps every text within the letters M, L, C and Z. `moveGlyphs.ts` parses exactly
 * these letters, so a shape that used others would not be read correctly.
 */
import { roundCoord } from '../roundCoord'
import type { MoveGlyph } from './moveClassStyle'

/** A path in the design box of 100 × 100; a stroke has its width, a fill none. */
export interface GlyphShape {
  /**
   * Coordinates are absolute, and each letter is written out again for every segment: a C is
   * followed by exactly six numbers, because the canvas drawing reads no more than that per
   * letter.
   */
  d: string
  width?: number
}

/** How far along its tangents a Bezier's control points lie, by radius, to draw a quarter circle. */
const BEZIER_CIRCLE_K = 0.5523
const CENTRE = 50

/**
 * The y axis points down, so UP is negative. These constants must stay above `GLYPH_SHAPES`, whose
 * initialiser already calls the functions that use them.
 */
type Direction = readonly [x: number, y: number]
const UP: Direction = [0, -1]
const RIGHT: Direction = [1, 0]
const DOWN: Direction = [0, 1]
const LEFT: Direction = [-1, 0]
const NOWHERE: Direction = [0, 0]

const STROKE = 12.5

/**
 * Shapes of a glyph are painted in array order. A pair is placed by its two centres and shrunk to
 * fit, as in `blunder` with 33.5 and 66 at scale 0.8.
 */
export const GLYPH_SHAPES: Readonly<Record<MoveGlyph, readonly GlyphShape[]>> = {
  brilliant: [{ d: `${exclamationPath(37.5, 0.9)} ${exclamationPath(62.5, 0.9)}` }],
  great: [{ d: exclamationPath(50) }],
  // The stroke rounds the tips.
  best: [{ d: starPath() }, { d: starPath(), width: 4 }],
  excellent: [
    {
      d:
        'M 27 46 L 35 46 C 36.1 46 37 46.9 37 48 L 37 73 C 37 74.1 36.1 75 35 75 ' +
        'L 27 75 C 25.9 75 25 74.1 25 73 L 25 48 C 25 46.9 25.9 46 27 46 Z',
    },
    {
      d:
        'M 41 48 L 41 75 L 66 75 C 69 75 71.4 73.2 72.3 70.4 L 77.6 55.4 ' +
        'C 78.8 51.6 76 47.6 72 47.6 L 61 47.6 L 62.5 38 C 63.4 32 60 25 54 25 ' +
        'C 51.5 25 50 26.6 49.4 28.6 L 46.5 38.5 C 45.3 42.6 43.6 46 41 48 Z',
    },
  ],
  good: [{ d: 'M 30.5 51 L 44.5 65 L 70.5 37', width: STROKE }],
  inaccuracy: [...questionMarkParts(39, 0.86), { d: exclamationPath(66.5, 0.86) }],
  mistake: questionMarkParts(50),
  miss: [{ d: 'M 34 34 L 66 66 M 66 34 L 34 66', width: STROKE }],
  blunder: [...questionMarkParts(33.5, 0.8), ...questionMarkParts(66, 0.8)],
}

function point(x: number, y: number): string {
  return `${roundCoord(x)} ${roundCoord(y)}`
}

function circlePath(cx: number, cy: number, r: number): string {
  return `M ${point(cx, cy - r)} ${arcPath(cx, cy, r, [UP, RIGHT, DOWN, LEFT, UP])} Z`
}

/** Quarter circles from the first direction to the last. */
function arcPath(cx: number, cy: number, r: number, directions: readonly Direction[]): string {
  // A point in direction x, y, pulled towards the neighbouring direction to give a control point.
  // From UP to RIGHT about (50, 50) with radius 10, the curve leaves (50, 40), has controls
  // (55.52, 40) and (60, 44.48), and ends at (60, 50). Neighbouring directions must therefore be
  // at right angles.
  const at = ([x, y]: Direction, [pullX, pullY]: Direction) =>
    point(cx + r * (x + pullX * BEZIER_CIRCLE_K), cy + r * (y + pullY * BEZIER_CIRCLE_K))
  return directions
    .slice(1)
    .map((end, index) => {
      // `slice(1)` shifts the list by one, so the same index in the full list gives the direction
      // before `end`.
      const start = directions[index]
      return `C ${at(start, end)} ${at(end, start)} ${at(end, NOWHERE)}`
    })
    .join(' ')
}

/** "!": a bar that narrows downwards, and its dot. */
function exclamationPath(cx: number, scale = 1): string {
  // Heights shrink towards the centre line, not towards the top: at scale 0.9 the design height 28
  // becomes 50 - 22 × 0.9 = 30.2.
  const y = (design: number) => CENTRE + (design - CENTRE) * scale
  const top = 7 * scale
  const bottom = 4.6 * scale
  return (
    `M ${point(cx - top, y(28))} ${arcPath(cx, y(28), top, [LEFT, UP, RIGHT])} ` +
    `L ${point(cx + bottom, y(58))} ${arcPath(cx, y(58), bottom, [RIGHT, DOWN, LEFT])} Z ` +
    circlePath(cx, y(73), 7 * scale)
  )
}

/** "?": its hook, and its dot. */
function questionMarkParts(cx: number, scale = 1): GlyphShape[] {
  // Design points are given for a mark centred on x = 50, then scaled about the centre and moved
  // to `cx`.
  const at = (x: number, y: number) =>
    point(cx + (x - CENTRE) * scale, CENTRE + (y - CENTRE) * scale)
  const hook =
    `M ${at(37, 40)} C ${at(37, 31.5)} ${at(43, 26.5)} ${at(50.5, 26.5)} ` +
    `C ${at(58, 26.5)} ${at(63.5, 31.5)} ${at(63.5, 38.5)} ` +
    `C ${at(63.5, 44.5)} ${at(59, 47)} ${at(55, 49.5)} ` +
    `C ${at(51.5, 51.5)} ${at(50.5, 53.5)} ${at(50.5, 57.5)}`
  // The offset 0.5 puts the dot right under the end of the hook, which lies at x = 50.5 in the
  // design.
  const dot = circlePath(cx + 0.5 * scale, CENTRE + 23.5 * scale, 7 * scale)
  return [{ d: hook, width: STROKE * scale }, { d: dot }]
}

/** Five points, a little below the centre, where a star looks centred. */
function starPath(): string {
  // Outer and inner corners alternate every 36 degrees, beginning straight up: index 0 gives (50,
  // 52.6 - 25.5), the tip at 50 27.1.
  const corners = Array.from({ length: 10 }, (_, index) => {
    const radius = index % 2 === 0 ? 25.5 : 12.24
    const angle = ((-90 + 36 * index) * Math.PI) / 180
    return point(CENTRE + radius * Math.cos(angle), 52.6 + radius * Math.sin(angle))
  })
  return `M ${corners.join(' L ')} Z`
}
