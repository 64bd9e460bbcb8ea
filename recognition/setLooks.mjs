/*
 * Makes up the look of a physical set from random draws. A material is picked first and limits the
 * hue, saturation and lightness of the ground; the ink, grain, folds, hinge and thickness then
 * follow from it. The pieces get a material of their own, so they needn't match the board. Colours
 * stay triples of numbers while others are worked out from them, and become CSS colours through
 * `hsl` at the end. Entries repeated in a pick make that choice more frequent.
 */
import { hsl, randomScreenLook } from './looks.mjs'

/** How a real board and its pieces look: wood, plastic, stone and cloth. */

const BOARDS = {
  wood: (chance) => [chance.between(8, 46), chance.between(20, 75), chance.between(26, 80)],
  plastic: (chance) => [chance.between(0, 360), chance.between(0, 60), chance.between(55, 97)],
  stone: (chance) => [chance.between(20, 220), chance.between(0, 14), chance.between(38, 88)],
  cloth: (chance) => [chance.between(0, 360), chance.between(5, 55), chance.between(25, 92)],
}
const PIECES = {
  wood: (chance) => [chance.between(18, 50), chance.between(20, 75), chance.between(52, 88)],
  plastic: (chance) => [chance.between(30, 65), chance.between(0, 45), chance.between(78, 98)],
  stone: (chance) => [chance.between(30, 170), chance.between(0, 30), chance.between(60, 94)],
}

export function randomSetLook(chance) {
  const material = chance.pick(['wood', 'wood', 'wood', 'plastic', 'plastic', 'stone', 'cloth'])
  const ground = BOARDS[material](chance)
  // Between 42 and 58 either dark or light ink can be read, so chance decides there; lighter
  // grounds get dark ink and darker ones light ink.
  const isLight = ground[2] > 58 || (ground[2] > 42 && chance.happens(0.6))
  // Keeps the ink's lightness at least 30 below a light ground or 25 above a dark one. The limits
  // above keep both ranges the right way round: a ground just over 42 still allows 4 to 12, and
  // one of 58 allows 83 to 96.
  const ink = isLight
    ? [chance.between(0, 45), chance.between(0, 70), chance.between(4, ground[2] - 30)]
    : [chance.between(20, 60), chance.between(0, 70), chance.between(ground[2] + 25, 96)]
  // The screen look comes first, so that what is set below replaces its values and the rest of
  // them remain.
  return {
    ...randomScreenLook(chance),
    ratio: chance.happens(0.5) ? 1 : chance.between(0.93, 1.13),
    line: chance.between(0.012, 0.045),
    margin: chance.between(0.45, 1.3),
    edge: chance.happens(0.25) ? chance.between(0.05, 0.4) : 0,
    coordinates: chance.happens(0.15) ? '123456789' : '',
    ground: hsl(...ground),
    groundEnd: hsl(ground[0] + chance.around(8), ground[1], ground[2] + chance.around(9)),
    grain: material === 'wood' ? chance.between(0.1, 0.7) : chance.between(0, 0.12),
    ink: hsl(...ink, chance.between(0.55, 1)),
    folds: material === 'cloth' ? chance.integer(1, 5) : 0,
    hinge: material === 'wood' && chance.happens(0.35) ? chance.between(0.02, 0.07) : 0,
    slab: material === 'cloth' ? 0.03 : chance.between(0.03, 0.9),
    pieces: randomThickPieces(chance),
  }
}

/**
 * `way` ties several values together: only carved characters have relief, and printed ones have no
 * wear below 1 and stay thinner when bold.
 */
