/*
 * Paints the surroundings of a physical board in two systems of measure. The table, its things,
 * the taken pieces and the reaching arm are in squares from the board's first crossing; the room
 * behind is in pixels of the picture. The table's colour and pattern come first, then things lying
 * beside the board, and last the taken pieces, which go through the same drawing as those on the
 * board. Small helpers draw around the pen's origin, so their callers move and turn the pen first.
 */
import { drawSoftly } from './photo.mjs'
import { drawThickPieces, randomLight } from './set.mjs'

/** What is around a board that isn't on a screen or page: the table with its things, and the room behind it. */

const SKINS = ['#f0c8a8', '#e0ac86', '#c68a62', '#9a6442', '#6e452c']

/** `table` and `box` are the table's and the board's edges, in squares from the board's first crossing. */
export function drawTable(pen, look, { table, box, camera }, chance, texture) {
  const [left, top, right, bottom] = table
  const hue = chance.happens(0.6) ? chance.between(15, 45) : chance.between(0, 360)
  const tone = [hue, chance.between(0, 55), chance.between(12, 92)]
  const [width, height] = [right - left, bottom - top]
  pen.fillStyle = `hsl(${tone[0]} ${tone[1]}% ${tone[2]}%)`
  pen.fillRect(left, top, width, height)
  const kind = chance.pick(['wood', 'wood', 'plain', 'checks', 'tiles'])
  if (kind === 'wood') {
    pen.save()
    pen.globalAlpha = chance.between(0.2, 0.8)
    pen.globalCompositeOperation = 'soft-light'
    // Swaps x and y so that the grain runs the other way. The shift maps the corner (left, top)
    // onto itself, so the picture still starts there.
    if (chance.happens(0.5)) pen.transform(0, 1, 1, 0, left - top, top - left)
    // A square of the longer side covers the table whether or not the axes are swapped.
    pen.drawImage(texture, left, top, Math.max(width, height), Math.max(width, height))
    pen.restore()
  }
  if (kind === 'checks' || kind === 'tiles') drawPattern(pen, table, kind, chance)
  const light = randomLight(chance)
  const amount = chance.pick([0, 1, 3, 6, 9])
  // Each call finds another place, so things and taken pieces are spread independently.
  const free = () => placeBeside(box, table, chance)
  for (let i = 0; i < amount; i++) drawThing(pen, free(), light, chance)
  if (chance.happens(0.5)) drawTaken(pen, look, { free, camera, light, chance, texture })
}

function drawPattern(pen, [left, top, right, bottom], kind, chance) {
  const step = chance.between(0.4, 4)
  pen.save()
  pen.globalAlpha = chance.between(0.1, 0.6)
  pen.fillStyle = pen.strokeStyle = `hsl(${chance.between(0, 360)} 40% ${chance.between(10, 95)}%)`
  pen.lineWidth = chance.between(0.02, 0.12)
  // Checks are bands half a step wide in both directions. They are translucent, so crossings come
  // out stronger: at an alpha of 0.4 they cover 0.64. Tiles have only their joints drawn, as
  // rectangles without breadth, which the canvas strokes as lines.
  const share = kind === 'checks' ? 0.5 : 0
  for (let x = left; x < right; x += step) {
    if (share > 0) pen.fillRect(x, top, step * share, bottom - top)
    else pen.strokeRect(x, top, 0, bottom - top)
  }
  for (let y = top; y < bottom; y += step) {
    if (share > 0) pen.fillRect(left, y, right - left, step * share)
    else pen.strokeRect(left, y, right - left, 0)
  }
  pen.restore()
}

/** Somewhere on the table that the board leaves free, and how much room there is. */
function placeBeside([boxLeft, boxTop, boxRight, boxBottom], [left, top, right, bottom], chance) {
  const side = chance.pick(['left', 'right', 'top', 'bottom'])
  const [x, y] = [chance.between(left, right), chance.between(top, bottom)]
  // The place lies in the strip between the board's edge and the table's, but anywhere along the
  // table in the other direction. `room` is the breadth of that strip.
  if (side === 'left') return { x: chance.between(left, boxLeft), y, room: boxLeft - left }
  if (side === 'right') return { x: chance.between(boxRight, right), y, room: right - boxRight }
  if (side === 'top') return { x, y: chance.between(top, boxTop), room: boxTop - top }
  return { x, y: chance.between(boxBottom, bottom), room: bottom - boxBottom }
}

