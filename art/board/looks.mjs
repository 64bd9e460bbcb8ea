/*
 * Holds the settings that turn one drawing routine into many skins, as two tables keyed by name:
 * boards, and pieces with a red and a black side. Shared base objects are spread into each entry
 * and later keys win, so an override has to stand after its spread. Colour triples go into
 * material functions, which answer a colour for a point. Board materials are made once as the
 * module loads, while pieces keep a function that makes theirs when called.
 */
import { jade, paper, plain, slate, wood } from './materials.mjs'

/** How each board and each set of pieces looks. */

const KAYA = {
  light: [232, 197, 147],
  dark: [198, 150, 96],
  deep: [160, 110, 58],
  ring: 5.2,
  ringDepth: 0.46,
  fibre: 0.12,
  pore: 0.05,
  silk: 0.06,
  wander: 26,
  tone: 0.32,
}
/**
 * A year is `ring` units wide, so 13 instead of 5.2 puts about 38 rings across a board of 500
 * rather than 96. Fibre, pore, silk and tone stay those of KAYA.
 */
const WALNUT = {
  ...KAYA,
  light: [158, 116, 82],
  dark: [118, 81, 54],
  deep: [84, 55, 36],
  ring: 13,
  ringDepth: 0.42,
  wander: 60,
}
/**
 * Spreads no base, so it must name every key that `wood` reads: a missing number would turn the
 * depth, and with it the colour, into NaN.
 */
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
 * Only the colours differ. At the same shift each point has the same depth as in KAYA.
 */
const SMOKED = { ...KAYA, light: [80, 62, 53], dark: [54, 40, 35], deep: [32, 24, 21] }

/**
 * Here `light` and `shade` are opacities from 0 to 1, whereas in the woods above `light` is a
 * colour.
 */
const WOODEN_BOARD = {
  material: wood(KAYA),
  ink: '#47290f',
  line: 1,
  border: 2,
  edge: '#fff6e2',
  edgeOpacity: 0.42,
  riverSize: 29,
  riverOpacity: 0.78,
  light: 0.16,
  shade: 0.1,
  shadow: '#4a2508',
  sideRight: 0.5,
  sideBottom: 0.42,
  rim: 0.5,
}

/**
 * Each entry brings its own `plainColour`, as the base has none. On the grained boards it lies
 * about midway between light and dark (slate: 134 and 108 give 121), so it has to follow by hand
 * when those change.
 */
export const BOARDS = {
  default: { ...WOODEN_BOARD, plainColour: [217, 177, 125] },
  walnut: {
    ...WOODEN_BOARD,
    material: wood(WALNUT),
    plainColour: [140, 101, 70],
    ink: '#2a1608',
    edge: '#ffe9cc',
    edgeOpacity: 0.22,
    light: 0.1,
    rim: 0.28,
  },
  slate: {
    ...WOODEN_BOARD,
    material: slate({ light: [134, 146, 153], dark: [108, 120, 128], deep: [86, 97, 105] }),
    plainColour: [121, 133, 141],
    ink: '#e6ecee',
    edge: '#1c262c',
    edgeOpacity: 0.5,
    shadow: '#11181d',
    light: 0.08,
    shade: 0.14,
    rim: 0.3,
  },
  paper: {
    ...WOODEN_BOARD,
    material: paper({ light: [226, 210, 176], dark: [209, 190, 151], deep: [178, 152, 110] }),
    plainColour: [218, 201, 165],
    ink: '#2f2a26',
    line: 1,
    edgeOpacity: 0,
    light: 0.04,
    shade: 0.05,
    sideRight: 0.2,
    sideBottom: 0.2,
    rim: 0,
  },
  clear: {
    ...WOODEN_BOARD,
    material: plain([172, 190, 189]),
    plainColour: [172, 190, 189],
    ink: '#1d2b2e',
    line: 1.5,
    border: 2.5,
    edgeOpacity: 0,
    light: 0,
    shade: 0,
    shadow: '#1d2b2e',
    sideRight: 0.3,
    sideBottom: 0.3,
    rim: 0,
  },
}

const TURNED = {
  disc: { r: 0.442, dx: -0.028, dy: -0.025 },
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
 * Zero opacities switch off light, rim, outline and cut, and a side of [0, 0] leaves nothing
 * showing beside the face. The shadow colour still comes from TURNED.
 */
const PRINTED = {
  ...TURNED,
  disc: { r: 0.45, dx: 0, dy: 0 },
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

/** The sides differ in tone, not only in hue: nobody has to tell red from green. */
export const PIECES = {
  default: {
    red: {
      ...TURNED,
      // Called with a shift for each piece, so that two pieces needn't show the same grain.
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
  },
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
      // Ring pairs are a share of the radius and a stroke width. At radius 90 the outer one runs
      // at 87.75 and reaches 2.2 further, to 89.95, just short of the edge.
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
      // The same colour as `sideColour`, written as numbers: 14, 52, 110 is 0e, 34, 6e. An empty
      // `rings` draws none, but must remain a list because it is mapped over.
      material: () => plain([14, 52, 110]),
      sideColour: '#0e346e',
      ink: '#ffffff',
      deep: '#ffffff',
      rings: [],
      size: 1.9,
      weight: 3,
    },
  },
}
