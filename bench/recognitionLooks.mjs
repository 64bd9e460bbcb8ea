/**
 * Boards as programs and books show them, drawn for the measurement alone: the networks never learnt from
 * these colours and proportions.
 */

const LINES = {
  ratio: 1,
  line: 0.025,
  border: 0.05,
  frame: 0.12,
  margin: 0.7,
  edge: 0,
  grain: 0,
  isRiverOpen: true,
  hasMarks: true,
  coordinates: '',
  river: 0.6,
  riverTurn: 0,
  riverAlpha: 0.8,
}
const PIECES = {
  isToldApart: false,
  radius: 0.45,
  size: 1.55,
  bold: 0.015,
  bend: 0,
  facing: 'reader',
  wobble: 0,
  shadow: 0.3,
  gloss: 0.15,
  isRound: true,
}
/**
 * An empty `rings` leaves the piece without a ring, whatever `ringWidth` says.
 */
const side = (face, ink, rings = [0.88], ringWidth = 0.03) => ({ face, ink, rings, ringWidth })

/**
 * Lays a look over the defaults. `pieces` is taken out first and merged by itself, as it would
 * otherwise replace all of PIECES: `{ river: 0, pieces: { shadow: 0.5 } }` changes these two
 * values and keeps the radius of 0.45. `groundEnd` equals the ground unless `more` names another.
 */
function screen(ground, ink, red, black, more = {}) {
  const { pieces, ...lines } = more
  return {
    ...LINES,
    ground,
    groundEnd: ground,
    ink,
    ...lines,
    pieces: { ...PIECES, red, black, ...pieces },
  }
}

const ivory = '#fbe9c6'
const screens = [
  screen('#e7b873', '#5a3413', side(ivory, '#c0170d'), side(ivory, '#1d1a16'), { grain: 0.3 }),
  screen(
    '#f3ddb0',
    '#8a5a2b',
    side('#f9f3e2', '#d8261c', [1], 0.05),
    side('#f9f3e2', '#14532d', [1], 0.05),
  ),
  screen('#2f6b4f', '#d9e8df', side('#fff7e8', '#b3261e'), side('#fff7e8', '#1f2937'), {
    river: 0,
    pieces: { shadow: 0.5 },
  }),
  screen(
    '#ffffff',
    '#444444',
    side('#ffffff', '#e11d1d', [1], 0.04),
    side('#ffffff', '#111111', [1], 0.04),
    {
      frame: 0,
      coordinates: '123456789',
      pieces: { shadow: 0, gloss: 0 },
    },
  ),
  screen('#d8c39a', '#3b2a1a', side('#c62f22', '#fff4d6', []), side('#22252b', '#f1f1f1', []), {
    ratio: 1.04,
    hasMarks: false,
  }),
  screen('#23262e', '#aab3c2', side('#f1d9a7', '#b91c1c'), side('#f1d9a7', '#1e3a8a'), {
    grain: 0.15,
    river: 0.5,
    pieces: { radius: 0.42 },
  }),
  screen(
    '#c58c4a',
    '#3a1d08',
    side('#f2c98a', '#a30f0a', [0.84], 0.05),
    side('#f2c98a', '#0c2a12', [0.84], 0.05),
    {
      grain: 0.45,
      margin: 0.9,
      edge: 0.25,
      pieces: { gloss: 0.45, radius: 0.475, size: 1.7, bold: 0.03 },
    },
  ),
  screen(
    '#a8c3d8',
    '#21435c',
    side('#fdfdfd', '#cc2b2b', [0.92], 0.02),
    side('#fdfdfd', '#16527a', [0.92], 0.02),
    {
      ratio: 0.96,
      isRiverOpen: false,
    },
  ),
]

/**
 * A flat look on paper, passed on to `screen`. What the caller gives is spread after the values
 * set here and so wins over them: `frame: 0` replaces 0.1, and `pieces: { radius: 0.43 }` keeps
 * the size of 1.45.
 */
function print(more, red, black) {
  const { pieces, ...lines } = more
  const plain = { shadow: 0, gloss: 0, size: 1.45, ...pieces }
  return screen('#f6f3ea', '#161616', red, black, { frame: 0.1, ...lines, pieces: plain })
}