function drawThing(pen, { x, y }, light, chance) {
  const kind = chance.pick(['clock', 'cup', 'paper', 'phone', 'arm', 'arm', 'box'])
  const tone = `hsl(${chance.between(0, 360)} ${chance.between(0, 70)}% ${chance.between(8, 95)}%)`
  pen.save()
  pen.translate(x, y)
  pen.rotate(chance.pick([0, Math.PI / 2, Math.PI]) + chance.around(0.5))
  // One soft square stands for the shadow of whatever kind is drawn, and goes first so that the
  // thing covers it.
  drawSoftly(pen, [-3, -3, 3, 3], 0.25, (soft) => {
    soft.fillStyle = `rgb(0 0 0 / ${light.depth})`
    soft.fillRect(-1.2, -1.2, 2.4, 2.4)
  })
  pen.fillStyle = tone
  if (kind === 'cup') drawCup(pen, chance)
  else if (kind === 'arm') drawArm(pen, chance)
  else drawFlat(pen, kind, chance)
  pen.restore()
}

function drawCup(pen, chance) {
  const radius = chance.between(0.5, 1.3)
  circle(pen, 0, 0, radius)
  pen.fillStyle = `hsl(${chance.between(15, 50)} 60% ${chance.between(10, 60)}%)`
  circle(pen, 0, 0, radius * 0.82)
}

/** A player's, over squares on which nothing stands, when there are such at the edge it comes from. */
export function drawReachingArm(pen, { ratio }, rows, chance) {
  const columns = rows[0].map((_, x) => rows.map((row) => row[x]))
  // Each choice lists the lines in the order the arm meets them, with the turn that points its
  // sleeve back to that edge. Only the order is reversed, so `place` means the same file or row
  // from either side.
  const [lines, turn] = chance.pick([
    [rows, Math.PI],
    [rows.toReversed(), 0],
    [columns, Math.PI / 2],
    [columns.toReversed(), -Math.PI / 2],
  ])
  const place = chance.integer(0, lines[0].length - 1)
  // An arm is broader than one square, so the neighbours count too; squares beyond the board count
  // as empty.
  const isHidden = (line) => [-1, 0, 1].some((aside) => (line[place + aside] ?? '.') !== '.')
  const free = lines.findIndex(isHidden)
  const reach = (free < 0 ? lines.length : free) - 1.5
  if (reach < 0) return
  // The same distance counted from the opposite edge: with ten rows and a reach of 2.5, the hand
  // lies at 6.5.
  const far = lines.length - 1 - reach
  pen.save()
  if (turn === Math.PI) pen.translate(place, reach * ratio)
  else if (turn === 0) pen.translate(place, far * ratio)
  else pen.translate(turn > 0 ? reach : far, place * ratio)
  pen.rotate(turn)
  pen.fillStyle = `hsl(${chance.between(0, 360)} ${chance.between(0, 60)}% ${chance.between(8, 90)}%)`
  drawArm(pen, chance)
  pen.restore()
}

/** A sleeve, a hand and its fingers. */
function drawArm(pen, chance) {
  const breadth = chance.between(0.9, 1.8)
  const skin = chance.pick(SKINS)
  // Uses the fill colour set by the caller, so it must come before the skin colour. With 14
  // squares of length, the sleeve still runs past the board's edge when the hand reaches right
  // across.
  pen.fillRect(-breadth / 2, breadth * 2, breadth, 14)
  pen.fillStyle = pen.strokeStyle = skin
  // The wrist begins under the palm and overlaps the sleeve a little, so no gap shows between
  // them.
  pen.fillRect(-breadth * 0.4, breadth * 0.8, breadth * 0.8, breadth * 1.3)
  circle(pen, 0, breadth * 0.4, breadth * 0.62)
  pen.lineCap = 'round'
  pen.lineWidth = breadth * 0.25
  for (const finger of [-0.48, -0.18, 0.12, 0.42]) {
    pen.beginPath()
    pen.moveTo(finger * breadth, 0.2 * breadth)
    pen.lineTo((finger + chance.around(0.2)) * breadth, -breadth * chance.between(0.3, 0.9))
    pen.stroke()
  }
}