function randomThickPieces(chance) {
  const material = chance.pick(['wood', 'wood', 'wood', 'plastic', 'stone'])
  const face = PIECES[material](chance)
  const isThin = chance.happens(0.25)
  const way = chance.pick(['carved', 'painted', 'printed'])
  const facing = chance.pick([
    'any',
    'any',
    'any',
    'any',
    'any',
    'players',
    'players',
    'reader',
    'aside',
  ])
  // The radius stays below 0.5, so pieces lying exactly on neighbouring crossings of a row don't
  // touch; it is `carelessness` that pushes them together. A wobble of 0.05 to 0.6 is about 3 to
  // 34 degrees.
  return {
    ...randomSides(chance, face),
    isToldApart: false,
    isWritten: chance.happens(0.6),
    radius: chance.between(0.34, 0.49),
    size: chance.between(1.25, 1.85),
    bold: chance.happens(0.6) ? chance.between(0, way === 'printed' ? 0.035 : 0.055) : 0,
    bend: chance.happens(0.85) ? chance.between(0.3, 1) : 0,
    // Clerical characters are broad, and so are those on many pieces.
    breadth: chance.happens(0.3) ? chance.between(1.15, 1.5) : 1,
    relief: way === 'carved' ? chance.between(0.2, 0.8) : 0,
    wear: way === 'printed' ? 1 : chance.between(0.7, 1),
    shadow: 0,
    gloss: chance.happens(0.6) ? chance.between(0, 0.3) : 0,
    glare: material !== 'wood' && chance.happens(0.4) ? chance.between(0.1, 0.6) : 0,
    grain: material === 'wood' ? chance.between(0.1, 0.6) : 0,
    isRound: true,
    facing,
    wobble: facing === 'any' ? Math.PI : chance.between(0.05, 0.6),
    carelessness: chance.happens(0.3) ? chance.between(0.15, 0.33) : chance.between(0.03, 0.18),
    height: isThin ? chance.between(0.03, 0.12) : chance.between(0.12, 0.48),
    bulge: chance.pick([0, 0, 0.06, 0.12]),
    bevel: chance.between(0.84, 0.99),
  }
}

/** Mostly one material with two inks; else dark or bright pieces, or two materials. */
function randomSides(chance, face) {
  const ring = chance.pick([[], [], [], [0.88], [0.82], [0.93], [0.86, 0.78]])
  const style = { rings: ring, ringWidth: chance.between(0.012, 0.045) }
  const red = [chance.between(-16, 12), chance.between(50, 100), chance.between(26, 52)]
  const black = chance.happens(0.7)
    ? [chance.between(0, 360), chance.between(0, 25), chance.between(3, 24)]
    : [chance.between(100, 240), chance.between(30, 95), chance.between(14, 40)]
  // `side` stays three numbers because `drawSide` darkens its lightness layer by layer. A face of
  // lightness 60 gets a side between 45 and 60, drawn anew for each colour.
  const side = (ground, ink) => ({
    ...style,
    face: hsl(...ground),
    side: [ground[0], ground[1], ground[2] * chance.between(0.75, 1)],
    ink: hsl(...ink),
  })
  // `faces` puts one bright ink on coloured pieces, and `dark` puts glowing inks on dark ones;
  // both ignore the `face` passed in. `inks` gives both sides that face, and `woods` gives black a
  // variant of it.
  const kind = chance.pick([
    'inks',
    'inks',
    'inks',
    'inks',
    'inks',
    'inks',
    'faces',
    'dark',
    'woods',
  ])
  const bright = [chance.between(35, 60), chance.between(0, 80), chance.between(72, 98)]
  if (kind === 'faces') return { red: side(red, bright), black: side(black, bright) }
  if (kind === 'dark') {
    const dark = [chance.between(0, 40), chance.between(10, 60), chance.between(10, 30)]
    const glowing = [red[0], 90, chance.between(48, 66)]
    return { red: side(dark, glowing), black: side(dark, [chance.between(40, 200), 25, 88]) }
  }
  // Worked out for `inks` as well, though only `woods` uses it, so both kinds take the same draws
  // from `chance`.
  const other = [face[0] + chance.around(12), face[1], face[2] * chance.between(0.7, 1.1)]
  return { red: side(face, red), black: side(kind === 'woods' ? other : face, black) }
}
