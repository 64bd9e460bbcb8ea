/*
 * Builds PIECES, a table with one entry for each set, where a red and a black side start from
 * shared proportions and override what differs. What stands after a spread wins, so an override
 * must stay below it. Each `material` is a function that reaches wood, jade, paper, plain, glaze
 * or pebble only when it is called with a shift; everything else is ready data. `signs` stands
 * beside the two sides and not inside them, and only `letters` and `pictures` have it. `default`
 * and `letters` hold the very same side objects, so altering one in place would alter both.
 */
import { KAYA } from './boardLooks.mjs'
import { glaze } from './glazes.mjs'
import { jade, paper, pebble, plain, wood } from './materials.mjs'
import { LETTERS, PICTURES } from './signs.mjs'

/** How each set of pieces looks. */

const BOXWOOD = {
  light: [248, 233, 204],
  dark: [222, 194, 153],
  deep: [170, 130, 88],
  ring: 11,
  ringDepth: 0.3,
  fibre: 0.1,
  pore: 0.06,
  silk: 0.14,
  wander: 50,
  tone: 0.3,
}
/**
 * Only the three tones are replaced; whatever else KAYA holds comes along, so a change to the
 * grain of the board's wood also reaches the black wooden pieces.
 */
const SMOKED = { ...KAYA, light: [80, 62, 53], dark: [54, 40, 35], deep: [32, 24, 21] }

/**
 * The base of every side, directly or through PRINTED and COOL. A new value here reaches each side
 * that doesn't override it: `size` 1.8 holds for wood and jade, while porcelain sets 1.74.
 */
const TURNED = {
  radius: 0.442,
  side: [1.5, 5],
  size: 1.8,
  weight: 0.9,
  shadow: '#2c1402',
  softShadow: 0.36,
  contactShadow: 0.5,
  light: 0.2,
  shade: 0.13,
  rim: 0.85,
  rimShade: 0.6,
  outline: 0.28,
  cutLight: 0.75,
  cutShade: 0.8,
}

/**
 * Flat pieces: of TURNED only the shadow colour is left. A further effect added to TURNED would
 * show on the printed and clear sets too, unless it is set to nothing here.
 */
const PRINTED = {
  ...TURNED,
  radius: 0.45,
  side: [0, 0],
  size: 1.84,
  weight: 1.4,
  softShadow: 0.16,
  contactShadow: 0.3,
  light: 0,
  shade: 0,
  rim: 0,
  rimShade: 0,
  outline: 0,
  cutLight: 0,
  cutShade: 0,
}

/** Clay and stone throw a shadow without warmth. */
const COOL = { ...TURNED, shadow: '#1a1c1e' }

/**
 * Kept apart from PIECES because two sets use it. Red takes the values of TURNED as they are;
 * black changes three of them, such as `cutLight` from 0.75 to 0.1.
 */
const WOODEN = {
  red: {
    ...TURNED,
    material: (shift) => wood(BOXWOOD, shift),
    sideColour: '#a98657',
    ink: '#b0190f',
    deep: '#5c0500',
    rings: [[0.87, 2.4]],
  },
  black: {
    ...TURNED,
    material: (shift) => wood(SMOKED, shift),
    sideColour: '#241a16',
    ink: '#f6ead2',
    deep: '#a8895c',
    rings: [[0.87, 2.2]],
    weight: 1.1,
    rim: 0.6,
    cutLight: 0.1,
  },
}

