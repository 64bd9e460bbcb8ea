/*
 * Paints a set from the bottom up: the slab and its shadow, the board's surface, folds and hinge,
 * the pieces' shadows, then the pieces themselves, so whatever comes later hides what lies under
 * it. Lengths are in squares from the first crossing, and `camera.lift` tells where a point at
 * some height appears and how large. One light serves slab and pieces, so their shadows fall the
 * same way. Laying the pieces is kept apart from drawing them, so that a scene can be described
 * without a camera, and taken pieces can be drawn beside the board.
 */
import { drawEmptyBoard, drawPiece, pathsOf } from './board.mjs'
import { drawSoftly } from './photo.mjs'
import { isRed } from './positions.mjs'

/** Draws a real board with thick pieces, as a camera above it sees them: see `drawBoard` for the rest. */

/** A piece's side is this many discs, each above the last. */
const LAYERS = 6

export function drawSet(pen, look, { rows, isRedBelow, camera }, chance, texture) {
  const light = randomLight(chance)
  drawSlab(pen, look, camera, light)
  drawEmptyBoard(pen, look, texture)
  drawFolds(pen, look, chance)
  const laid = layPieces(look, { rows, isRedBelow }, chance)
  drawThickPieces(pen, look, laid, { camera, light, chance, texture })
}

/** Where each piece lies, and how far it is turned. */
export function layPieces(look, { rows, isRedBelow }, chance) {
  // Only y is stretched: with a ratio of 1.1 the last row lies at 9.9, while the last file stays
  // at 8.
  const places = rows.flatMap((row, y) =>
    row.flatMap((piece, x) => (piece === '.' ? [] : [{ piece, x, y: y * look.ratio }])),
  )
  return places.map(({ piece, x, y }) => ({
    piece,
    x: x + chance.around(look.pieces.carelessness),
    y: y + chance.around(look.pieces.carelessness),
    turn: turnOf(look.pieces, isRed(piece) === isRedBelow, chance),
  }))
}

/**
 * `x` and `y` form a vector of length 1 that points where shadows fall, away from the light. With
 * a reach of 1.3, a piece 0.4 high throws its shadow 0.52 of a square.
 */
export function randomLight(chance) {
  const angle = chance.between(0, 2 * Math.PI)
  return {
    x: Math.cos(angle),
    y: Math.sin(angle),
    /** How far a thing throws its shadow for each square of its height. */
    reach: chance.between(0.1, 1.3),
    depth: chance.between(0.1, 0.6),
    softness: chance.between(0.02, 0.25),
  }
}

function turnOf({ facing, wobble }, isBelow, chance) {
  // For `players`, the side sitting opposite is turned half round. For `any`, the base doesn't
  // matter, as `randomThickPieces` gives it a wobble of a half turn either way.
  const base = { any: 0, reader: 0, players: isBelow ? 0 : Math.PI, aside: Math.PI / 2 }[facing]
  return base + (facing === 'any' ? chance.between(-1, 1) : chance.around(1)) * wobble
}

/** Pieces wherever they lie: on the board or beside it. The nearer ones hide what is behind them. */
export function drawThickPieces(pen, look, laid, { camera, light, chance, texture }) {
  const { pieces } = look
  const pathOf = pathsOf(pieces, chance)
  drawShadows(pen, pieces, laid, light)
  // Runs from the lit edge to the shaded edge of a circle with radius 1. A gradient follows the
  // pen's transform when it fills, so this one fits each disc that `drawSide` scales.
  const slant = pen.createLinearGradient(-light.x, -light.y, light.x, light.y)
  slant.addColorStop(0.1, 'rgb(255 255 255 / 0.35)')
  slant.addColorStop(0.5, 'rgb(0 0 0 / 0.05)')
  slant.addColorStop(0.9, 'rgb(0 0 0 / 0.5)')
  // The further a point shifts when lifted, the further it is from the spot below the camera.
  // Sorting by the negated shift draws those pieces first, and the nearer ones over them.
  const nearness = ({ x, y }) => {
    const raised = camera.lift([x, y], 1)
    return -Math.hypot(raised.x - x, raised.y - y)
  }
  for (const one of laid.toSorted((a, b) => nearness(a) - nearness(b))) {
    const side = isRed(one.piece) ? pieces.red : pieces.black
    drawSide(pen, pieces, side, one, camera, slant)
    pen.save()
    const top = camera.lift([one.x, one.y], pieces.height)
    pen.translate(top.x, top.y)
    // The face is smaller than the top disc, so a rim of the side stays visible around it.
    pen.scale(top.scale * pieces.bevel, top.scale * pieces.bevel)
    pen.rotate(one.turn)
    drawPiece(pen, pieces, side, pathOf(one.piece), texture)
    pen.restore()
  }
}

/**
 * Needs at least one piece, as `Math.min` of nothing is Infinity. The 2 squares around leave room
 * for the blur: with the looks made here, a shadow ends at most 0.49 + 1.3 × 0.48 + 0.03, about
 * 1.14, from its piece's centre.
 */
