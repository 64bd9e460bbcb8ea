/*
 * Fills the drawing around the board's `box`, in pixels, with what a screen or a printed page
 * would show there. Both exported functions paint the whole ground first, so they have to run
 * before the board is drawn. A screen is then split into strips around the box, each filled with
 * rows of controls or text and sometimes with captured pieces. A page is covered with lines of
 * characters that leave the box free.
 */
import { drawPiece } from './board.mjs'
import { characterPath } from './characters.mjs'

/** What stands around a board: bars, buttons, names, captured pieces, or the text of a page. */

const WORDS =
  'Qivora 12:45 0-1 Undo Hint +0.35 Red Black 1. C2=5 depth 21 Menu 100% H2+3 Resign'.split(' ')

export function drawScreen(pen, { width, height, box, unit, look }, chance) {
  const isDark = chance.happens(0.4)
  const hue = chance.between(0, 360)
  // A dark screen mirrors the lightness: a background of 84 to 100 becomes 16 to 0. Each call
  // draws its own saturation, but the hue is shared.
  const tone = (light) => `hsl(${hue} ${chance.between(0, 30)}% ${isDark ? 100 - light : light}%)`
  pen.fillStyle = chance.happens(0.15) ? look.ground : tone(chance.between(84, 100))
  pen.fillRect(0, 0, width, height)
  for (const room of roomsAround(box, width, height)) {
    // Also skips strips of negative size, which arise when a picture is cut inside the board's
    // edge.
    if (room.width < 0.4 * unit || room.height < 0.4 * unit) continue
    drawRoom(pen, room, unit, chance, tone)
    if (chance.happens(0.35)) drawCaptured(pen, room, unit, look, chance)
  }
}

/**
 * The upper and lower strips take the corners, so none overlap. A box of 100, 200, 900, 1100 in a
 * drawing of 1000 by 1300 leaves two strips of 1000 by 200 and two of 100 by 900.
 */
function roomsAround(box, width, height) {
  const [left, top, right, bottom] = box
  return [
    { x: 0, y: 0, width, height: top },
    { x: 0, y: bottom, width, height: height - bottom },
    { x: 0, y: top, width: left, height: bottom - top },
    { x: right, y: top, width: width - right, height: bottom - top },
  ]
}

function drawRoom(pen, room, unit, chance, tone) {
  pen.save()
  pen.beginPath()
  pen.rect(room.x, room.y, room.width, room.height)
  // Rows, buttons and avatars may run past the strip's end; the clip keeps them off the board and
  // the other strips.
  pen.clip()
  const row = unit * chance.between(0.5, 1.3)
  for (let y = room.y; y < room.y + room.height; y += row) {
    const kind = chance.pick(['bar', 'text', 'text', 'buttons', 'nothing', 'avatar'])
    pen.fillStyle = tone(chance.between(20, 95))
    if (kind === 'bar') pen.fillRect(room.x, y, room.width, row * chance.between(0.1, 1))
    if (kind === 'text')
      writeLine(pen, room.x + unit * 0.2, y + row * 0.7, room.width, row * 0.4, chance)
    if (kind === 'buttons') {
      const size = row * chance.between(0.8, 2)
      for (let x = room.x + row * 0.1; x < room.x + room.width; x += size * 1.2) {
        pen.beginPath()
        pen.roundRect(x, y + row * 0.1, size, row * 0.8, row * chance.pick([0.1, 0.4]))
        pen.fill()
      }
    }
    if (kind === 'avatar') {
      pen.beginPath()
      pen.arc(room.x + chance.between(0, room.width), y + row / 2, row * 0.45, 0, 2 * Math.PI)
      pen.fill()
    }
  }
  pen.restore()
}

function writeLine(pen, x, y, width, size, chance) {
  pen.fillStyle = `hsl(0 0% ${chance.pick([10, 40, 60, 95])}%)`
  pen.font = `${size}px ${chance.pick(['sans-serif', 'serif', 'monospace'])}`
  const amount = chance.integer(1, 8)
  const words = Array.from({ length: amount }, () => chance.pick(WORDS))
  // The last argument squeezes a line that is too long into the width instead of letting it run
  // on.
  pen.fillText(words.join('  '), x, y, Math.max(10, width))
}

function drawCaptured(pen, room, unit, { pieces }, chance) {
  const size = unit * chance.between(0.45, 0.9)
  const isRow = room.width > room.height
  // Pieces line up along the longer side: a strip of 900 by 200 with pieces of 60 has 15 places,
  // and `shift` puts the row between 0.5 and 2.83 pieces from the edge.
  const places = Math.floor((isRow ? room.width : room.height) / size)
  const amount = Math.min(places, chance.integer(1, 10))
  const shift = chance.between(0.5, (isRow ? room.height : room.width) / size - 0.5)
  for (let i = 0; i < amount; i++) {
    // Kings are left out, as they are never captured.
    const piece = chance.pick([...'RNBACPrnbacp'])
    pen.save()
    pen.translate(room.x, room.y)
    pen.scale(size, size)
    pen.translate(isRow ? i + 0.5 : shift, isRow ? shift : i + 0.5)
    const path = characterPath(pieces.font.outlines[pieces.characters[piece]])
    drawPiece(pen, pieces, piece < 'a' ? pieces.red : pieces.black, path)
    pen.restore()
  }
}

/** A page of a book: lines of characters above and below the diagram, or beside it. */
export function drawPage(pen, { width, height, box, unit, look }, chance) {
  pen.fillStyle = look.ground
  pen.fillRect(0, 0, width, height)
  const outlines = Object.values(look.pieces.font.outlines)
  // A few paths are built once and used again all over the page, rather than one for each
  // character.
  const paths = Array.from({ length: 12 }, () => characterPath(chance.pick(outlines)))
  const size = unit * chance.between(0.25, 0.6)
  const gap = size * chance.between(1.3, 2)
  const [left, top, right, bottom] = box
  pen.fillStyle = look.ink
  for (let y = size; y < height; y += gap) {
    // The shorter choice ends a line at 60 percent of the width, like the last line of a
    // paragraph.
    const end = width * chance.pick([1, 1, 0.6])
    for (let x = size; x < end - size; x += size * 1.05) {
      // Characters keep more than one `size` away from the box on every side, so none touches the
      // diagram or its edge.
      const isFree = x < left - size || x > right + size || y < top - size || y > bottom + size
      if (!isFree || chance.happens(0.08)) continue
      pen.save()
      pen.translate(x, y)
      pen.scale(size * 1.2, size * 1.2)
      pen.fill(chance.pick(paths))
      pen.restore()
    }
  }
}
