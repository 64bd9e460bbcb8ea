/*
 * Paints a xiangqi board on a canvas context: ground, lines and texts first, then the pieces, with
 * move marks beneath or above them and arrows last. The steps share one pen, so transforms and
 * opacity are put back before the next step, while colours and line widths are simply set anew.
 * Columns run from 0 to 8 and rows from 0 to 9, and `ratio` stretches the rows. Random choices
 * come from `chance` in call order, so adding or moving one changes those that follow for the same
 * seed.
 */
import { characterPath, randomBend } from './characters.mjs'
import { isRed } from './positions.mjs'

const MARKS = [
  [1, 2],
  [7, 2],
  [1, 7],
  [7, 7],
  ...[0, 2, 4, 6, 8].flatMap((x) => [
    [x, 3],
    [x, 6],
  ]),
]

/**
 * Draws a board whose first crossing is the pen's origin, with one unit from line to line. `rows`
 * are those of the picture, from its upper left corner on.
 */
export function drawBoard(pen, look, { rows, isRedBelow }, chance, texture) {
  drawEmptyBoard(pen, look, texture)
  drawMoveMarks(pen, look, chance, 0.4)
  drawPieces(pen, look, { rows, isRedBelow }, chance)
  drawMoveMarks(pen, look, chance, 0.15)
  if (chance.happens(0.3)) drawArrows(pen, look, chance)
}

export function drawEmptyBoard(pen, look, texture) {
  drawGround(pen, look, texture)
  drawLines(pen, look)
  drawTexts(pen, look)
}

function drawGround(pen, { ground, groundEnd, grain, margin, ratio, edge, ink }, texture) {
  // The margin is stretched with the rows: a margin of 1 and a ratio of 1.1 give a box from -1,
  // -1.1 that is 10 wide and 12.1 high.
  const box = [-margin, -margin * ratio, 8 + 2 * margin, (9 + 2 * margin) * ratio]
  const slope = pen.createLinearGradient(0, 0, 8, 9)
  slope.addColorStop(0, ground)
  slope.addColorStop(1, groundEnd)
  pen.fillStyle = slope
  pen.fillRect(...box)
  if (grain > 0) {
    pen.save()
    pen.globalAlpha = grain
    pen.globalCompositeOperation = 'soft-light'
    pen.drawImage(texture, ...box)
    pen.restore()
  }
  if (edge > 0) {
    pen.strokeStyle = ink
    pen.lineWidth = edge
    pen.strokeRect(...box)
  }
}

function drawLines(pen, look) {
  const { ratio, line, border, frame, ink, isRiverOpen, hasMarks } = look
  pen.strokeStyle = ink
  pen.lineWidth = line
  pen.beginPath()
  // Only adds to the open path, which is painted by one stroke below. It takes unstretched rows,
  // so callers must not apply `ratio` themselves.
  const stroke = (x1, y1, x2, y2) => {
    pen.moveTo(x1, y1 * ratio)
    pen.lineTo(x2, y2 * ratio)
  }
  // The outermost lines are left to the border rectangle, which has its own width.
  for (let y = 1; y < 9; y++) stroke(0, y, 8, y)
  for (let x = 1; x < 8; x++) {
    stroke(x, 0, x, isRiverOpen ? 4 : 9)
    if (isRiverOpen) stroke(x, 5, x, 9)
  }
  for (const y of [0, 7]) {
    stroke(3, y, 5, y + 2)
    stroke(5, y, 3, y + 2)
  }
  if (hasMarks) for (const [x, y] of MARKS) drawMark(stroke, x, y)
  pen.stroke()
  pen.lineWidth = border
  // `strokeRect` leaves the current path alone, and the new width comes too late to alter the
  // lines already stroked.
  pen.strokeRect(0, 0, 8, 9 * ratio)
  if (frame > 0) pen.strokeRect(-frame, -frame, 8 + 2 * frame, 9 * ratio + 2 * frame)
}

