/*
 * Checks that unknown kinds get no style, that each styled glyph fits its badge, and that the star
 * comes out as an exact path.
 */
import { describe, expect, it } from 'vitest'
import { getMoveClassStyle, MOVE_CLASS_STYLES } from './moveClassStyle'
import { moveGlyphSvgParts } from './moveGlyphs'

function coordinates(d: string): number[] {
  return d.match(/[\d.-]+/g)?.map(Number) ?? []
}

describe('quality marks', () => {
  it.each(['mate_delayed', 'constructor', 'toString', '', null, undefined])(
    'has no look for %s',
    (kind) => expect(getMoveClassStyle(kind)).toBeNull(),
  )

  // The centre and radius differ from the defaults, so moving and scaling are tested too.
  it.each(Object.entries(MOVE_CLASS_STYLES))(
    'keeps the glyph of %s inside its badge',
    (_, style) => {
      const parts = moveGlyphSvgParts(style.glyph, 20, 30, 10)
      expect(parts.length).toBeGreaterThan(0)
      for (const { d } of parts) {
        const values = coordinates(d)
        expect(values.length).toBeGreaterThan(3)
        // Control points are measured along with end points. A Bezier curve stays within the hull
        // of its control points, so the whole path lies inside the circle; stroke width isn't
        // counted.
        for (let index = 0; index < values.length; index += 2) {
          expect(Math.hypot(values[index] - 20, values[index + 1] - 30)).toBeLessThan(10)
        }
      }
    },
  )

  it('draws a star whose tips are rounded by a stroke', () => {
    const outline =
      'M50 27.1L57.19 42.7L74.25 44.72L61.64 56.38L64.99 73.23L50 64.84L35.01 73.23L38.36 56.38L25.75 44.72L42.81 42.7Z'
    expect(moveGlyphSvgParts('best')).toEqual([
      { type: 'fill', d: outline },
      { type: 'stroke', d: outline, width: 4 },
    ])
  })
})
