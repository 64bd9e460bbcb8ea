/*
 * Turns a seed and a list of fonts into a plain description of a photographed set, with two
 * stencils as base64 PNG. The look is drawn first, then who sits below, the position and how the
 * pieces lie. All of it comes from the one `chance`, so adding or moving a draw changes what later
 * ones get. The `tile` of each laid piece is an index into the same `letters` that order the piece
 * stencil, which ties the two results together.
 */
import { drawEmptyBoard, drawPiece, pathsOf } from './board.mjs'
import { createChance } from './chance.mjs'
import { withCharacters } from './looks.mjs'
import { randomPosition, turned } from './positions.mjs'
import { layPieces } from './set.mjs'
import { randomSetLook } from './setLooks.mjs'

/**
 * Runs in the browser. Describes a real board for `photograph.py`, which builds and photographs it: where each piece
 * lies, and two stencils, white where something is written on the board and on the pieces.
 */

/** Pixels a square, and for each piece. */
const BOARD_UNIT = 110
const PIECE_SIZE = 256
/** Of the stencil with all fourteen pieces. */
const COLUMNS = 4
const ROOM_AROUND = 1.05

const ON_BLACK = { ground: '#000', groundEnd: '#000', ink: '#fff', grain: 0 }
const ONLY_WRITTEN = { relief: 0, gloss: 0, glare: 0, grain: 0, wear: 1, shadow: 0 }

export async function describeScene({ seed, fonts }) {
  const chance = createChance(seed)
  const look = withCharacters(randomSetLook(chance), chance, fonts)
  const isRedBelow = chance.happens(0.6)
  const position = randomPosition(chance)
  const rows = isRedBelow ? position : turned(position)
  const laid = layPieces(look, { rows, isRedBelow }, chance)
  const letters = [...'RNBAKCPrnbakcp']
  // Only the font's name goes into the description; the font itself and the characters stay
  // behind, since the stencils already show them.
  const { font, characters: _, ...pieces } = look.pieces
  return {
    scene: {
      look: { ...look, pieces },
      rows: rows.map((row) => row.join('')).join('/'),
      isRedBelow,
      font: font.name,
      laid: laid.map((one) => ({ ...one, tile: letters.indexOf(one.piece) })),
    },
    board: await boardStencil(look),
    pieces: await piecesStencil(look, letters, chance),
  }
}

function boardStencil(look) {
  const { margin, ratio } = look
  // Eight squares lie between nine files: with a margin of 1 and a ratio of 1 the board is 10 by
  // 11 squares, or 1100 by 1210 pixels.
  const [width, height] = [8 + 2 * margin, (9 + 2 * margin) * ratio]
  const canvas = new OffscreenCanvas(width * BOARD_UNIT, height * BOARD_UNIT)
  const pen = canvas.getContext('2d')
  pen.scale(BOARD_UNIT, BOARD_UNIT)
  pen.translate(margin, margin * ratio)
  drawEmptyBoard(pen, { ...look, ...ON_BLACK })
  return asPng(canvas)
}

function piecesStencil(look, letters, chance) {
  const canvas = new OffscreenCanvas(COLUMNS * PIECE_SIZE, COLUMNS * PIECE_SIZE)
  const pen = canvas.getContext('2d')
  const pathOf = pathsOf(look.pieces, chance)
  // Fits any radius to the tile with a thin rim left over: 256 / 2 / 1.05 is about 122 of the 128
  // pixels.
  const scale = PIECE_SIZE / 2 / ROOM_AROUND / look.pieces.radius
  for (const [i, letter] of letters.entries()) {
    const side = letter < 'a' ? look.pieces.red : look.pieces.black
    pen.save()
    // Tiles run row by row: `c` has i = 12, so it lies in column 0 of row 3.
    pen.translate(((i % COLUMNS) + 0.5) * PIECE_SIZE, (Math.floor(i / COLUMNS) + 0.5) * PIECE_SIZE)
    pen.scale(scale, scale)
    const stencil = { ...look.pieces, ...ONLY_WRITTEN }
    drawPiece(pen, stencil, { ...side, face: '#000', ink: '#fff' }, pathOf(letter))
    pen.restore()
  }
  return asPng(canvas)
}

async function asPng(canvas) {
  const bytes = new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer())
  return bytes.toBase64?.() ?? btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''))
}