function drawShadows(pen, { radius, height }, laid, { x, y, reach, depth, softness }) {
  const [xs, ys] = [laid.map((one) => one.x), laid.map((one) => one.y)]
  const around = [
    Math.min(...xs) - 2,
    Math.min(...ys) - 2,
    Math.max(...xs) + 2,
    Math.max(...ys) + 2,
  ]
  drawSoftly(pen, around, softness, (soft) => {
    soft.strokeStyle = `rgb(10 5 20 / ${depth})`
    soft.lineCap = 'round'
    soft.lineWidth = 2 * radius
    soft.beginPath()
    for (const one of laid) {
      soft.moveTo(one.x, one.y)
      soft.lineTo(one.x + x * reach * height + 0.03, one.y + y * reach * height + 0.03)
    }
    // One stroke for all the pieces, so shadows that overlap don't darken each other.
    soft.stroke()
  })
}

function drawSide(pen, { radius, height, bulge, bevel }, { side }, { x, y }, camera, slant) {
  const [hue, saturation, light] = side
  for (let layer = 0; layer <= LAYERS; layer++) {
    const share = layer / LAYERS
    const place = camera.lift([x, y], height * share)
    const isTop = layer === LAYERS
    // A bulge of 0.12 gives 0.94 of the radius at the bottom and 1.06 halfway up. The top disc
    // lies between full size and the face: 0.95 for a bevel of 0.9.
    const size = isTop ? (1 + bevel) / 2 : 1 + bulge * Math.sin(Math.PI * share) - bulge / 2
    pen.save()
    pen.translate(place.x, place.y)
    pen.scale(radius * size * place.scale, radius * size * place.scale)
    pen.beginPath()
    pen.arc(0, 0, 1, 0, 2 * Math.PI)
    pen.fillStyle = `hsl(${hue} ${saturation}% ${light * (0.72 + 0.28 * share)}%)`
    pen.fill()
    pen.fillStyle = slant
    pen.fill()
    pen.restore()
  }
}

/** The board's own side, down to the table, and its shadow. */
function drawSlab(pen, { slab, margin, ratio, ground }, camera, { x, y, reach, depth, softness }) {
  const corners = [
    [-margin, -margin * ratio],
    [8 + margin, -margin * ratio],
    [8 + margin, (9 + margin) * ratio],
    [-margin, (9 + margin) * ratio],
  ]
  const fill = (to, colour, height, shift = 0) => {
    to.beginPath()
    for (const corner of corners) {
      const place = camera.lift(corner, height)
      to.lineTo(place.x + x * shift, place.y + y * shift)
    }
    to.fillStyle = colour
    to.fill()
  }
  drawSoftly(pen, [-4, -4, 12, 14], 0.1 + softness, (soft) =>
    fill(soft, `rgb(0 0 0 / ${depth})`, -slab, 0.05 + slab * reach),
  )
  // Stops one step below height 0, where `drawEmptyBoard` puts the surface. Each layer is darkened
  // ground, so the side stands out from the top.
  for (let layer = 0; layer < LAYERS; layer++) {
    const height = -slab * (1 - layer / LAYERS)
    fill(pen, ground, height)
    fill(pen, 'rgb(0 0 0 / 0.35)', height)
  }
}

/** Cloth and paper have folds; a board that is also a box has a hinge. */
function drawFolds(pen, { folds, hinge, margin, ratio }, chance) {
  const [width, height] = [8 + 2 * margin, (9 + 2 * margin) * ratio]
  for (let fold = 0; fold < folds; fold++) {
    const isAcross = chance.happens(0.5)
    const at = isAcross ? chance.between(0, 9 * ratio) : chance.between(0, 8)
    const breadth = chance.between(0.1, 0.8)
    const [x, y] = isAcross ? [0, breadth] : [breadth, 0]
    // The strip is centred on `at`: a fold across at 4 with a breadth of 0.4 runs from 3.8 to 4.2,
    // and turns from light to dark between 3.98 and 4.02. The zero in `x` or `y` makes the strip
    // take the board's full width or height below.
    const [left, top] = isAcross ? [0, at - y / 2] : [at - x / 2, 0]
    const slope = pen.createLinearGradient(left, top, left + x, top + y)
    slope.addColorStop(0, 'rgb(255 255 255 / 0)')
    slope.addColorStop(0.45, `rgb(255 255 255 / ${chance.between(0, 0.35)})`)
    slope.addColorStop(0.55, `rgb(0 0 0 / ${chance.between(0.05, 0.3)})`)
    slope.addColorStop(1, 'rgb(0 0 0 / 0)')
    pen.fillStyle = slope
    pen.fillRect(
      isAcross ? -margin : left,
      isAcross ? top : -margin * ratio,
      x || width,
      y || height,
    )
  }
  if (hinge === 0) return
  pen.fillStyle = 'rgb(20 10 0 / 0.8)'
  // The hinge lies in the middle of the river, halfway between the fifth and sixth rows.
  pen.fillRect(-margin, 4.5 * ratio - hinge / 2, width, hinge)
}