/** The sides differ in tone, not only in hue: nobody has to tell red from green. */
export const PIECES = {
  default: WOODEN,
  letters: { ...WOODEN, signs: LETTERS },
  jade: {
    red: {
      ...TURNED,
      material: (shift) =>
        jade({ light: [248, 246, 236], dark: [226, 228, 212], deep: [196, 204, 184] }, shift),
      sideColour: '#a9ae98',
      ink: '#b3231a',
      deep: '#5c0500',
      rings: [[0.87, 2.4]],
    },
    black: {
      ...TURNED,
      // Even the lightest tone here stays far below red's deepest: no channel is above 92, and
      // none of red's is below 184.
      material: (shift) =>
        jade({ light: [52, 92, 76], dark: [30, 64, 53], deep: [16, 42, 35] }, shift),
      sideColour: '#0e261f',
      ink: '#efd9a2',
      deep: '#8a6a2c',
      rings: [[0.87, 2.2]],
      weight: 1.1,
      rim: 0.7,
      cutLight: 0.1,
    },
  },
  printed: {
    red: {
      ...PRINTED,
      // The middle tone [244, 235, 215] is `sideColour` #f4ebd7 in decimal, so the two have to
      // change together. `deep` equals `ink`, as in the other sets without cut signs.
      material: (shift) =>
        paper({ light: [252, 246, 232], dark: [244, 235, 215], deep: [224, 208, 176] }, shift),
      sideColour: '#f4ebd7',
      ink: '#b3261b',
      deep: '#b3261b',
      rings: [
        [0.975, 4.4],
        [0.87, 2],
      ],
    },
    black: {
      ...PRINTED,
      material: (shift) =>
        paper({ light: [54, 50, 47], dark: [46, 42, 40], deep: [36, 33, 31] }, shift),
      sideColour: '#2e2a28',
      ink: '#f8f0de',
      deep: '#f8f0de',
      rings: [[0.87, 2]],
    },
  },
  clear: {
    red: {
      ...PRINTED,
      // Takes no shift, as one even colour is the same everywhere. It repeats `sideColour`:
      // #fffaf0 is 255, 250, 240.
      material: () => plain([255, 250, 240]),
      sideColour: '#fffaf0',
      ink: '#a83200',
      deep: '#a83200',
      rings: [[0.93, 12]],
      size: 1.76,
      weight: 3,
    },
    black: {
      ...PRINTED,
      material: () => plain([14, 52, 110]),
      sideColour: '#0e346e',
      ink: '#ffffff',
      deep: '#ffffff',
      rings: [],
      size: 1.9,
      weight: 3,
    },
  },
  // Painted under the glaze, so nothing is cut: white with iron red, cobalt with white.
  porcelain: {
    red: {
      ...COOL,
      material: (shift) =>
        glaze({ light: [254, 254, 252], dark: [240, 243, 242], deep: [214, 222, 223] }, shift),
      sideColour: '#b9c2c4',
      ink: '#b3281a',
      deep: '#b3281a',
      rings: [[0.88, 4.4]],
      size: 1.74,
      cutLight: 0,
      cutShade: 0,
      light: 0.3,
      shade: 0.1,
      rim: 1,
      rimShade: 0.42,
    },
    black: {
      ...COOL,
      // Unlike red, this side sets neither `shade` nor `rimShade` and so keeps 0.13 and 0.6 from
      // TURNED.
      material: (shift) =>
        glaze({ light: [42, 74, 138], dark: [27, 54, 112], deep: [15, 34, 80] }, shift),
      sideColour: '#0d1f4a',
      ink: '#f7faf9',
      deep: '#f7faf9',
      rings: [[0.88, 4]],
      size: 1.74,
      weight: 1.2,
      cutLight: 0,
      cutShade: 0,
      light: 0.28,
      rim: 0.7,
    },
  },
  pebble: {
    red: {
      ...COOL,
      // Pebble takes a fourth tone, `fleck`. Here it is darker than `deep`; on the black side it
      // is lighter than `light`, so it stands out on both.
      material: (shift) =>
        pebble(
          {
            light: [236, 231, 222],
            dark: [214, 208, 198],
            deep: [184, 177, 166],
            fleck: [150, 142, 132],
          },
          shift,
        ),
      sideColour: '#9c9488',
      ink: '#a3261c',
      deep: '#4d0a05',
      rings: [],
      size: 1.94,
      weight: 1.4,
      rim: 0.6,
      rimShade: 0.5,
    },
    black: {
      ...COOL,
      material: (shift) =>
        pebble(
          { light: [82, 86, 89], dark: [60, 64, 67], deep: [40, 43, 46], fleck: [128, 132, 134] },
          shift,
        ),
      sideColour: '#222527',
      ink: '#eef0ee',
      deep: '#8f9698',
      rings: [],
      size: 1.94,
      weight: 1.5,
      rim: 0.5,
      cutLight: 0.1,
    },
  },
  // Lacquer, and pictures instead of characters.
  pictures: {
    signs: PICTURES,
    red: {
      ...TURNED,
      // The same glaze as porcelain, but on TURNED instead of COOL, so the shadow keeps its warm
      // colour.
      material: (shift) =>
        glaze({ light: [250, 241, 222], dark: [238, 224, 196], deep: [216, 196, 160] }, shift),
      sideColour: '#a88c60',
      ink: '#a92a17',
      deep: '#a92a17',
      rings: [[0.9, 2.8]],
      size: 2.08,
      cutLight: 0,
      cutShade: 0,
    },
    black: {
      ...TURNED,
      material: (shift) =>
        glaze({ light: [52, 45, 43], dark: [36, 31, 30], deep: [23, 20, 19] }, shift),
      sideColour: '#14100f',
      ink: '#ecc878',
      deep: '#ecc878',
      rings: [[0.9, 2.6]],
      size: 2.08,
      rim: 0.6,
      cutLight: 0,
      cutShade: 0,
    },
  },
}