function drawMark(stroke, x, y) {
  for (const right of [-1, 1]) {
    // Marks on the outer columns keep only the half that lies on the board.
    if (x + right < 0 || x + right > 8) continue
    for (const down of [-1, 1]) {
      stroke(x + right * 0.1, y + down * 0.1, x + right * 0.28, y + down * 0.1)
      stroke(x + right * 0.1, y + down * 0.1, x + right * 0.1, y + down * 0.28)
    }
  }
}

function drawTexts(pen, { ratio, river, riverTurn, riverAlpha, ink, coordinates, pieces, margin }) {
  pen.fillStyle = ink
  const { outlines } = pieces.font
  if (river > 0) {
    pen.globalAlpha = riverAlpha
    const characters = ['楚', '河', outlines['漢'] ? '漢' : '汉', '界']
    for (const [i, character] of characters.entries()) {
      if (!outlines[character]) continue
      // A half turn applies to the first two characters only, so that each pair faces its own
      // side. Any other angle turns all four.
      const turn = i < 2 || riverTurn !== Math.PI ? riverTurn : 0
      fillCharacter(pen, outlines[character], [1.5, 2.5, 5.5, 6.5][i], 4.5 * ratio, river, turn)
    }
    pen.globalAlpha = 1
  }
  if (coordinates) drawCoordinates(pen, coordinates, { ratio, margin, outlines })
}

/** Numbers and letters, or characters in the place of Chinese numbers. */
function drawCoordinates(pen, coordinates, { ratio, margin, outlines }) {
  // Labels stay at least 0.36 away from the outer lines: a margin of 0.3 gives 0.36, a margin of 1
  // gives 0.84.
  const distance = Math.max(0.36, margin - 0.16)
  pen.textAlign = 'center'
  pen.textBaseline = 'middle'
  for (const [x, label] of [...coordinates].entries()) {
    for (const y of [-distance, 9 * ratio + distance]) {
      if (outlines[label]) fillCharacter(pen, outlines[label], x, y, 0.3)
      else write(pen, label, x, y, 0.26)
    }
  }
}

/**
 * Outlines become one unit from corner to corner, so `size` is the diagonal of the drawn
 * character. Moving before turning keeps the turn about its own centre.
 */
function fillCharacter(pen, outline, x, y, size, turn = 0) {
  pen.save()
  pen.translate(x, y)
  pen.rotate(turn)
  pen.scale(size, size)
  pen.fill(characterPath(outline))
  pen.restore()
}

/** Browsers hold letters to whole pixels unless they are drawn large. */
function write(pen, text, x, y, size) {
  pen.save()
  pen.translate(x, y)
  pen.scale(size / 20, size / 20)
  pen.font = '20px sans-serif'
  pen.fillText(text, 0, 0)
  pen.restore()
}

function drawPieces(pen, { pieces, ratio }, { rows, isRedBelow }, chance) {
  // Made once for the board, so that equal characters share one bent shape.
  const pathOf = pathsOf(pieces, chance)
  for (const [y, row] of rows.entries()) {
    for (const [x, piece] of row.entries()) {
      if (piece === '.') continue
      pen.save()
      pen.translate(x + chance.around(0.03), y * ratio + chance.around(0.03))
      // Pieces of the side that sits at the top are turned upside down, whichever colour that is.
      if (pieces.facing === 'opposite' && isRed(piece) !== isRedBelow) pen.rotate(Math.PI)
      pen.rotate(chance.around(pieces.wobble))
      drawPiece(pen, pieces, isRed(piece) ? pieces.red : pieces.black, pathOf(piece))
      pen.restore()
    }
  }
}

/** The characters of one set, as one hand wrote them. */
export function pathsOf({ characters, font, bend, breadth = 1 }, chance) {
  const bent = bend > 0 ? randomBend(chance, bend) : (x, y) => [x, y]
  const paths = new Map()
  return (piece) => {
    const character = characters[piece]
    // Keyed by character, not by piece, so two pieces written alike share one path.
    if (!paths.has(character)) {
      // Broadening changes proportions only, since `characterPath` scales the result back to a
      // diagonal of one.
      const broaden = (x, y) => bent(x * breadth, y)
      paths.set(character, characterPath(font.outlines[character], broaden))
    }
    return paths.get(character)
  }
}