function drawFlat(pen, kind, chance) {
  // A `box` has no details of its own and stays a plain rounded square.
  const [width, height] = { clock: [3.4, 1.8], paper: [3.5, 5], phone: [1.5, 3], box: [4, 4] }[kind]
  const size = chance.between(0.7, 1.4)
  pen.scale(size, size)
  if (kind === 'paper')
    pen.fillStyle = `hsl(45 ${chance.between(0, 30)}% ${chance.between(80, 99)}%)`
  pen.beginPath()
  pen.roundRect(-width / 2, -height / 2, width, height, 0.15)
  pen.fill()
  pen.fillStyle = pen.strokeStyle = chance.pick(['#111', '#eee', '#345', '#a22'])
  pen.lineWidth = 0.06
  if (kind === 'clock') {
    const isRound = chance.happens(0.5)
    for (const x of [-0.85, 0.85]) {
      if (!isRound) pen.fillRect(x - 0.65, -0.4, 1.3, 0.7)
      else circle(pen, x, 0, 0.7)
    }
  }
  if (kind === 'phone') pen.fillRect(-width * 0.45, -height * 0.45, width * 0.9, height * 0.9)
  if (kind === 'paper') {
    // Lines of writing, each of another length, starting 0.25 inside the paper's left edge.
    for (let y = -2.2; y < 2.2; y += 0.35) pen.strokeRect(-1.5, y, chance.between(0.5, 3), 0)
  }
}

function circle(pen, x, y, radius) {
  pen.beginPath()
  pen.arc(x, y, radius, 0, 2 * Math.PI)
  pen.fill()
}

/** Taken pieces, in a heap or a row. */
function drawTaken(pen, look, { free, camera, light, chance, texture }) {
  const { x, y, room } = free()
  // In a narrower strip the pieces would hardly fit beside the board, so none are drawn.
  if (room < 1.2) return
  // Without spread the pieces form a straight row, one square apart; the larger it is, the more
  // they become a heap.
  const spread = chance.between(0, 1.5)
  const [stepX, stepY] = chance.happens(0.5) ? [0, 1] : [1, 0]
  const laid = Array.from({ length: chance.integer(1, 12) }, (_, i) => ({
    piece: chance.pick([...'RNBACPrnbacp']),
    x: x + stepX * i + chance.around(spread),
    y: y + stepY * i + chance.around(spread),
    turn: chance.between(0, 7),
  }))
  drawThickPieces(pen, look, laid, { camera, light, chance, texture })
}

/** What a camera sees beyond the table: a floor, walls, chairs, people. */
export function drawRoom(pen, { width, height }, chance) {
  // Blur, boxes and people are measured by the shorter side, so the room looks alike at any
  // resolution: 1000 pixels give a blur of 4 to 20.
  const size = Math.min(width, height)
  drawSoftly(pen, [0, 0, width, height], size * chance.between(0.004, 0.02), (soft) =>
    drawRoomSharply(soft, { width, height, size }, chance),
  )
}

function drawRoomSharply(pen, { width, height, size }, chance) {
  const tone = () =>
    `hsl(${chance.between(0, 360)} ${chance.between(0, 45)}% ${chance.between(8, 88)}%)`
  const slope = pen.createLinearGradient(0, 0, chance.around(width), height)
  slope.addColorStop(0, tone())
  slope.addColorStop(chance.between(0.2, 0.6), tone())
  slope.addColorStop(1, tone())
  pen.fillStyle = slope
  pen.fillRect(0, 0, width, height)
  // Counts down so that the amount is drawn once; in the condition it would be drawn again every
  // round.
  for (let i = chance.integer(0, 9); i > 0; i--) {
    pen.fillStyle = tone()
    const [x, y] = [chance.between(0, width), chance.between(0, height)]
    pen.fillRect(x, y, size * chance.between(0.02, 0.4), size * chance.between(0.02, 0.6))
  }
  for (let i = chance.integer(0, 3); i > 0; i--)
    drawPerson(pen, size, width, height, chance, tone())
}

function drawPerson(pen, size, width, height, chance, cloth) {
  const breadth = size * chance.between(0.15, 0.45)
  pen.save()
  pen.translate(chance.between(0, width), chance.between(0, height * 0.7))
  pen.fillStyle = cloth
  pen.beginPath()
  pen.roundRect(-breadth / 2, 0, breadth, breadth * 2, breadth * 0.25)
  pen.fill()
  pen.fillStyle = chance.pick(SKINS)
  circle(pen, 0, -breadth * 0.2, breadth * 0.24)
  pen.fillStyle = chance.pick(['#1b1512', '#3b2a20', '#8a8078', '#d8d2c8'])
  // The hair is drawn last and a little higher than the head, so it covers the top and leaves the
  // lower part of the face visible.
  circle(pen, 0, -breadth * 0.32, breadth * 0.22)
  pen.restore()
}