const [paper, ink] = ['#f6f3ea', '#161616']
/**
 * All four prints share this one object, so a change to it shows in each of them. The last print
 * uses it for both sides, whose colours and rings are then the same; there `isToldApart` is set.
 */
const open = side(paper, ink, [1], 0.035)
const prints = [
  print({}, open, side(ink, paper, [])),
  print({ river: 0, frame: 0, line: 0.018 }, open, side(ink, paper, [0.86], 0.025)),
  print({ ratio: 1.06, hasMarks: false }, side(paper, ink, [1, 0.84], 0.03), open),
  print({ pieces: { isToldApart: true, radius: 0.43 } }, open, open),
]

/**
 * Laid over PIECES for every set, before the set's own values. `grain` here belongs to the pieces
 * and is separate from the board's, which is why a set can name both.
 */
const thick = {
  isToldApart: false,
  radius: 0.43,
  size: 1.6,
  bold: 0.03,
  bend: 0.3,
  breadth: 1,
  relief: 0.4,
  wear: 0.95,
  shadow: 0,
  gloss: 0.1,
  glare: 0,
  grain: 0.3,
  isRound: true,
  facing: 'any',
  wobble: Math.PI,
  carelessness: 0.12,
  height: 0.3,
  bulge: 0.06,
  bevel: 0.94,
}
/**
 * Takes the place of `side` for sets and adds the colour of the piece's edge as numbers, with the
 * face's hue and saturation but nine tenths of its light: a light of 76 gives 68.4.
 */
const man = (hue, saturation, light, colour, rings = [0.86], ringWidth = 0.03) => ({
  face: `hsl(${hue} ${saturation}% ${light}%)`,
  side: [hue, saturation, light * 0.9],
  ink: colour,
  rings,
  ringWidth,
})

/**
 * Piece values come in three layers, the later one winning: PIECES, `thick`, then the set's own.
 * The radius of the plastic set goes from 0.45 over 0.43 to 0.46. The last argument can't be left
 * out, but its `pieces` can.
 */
function set(ground, lines, red, black, { pieces, ...more }) {
  const board = { frame: 0.14, folds: 0, hinge: 0, slab: 0.4, ...more }
  return screen(ground, lines, red, black, { ...board, pieces: { ...thick, ...pieces } })
}

const sets = [
  // Boxwood on a folding board.
  set('#d9a566', '#3c2410', man(38, 52, 76, '#b5170f'), man(38, 52, 76, '#16130f'), {
    grain: 0.45,
    hinge: 0.04,
  }),
  // Plastic on a printed sheet.
  set('#f2ead2', '#a3231b', man(50, 20, 94, '#cf1f1c', []), man(50, 20, 94, '#1c5a35', []), {
    folds: 3,
    slab: 0.03,
    pieces: {
      grain: 0,
      relief: 0.2,
      glare: 0.35,
      radius: 0.46,
      height: 0.22,
      facing: 'players',
      wobble: 0.4,
    },
  }),
  // Stone on a table in a park.
  set('#a9a69c', '#2d2c29', man(60, 10, 84, '#a02018'), man(60, 10, 84, '#15212f'), {
    grain: 0.08,
    margin: 1.1,
    pieces: { grain: 0.1, glare: 0.2, height: 0.42, radius: 0.4, carelessness: 0.25 },
  }),
  // Dark wood with bright characters.
  set('#7a4a28', '#ead9b5', man(14, 45, 24, '#ee5a3a'), man(14, 45, 24, '#efe6cc'), {
    grain: 0.5,
    pieces: { height: 0.36, size: 1.7 },
  }),
  // A small magnetic set.
  set('#2f5d46', '#e6e2c8', man(4, 72, 42, '#fff1d0', []), man(210, 10, 14, '#f4f4f0', []), {
    slab: 0.2,
    pieces: { height: 0.07, grain: 0, relief: 0, radius: 0.38, facing: 'reader', wobble: 0.3 },
  }),
]

/**
 * The keys are the kinds that `drawn` is asked for in recognitionPictures.mjs, so they must be
 * renamed together.
 */
export const MEASURED_LOOKS = { screen: screens, print: prints, set: sets }
