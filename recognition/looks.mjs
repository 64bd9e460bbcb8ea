/**
 * How a drawn board looks. Lengths are parts of the distance between two lines. The characters are chosen
 * last, by `withCharacters`, since any look may come in any font.
 */

const CHARACTERS = {
  red: {
    k: '帥帥帥帅帅將',
    a: '仕仕仕士',
    b: '相',
    r: '車車俥车',
    n: '馬馬傌马',
    c: '炮炮砲',
    p: '兵',
  },
  black: { k: '將將将', a: '士士仕', b: '象', r: '車車车', n: '馬馬马', c: '砲砲炮包', p: '卒' },
}
/** Where nothing else tells the sides, each piece has a character of its own. */
const TOLD_APART = {
  red: { k: '帥帅', a: '仕', b: '相', r: '俥', n: '傌', c: '炮', p: '兵' },
  black: { k: '將将', a: '士', b: '象', r: '車', n: '馬', c: '砲包', p: '卒' },
}

/**
 * Saturation and light are percentages given as bare numbers, alpha runs from 0 to 1. Hues may
 * leave 0 to 360, as `hue + chance.around(20)` can, since CSS takes them round the circle: -14 is
 * 346.
 */
export const hsl = (hue, saturation, light, alpha = 1) =>
  `hsl(${hue} ${saturation}% ${light}% / ${alpha})`

/**
 * The ink depends on the ground so that lines can be read: light ground of 52 to 92 gets ink at
 * least 22 points darker, dark ground of 12 to 40 gets ink of 58 or more, a gap of at least 18.
 * Changing one range means checking the other.
 */
export function randomScreenLook(chance) {
  const isDark = chance.happens(0.18)
  const light = isDark ? chance.between(12, 40) : chance.between(52, 92)
  const hue = chance.happens(0.7) ? chance.between(22, 52) : chance.between(0, 360)
  const ground = [hue, chance.between(5, 75), light]
  return {
    ...randomLines(chance),
    ground: hsl(...ground),
    groundEnd: hsl(hue + chance.around(20), ground[1], light + chance.around(14)),
    grain: chance.happens(0.55) ? chance.between(0.05, 0.5) : 0,
    ink: isDark
      ? hsl(hue, chance.between(0, 30), chance.between(58, 90))
      : hsl(hue + chance.around(30), chance.between(0, 70), chance.between(5, light - 22)),
    pieces: randomPieces(chance),
  }
}

/** Black ink on paper, sometimes with red. */
export function randomPrintLook(chance) {
  const light = chance.between(82, 100)
  const ink = hsl(0, 0, chance.between(0, 28))
  const paper = hsl(chance.between(30, 60), chance.between(0, 25), light)
  const [rings, thick] = [chance.happens(0.3) ? [0.88] : [], chance.between(0.02, 0.05)]
  const open = { face: paper, ink, rings: [1, ...rings], ringWidth: thick }
  const filled = { ...open, face: ink, ink: paper, rings: chance.happens(0.4) ? [0.86] : [] }
  const kind = chance.pick(['filled', 'filled', 'filled', 'rings', 'rings', 'characters', 'inks'])
  const ringed = { ...open, rings: [1, chance.between(0.76, 0.88)], ringWidth: thick }
  const colour = hsl(chance.around(14), chance.between(45, 100), chance.between(32, 55))
  const inked = chance.happens(0.5) ? { ...open, ink: colour } : { ...filled, face: colour }
  // With 'characters' both sides get `open` and look alike, so `isToldApart` has to be true for
  // exactly that kind: the characters then tell the sides.
  const other = { filled, rings: ringed, characters: open, inks: inked }[kind]
  // With 'inks' the coloured pieces must be red's, so `isRedPlain` is false there: red takes
  // `inked` and black stays `open`.
  const isRedPlain = kind !== 'inks' && chance.happens(0.6)
  const [red, black] = isRedPlain ? [open, other] : [other, open]
  return {
    ...randomLines(chance),
    ground: paper,
    groundEnd: paper,
    grain: 0,
    ink,
    pieces: {
      ...randomSizes(chance),
      isToldApart: kind === 'characters',
      red,
      black,
      shadow: 0,
      gloss: 0,
      isRound: true,
    },
  }
}

/**
 * `ratio` is the distance between rows in distances between columns: at 1.1 the last row lies at 9
 * * 1.1 = 9.9.
 */
function randomLines(chance) {
  const isTextPlain = chance.happens(0.5)
  return {
    ratio: chance.happens(0.5) ? 1 : chance.between(0.9, 1.13),
    line: chance.between(0.012, 0.05),
    border: chance.between(0.02, 0.08),
    frame: chance.happens(0.6) ? chance.between(0.06, 0.2) : 0,
    margin: chance.between(0.5, 1.1),
    edge: chance.happens(0.3) ? chance.between(0.05, 0.4) : 0,
    isRiverOpen: chance.happens(0.85),
    hasMarks: chance.happens(0.75),
    coordinates: chance.pick([
      '',
      '',
      '',
      '123456789',
      'abcdefghi',
      '987654321',
      '士仕卒兵相士仕卒兵',
    ]),
    river: chance.happens(0.75) ? chance.between(0.4, 0.75) : 0,
    riverTurn: isTextPlain ? 0 : chance.pick([Math.PI, Math.PI / 2]),
    riverAlpha: chance.between(0.25, 1),
  }
}