/**
 * Expects the origin at the piece's centre and a path one unit in diagonal. The opacity is left at
 * `wear`, so the caller has to save and restore the pen.
 */
export function drawPiece(pen, pieces, side, path, texture) {
  const { radius, size, bold, shadow, gloss, isRound } = pieces
  const { grain = 0, glare = 0, relief = 0, wear = 1 } = pieces
  if (shadow > 0) {
    pen.fillStyle = `rgb(0 0 0 / ${shadow * 0.6})`
    disc(pen, 0.02, 0.05, radius + 0.01, isRound)
    pen.fill()
  }
  pen.fillStyle = side.face
  // This disc stays the current path for the gloss and for the clipping in `drawGrain`, so nothing
  // in between may begin another.
  disc(pen, 0, 0, radius, isRound)
  pen.fill()
  if (gloss > 0) {
    const light = pen.createLinearGradient(-radius, -radius, radius, radius)
    light.addColorStop(0, `rgb(255 255 255 / ${gloss})`)
    light.addColorStop(0.5, 'rgb(128 128 128 / 0)')
    light.addColorStop(1, `rgb(0 0 0 / ${gloss * 0.7})`)
    pen.fillStyle = light
    pen.fill()
  }
  if (grain > 0) drawGrain(pen, radius, grain, texture)
  pen.globalAlpha = wear
  pen.strokeStyle = side.ink
  pen.lineWidth = side.ringWidth
  for (const ring of side.rings) {
    // Half the line width is taken off so that the outer edge of a round ring lies at `ring *
    // radius`.
    disc(pen, 0, 0, ring * radius - side.ringWidth / 2, isRound)
    pen.stroke()
  }
  // The character shrinks to fit the innermost ring: radius 0.45, size 1 and a ring at 0.8 give
  // 0.36. Without rings the minimum is 1, and 0.96 is used instead.
  const inner = Math.min(1, ...side.rings)
  const scale = size * radius * (inner < 0.95 ? inner : 0.96)
  pen.save()
  pen.scale(scale, scale)
  // Set after scaling, so `bold` is measured in parts of the character and grows with it.
  pen.lineWidth = bold
  pen.lineJoin = 'round'
  if (relief > 0) {
    // The far edge of what is cut into a piece catches the light.
    pen.translate(0.025, 0.03)
    pen.fillStyle = pen.strokeStyle = `rgb(255 255 245 / ${relief})`
    fillBoldly(pen, path, bold)
    pen.translate(-0.025, -0.03)
  }
  pen.fillStyle = pen.strokeStyle = side.ink
  fillBoldly(pen, path, bold)
  pen.restore()
  if (glare > 0) drawGlare(pen, radius, glare)
}

function fillBoldly(pen, path, bold) {
  pen.fill(path)
  // A canvas ignores a line width of 0 and would keep that of the rings, so the stroke has to be
  // skipped.
  if (bold > 0) pen.stroke(path)
}

/** The wood's, laid over the face. */
function drawGrain(pen, radius, grain, texture) {
  pen.save()
  pen.clip()
  pen.globalAlpha = grain
  pen.globalCompositeOperation = 'soft-light'
  pen.drawImage(texture, -2 * radius, -2 * radius, 4 * radius, 4 * radius)
  pen.restore()
}

/** A lamp or a window on a smooth face. */
function drawGlare(pen, radius, glare) {
  const light = pen.createRadialGradient(
    radius * 0.3,
    radius * -0.4,
    0,
    radius * 0.3,
    radius * -0.4,
    radius,
  )
  light.addColorStop(0, `rgb(255 255 255 / ${glare})`)
  light.addColorStop(0.7, 'rgb(255 255 255 / 0)')
  pen.fillStyle = light
  disc(pen, 0, 0, radius, true)
  pen.fill()
}

