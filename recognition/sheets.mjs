/**
 * How large a drawing is, where on it the board's first crossing lies, and the `box` that the board fills. `unit` is
 * the length of a square.
 */

export const SHEETS = { print: pageAround, screen: screenAround, set: tableAround }

/** The board takes some part of a phone's or computer's screen, or was cut out. */
function screenAround(look, unit, chance) {
  const side = look.margin * unit
  const boardWidth = 8 * unit + 2 * side
  const boardHeight = (9 * unit + 2 * side) * look.ratio
  const shape = chance.pick(['cut', 'phone', 'phone', 'computer'])
  let [width, height] = [boardWidth, boardHeight]
  if (shape === 'cut') {
    width += unit * chance.between(-0.3, 1.5) * 0.8
    height += unit * chance.between(-0.3, 1.5) * 0.8
  } else if (shape === 'phone') {
    width *= chance.between(1, 1.12)
    height = Math.max(height * 1.05, width * chance.between(1.3, 2.2))
  } else {
    height *= chance.between(1.02, 1.5)
    width = Math.max(width * 1.05, height * chance.between(1.2, 1.9))
  }
  const x = side + (width - boardWidth) * (shape === 'cut' ? 0.5 : chance.between(0, 1))
  const y =
    side * look.ratio + (height - boardHeight) * (shape === 'cut' ? 0.5 : chance.between(0.1, 0.9))
  return placed(look, unit, { x, y, width, height })
}

function pageAround(look, unit, chance) {
  const room = () => unit * (look.margin + chance.pick([0.1, 0.5, 2, 5]) * chance.between(0.3, 1))
  const [x, y] = [room(), room()]
  return placed(look, unit, {
    x,
    y,
    width: x + 8 * unit + room(),
    height: y + 9 * unit * look.ratio + room(),
  })
}

/** The table ends somewhere, sometimes within the picture. */
function tableAround(look, unit, chance, { frame }) {
  const most = Math.max(frame.width, frame.height) / frame.scale
  const room = () => Math.min(900, unit * (look.margin + chance.pick([1, 0.6, 0.3]) * most))
  const [x, y] = [room(), room()]
  return placed(look, unit, {
    x,
    y,
    width: x + 8 * unit + room(),
    height: y + 9 * unit * look.ratio + room(),
  })
}

function placed(look, unit, { x, y, width, height }) {
  const side = look.margin * unit
  return {
    x,
    y,
    width: Math.round(width),
    height: Math.round(height),
    box: [x - side, y - side * look.ratio, x + 8 * unit + side, y + (9 * unit + side) * look.ratio],
  }
}
