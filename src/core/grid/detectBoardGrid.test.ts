/*
 * Paints artificial boards into pixel buffers, reduces them with lineProfiles and checks the grid
 * detectBoardGrid makes of them. The pictures range from complete lines to one absent file and a
 * blank picture, where the template or the default takes over.
 */
import { expect, test } from 'vitest'
import { detectBoardGrid } from './detectBoardGrid'
import { lineProfiles } from './lineProfiles'

interface BoardLook {
  ground?: number
  ink?: number
  files?: number[]
  ranks?: number[]
}

const WIDTH = 500
const HEIGHT = 550
const evenly = (count: number) => Array.from({ length: count }, (_, i) => 33 + 54 * i)

/** Lines one pixel wide; between the fifth and the sixth rank only the outer files run on. */
function drawBoard({
  ground = 230,
  ink = 40,
  files = evenly(9),
  ranks = evenly(10),
}: BoardLook = {}) {
  const rgba = new Uint8ClampedArray(WIDTH * HEIGHT * 4).fill(255)
  // Fills three bytes only, so alpha keeps its 255 and greyLevels doesn't blend the pixel towards
  // white.
  const paint = (x: number, y: number, level: number) =>
    rgba.fill(level, (y * WIDTH + x) * 4, (y * WIDTH + x) * 4 + 3)
  for (let y = 0; y < HEIGHT; y++) {
    for (let x = 0; x < WIDTH; x++) {
      // The outer entries frame the drawing, so a test may spoil an inner file without moving the
      // edges.
      const isInside = x >= files[0] && x <= files[8] && y >= ranks[0] && y <= ranks[9]
      const isRiver = y > ranks[4] && y < ranks[5] && x > files[0] && x < files[8]
      const isLine = isInside && (ranks.includes(y) || (files.includes(x) && !isRiver))
      paint(x, y, isLine ? ink : ground)
    }
  }
  return lineProfiles(rgba, WIDTH, HEIGHT)
}

const CLEAN = { left: 33, right: 465, top: 33, bottom: 519 }

test.each<[string, BoardLook, Partial<typeof CLEAN>]>([
  ['dark lines', {}, CLEAN],
  ['light lines on a dark board', { ground: 40, ink: 170 }, CLEAN],
  [
    'a river wider than a square, shared between both banks',
    { ranks: evenly(10).map((y, i) => (i < 5 ? y : y + 8)) },
    { left: 33, right: 465 },
  ],
])('finds the lines of a board with %s', (_, look, edges) => {
  const grid = detectBoardGrid(drawBoard(look))
  expect(grid).toMatchObject({ source: 'detected', missing: 0 })
  // The wide river names no top or bottom: least squares spreads its 8 extra pixels over all
  // ranks, which puts top near 31.5 instead of 33.
  for (const [edge, place] of Object.entries(edges))
    expect(grid).toHaveProperty(edge, expect.closeTo(place, 6))
})

test('is sure of a clean board, and less so of one with a worn line', () => {
  expect(detectBoardGrid(drawBoard()).confidence).toBeCloseTo(1)

  // No x equals -1, so the fourth file stays unpainted. One missing line multiplies the confidence
  // by 0.75, while the other eight still give the same edges.
  const worn = evenly(9).with(3, -1)
  const grid = detectBoardGrid(drawBoard({ files: worn }))
  expect(grid).toMatchObject({ ...CLEAN, missing: 1 })
  expect(grid.confidence).toBeCloseTo(0.75)
})

test('falls back to what is expected, and last to an ordinary board', () => {
  // Ink equals ground, so no pixel leaves the median and the profiles hold no peaks.
  const empty = drawBoard({ ink: 230 })
  const template = { left: 20, top: 30, spacingX: 50, spacingY: 52 }
  expect(detectBoardGrid(empty, { fallbackTemplate: template })).toEqual({
    left: 20,
    right: 420,
    top: 30,
    bottom: 498,
    confidence: 0.5,
    source: 'template',
  })
  expect(detectBoardGrid(empty)).toEqual({
    left: 32.5,
    right: 464.5,
    top: 32.5,
    bottom: 518.5,
    confidence: 0,
    source: 'default',
  })
})