function disc(pen, x, y, radius, isRound) {
  pen.beginPath()
  if (isRound) {
    pen.arc(x, y, radius, 0, 2 * Math.PI)
    return
  }
  for (let corner = 0; corner < 8; corner++) {
    const angle = ((corner + 0.5) * Math.PI) / 4
    // Corners start at 22.5 degrees, which lays flat sides at the top, bottom, left and right.
    // They reach 4% beyond the radius, while the middles of the sides fall about 4% short of it.
    pen.lineTo(x + 1.04 * radius * Math.cos(angle), y + 1.04 * radius * Math.sin(angle))
  }
  pen.closePath()
}

/** What programs draw for the last move, the chosen piece and its moves. */
function drawMoveMarks(pen, { ratio }, chance, share) {
  if (!chance.happens(share)) return
  // The bracket is left open on purpose: `drawMoveMark` closes it with one opacity for filling and
  // another for stroking.
  const colour = `hsl(${chance.between(0, 360)} ${chance.between(50, 100)}% ${chance.between(35, 75)}%`
  const kind = chance.pick(['square', 'corners', 'ring', 'ring', 'dot'])
  const amount = kind === 'dot' ? chance.integer(1, 12) : 2
  const [size, breadth] = [chance.between(0.34, 0.5), chance.between(0.03, 0.11)]
  for (let i = 0; i < amount; i++) {
    pen.save()
    pen.translate(chance.integer(0, 8), chance.integer(0, 9) * ratio)
    drawMoveMark(pen, { kind, colour, size, breadth })
    pen.restore()
  }
}

function drawMoveMark(pen, { kind, colour, size, breadth }) {
  pen.fillStyle = `${colour} / 0.4)`
  pen.strokeStyle = `${colour} / 0.9)`
  pen.lineWidth = breadth
  pen.beginPath()
  // `fillRect` adds nothing to the path, so the stroke below gives the square no outline.
  if (kind === 'square') pen.fillRect(-0.5, -0.5, 1, 1)
  if (kind === 'ring') pen.arc(0, 0, size, 0, 2 * Math.PI)
  if (kind === 'corners') {
    for (const [x, y] of [
      [-1, -1],
      [1, -1],
      [1, 1],
      [-1, 1],
    ]) {
      pen.moveTo(x * 0.48, y * 0.26)
      pen.lineTo(x * 0.48, y * 0.48)
      pen.lineTo(x * 0.26, y * 0.48)
    }
  }
  pen.stroke()
  // Comes after the stroke, so that the dot is filled without a rim.
  if (kind === 'dot') {
    pen.arc(0, 0, 0.14, 0, 2 * Math.PI)
    pen.fill()
  }
}

function drawArrows(pen, { ratio }, chance) {
  const amount = chance.integer(1, 3)
  for (let i = 0; i < amount; i++) {
    const [fromX, toX] = [chance.integer(0, 8), chance.integer(0, 8)]
    const [fromY, toY] = [chance.integer(0, 9) * ratio, chance.integer(0, 9) * ratio]
    const length = Math.hypot(toX - fromX, toY - fromY)
    // Equal ends have no direction, so the arrow is dropped and fewer than `amount` may appear.
    if (length === 0) continue
    const start = chance.pick([0, 0.2, 0.45])
    // Spreads widths evenly by factor, from 0.05 to 0.175, so thin shafts are as common as thick
    // ones.
    const width = 0.05 * 3.5 ** chance.between(0, 1)
    pen.save()
    pen.translate(fromX, fromY)
    // From here the arrow lies along the x axis, with its tip at `length` and a head 0.4 long.
    pen.rotate(Math.atan2(toY - fromY, toX - fromX))
    pen.fillStyle = `hsl(${chance.between(0, 360)} 80% 45% / ${chance.between(0.3, 0.95)})`
    pen.beginPath()
    pen.moveTo(start, -width)
    pen.lineTo(length - 0.4, -width)
    pen.lineTo(length - 0.4, -width * 2.6)
    pen.lineTo(length, 0)
    pen.lineTo(length - 0.4, width * 2.6)
    pen.lineTo(length - 0.4, width)
    pen.lineTo(start, width)
    pen.fill()
    pen.restore()
  }
}