function randomPieces(chance) {
  const redHue = chance.between(-14, 12)
  const blackInk = chance.happens(0.65)
    ? [chance.between(0, 360), chance.between(0, 25), chance.between(0, 22)]
    : [chance.between(95, 245), chance.between(40, 100), chance.between(14, 40)]
  const red = hsl(redHue, chance.between(60, 100), chance.between(28, 52))
  const black = hsl(...blackInk)
  const paleHue = chance.between(20, 60)
  const pale = hsl(paleHue, chance.between(0, 80), chance.between(68, 99))
  const rings = chance.pick([[], [0.85], [0.9], [0.78], [1], [1, 0.82]])
  const style = { rings, ringWidth: chance.between(0.015, 0.06) }
  const set = {
    ...randomSizes(chance),
    isToldApart: false,
    shadow: chance.happens(0.6) ? chance.between(0.05, 0.6) : 0,
    gloss: chance.happens(0.5) ? chance.between(0.05, 0.5) : 0,
    isRound: chance.happens(0.96),
  }
  if (chance.happens(0.3)) {
    const bright = chance.happens(0.7) ? pale : '#fff'
    return {
      ...set,
      red: { ...style, face: red, ink: bright },
      black: { ...style, face: black, ink: bright },
    }
  }
  // Asked only when the filled pieces above were not chosen, so dark pieces come in 0.7 * 0.1 = 7
  // % of the looks and the pale ones below in 63 %.
  if (chance.happens(0.1)) {
    // Dark pieces with bright characters.
    const face = hsl(paleHue, chance.between(0, 50), chance.between(12, 28))
    return {
      ...set,
      red: { ...style, face, ink: hsl(redHue, 90, chance.between(50, 68)) },
      black: { ...style, face, ink: hsl(chance.between(60, 200), 30, chance.between(75, 98)) },
    }
  }
  const otherPale = chance.happens(0.8) ? pale : hsl(paleHue + 20, 20, chance.between(70, 95))
  return {
    ...set,
    red: { ...style, face: pale, ink: red },
    black: { ...style, face: otherPale, ink: black },
  }
}

/**
 * A radius under 0.5 keeps neighbours in a row apart: two of 0.495, each centred on its crossing,
 * leave 0.01 of a square.
 */
function randomSizes(chance) {
  return {
    radius: chance.between(0.37, 0.495),
    size: chance.between(1.25, 1.85),
    bold: chance.happens(0.5) ? chance.between(0, 0.055) : 0,
    bend: chance.happens(0.75) ? chance.between(0.2, 1) : 0,
    facing: chance.happens(0.06) ? 'opposite' : 'reader',
    wobble: chance.happens(0.15) ? 0.15 : 0,
  }
}

/** Fonts that follow brushes and chisels, as most real pieces do. */
const WRITTEN =
  /Kai|Yuji|Kouzan|Soseki|Kaisei|Antique|Tegomin|Potta|Reggae|Serif TC 800|Serif CJK|XiaoWei|Xing|Cang|Ma Shan|Iansui|Klee|Lubrifont|Dejima/

/** Fonts lack some characters: choices are made until one font has all of a set. */
export function withCharacters(look, chance, fonts) {
  const sides = Object.entries(look.pieces.isToldApart ? TOLD_APART : CHARACTERS)
  const written = fonts.filter(({ name }) => WRITTEN.test(name))
  // Ends only once one font has a character for all fourteen pieces, so `fonts` must hold such a
  // font, with a name that fits `WRITTEN` if the look has `isWritten`. Looks that are told apart
  // need one with 馬 besides: 俥 and 傌 are red's only choices there and are struck out when
  // `isSimplified` is true.
  for (;;) {
    const font = chance.pick(look.pieces.isWritten ? written : fonts)
    // A font without 馬 is taken as simplified. One that has it is used that way a quarter of the
    // time and then has to hold 车 and 马 as well, or the round fails.
    const isSimplified = !font.outlines['馬'] || chance.happens(0.25)
    const choose = (options) => {
      const found = [...options].filter((c) => font.outlines[c] && isOf(isSimplified, c))
      return found.length > 0 ? chance.pick(found) : undefined
    }
    const characters = Object.fromEntries(
      sides.flatMap(([side, kinds]) =>
        Object.entries(kinds).map(([kind, options]) => [
          side === 'red' ? kind.toUpperCase() : kind,
          choose(options),
        ]),
      ),
    )
    if (Object.values(characters).every(Boolean)) {
      // Copies the look down to `pieces`, since `look` may be one of the given looks that later
      // pictures use again.
      return { ...look, pieces: { ...look.pieces, font, characters } }
    }
  }
}

/**
 * Each way of writing strikes out what belongs to the other: simplified leaves only 炮 of 砲砲炮包.
 * Characters in neither list, such as 兵, pass both ways.
 */
const isOf = (isSimplified, character) =>
  !(isSimplified ? '帥將車俥馬傌砲包' : '帅将车马').includes(character)
