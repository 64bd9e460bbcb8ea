/*
 * Builds skin packs in memory as lists of named files: a sheet with settings, loose pictures,
 * vector drawings, or pieces with a JSON description. Boards and pieces are functions from a point
 * to a colour, and nothing is computed until `toBmp` or `toPng` asks for each pixel. The sheet
 * relies on this too, as it passes each point on to the piece that covers it.
 */
import { PIECE_ASSET_NAMES } from '@/board/skins/skinAssets'
import { type Colour, type DrawnPicture, toBmp, toPng } from './drawnPictures'

/** Skins as other programs pack them, with plain pictures. */

export interface PackFile {
  name: string
  data: Buffer | string
}

const CLEAR: Colour = [0, 0, 0, 0]
const INK: Colour = [40, 30, 20, 255]

interface DrawnBoard {
  width: number
  height: number
  /** Of the first lines. */
  left: number
  top: number
  /** Between the lines. */
  step: number
  ground: Colour
}

function drawBoard({ width, height, left, top, step, ground }: DrawnBoard): DrawnPicture {
  // Lines are two pixels thick, hence the `+ 1`: with left 20 and step 50, the nine upright lines
  // reach from x 20 to 421.
  const isInside = (value: number, from: number, steps: number) =>
    value >= from && value <= from + steps * step + 1
  const isOnLine = (value: number, from: number) => (value - from) % step < 2
  return {
    width,
    height,
    colourAt(x, y) {
      // Has to come before `isOnLine`: left of or above the lines, the remainder is negative,
      // which would pass as less than 2.
      if (!isInside(x, left, 8) || !isInside(y, top, 9)) return ground
      const isOuter = x < left + 2 || x >= left + 8 * step
      // Between the fifth and sixth level lines only the outer uprights go on. With top 25 and
      // step 50 that gap is y 227 to 274.
      const isRiver = y > top + 4 * step + 1 && y < top + 5 * step
      const isLine = isOnLine(y, top) || (isOnLine(x, left) && (isOuter || !isRiver))
      return isLine ? INK : ground
    },
  }
}

/** A disc with as many rings as tell it from the others of its side. */
function drawPiece(asset: string, side: number): DrawnPicture {
  // The place of the second letter sets the spacing of the rings: "r" is 0 and gets one at every
  // third of 20 steps, "p" is 6 and gets one at every ninth.
  const kind = 'rnbakcp'.indexOf(asset[1])
  const paint: Colour = asset.startsWith('w') ? [190, 30, 20, 255] : INK
  return {
    width: side,
    height: side,
    colourAt(x, y) {
      // Measured from the middle of the pixel, so that the disc is symmetric; 1 is the distance
      // from the centre to the middle of an edge.
      const distance = Math.hypot(x + 0.5 - side / 2, y + 0.5 - side / 2) / (side / 2)
      if (distance > 0.92) return CLEAR
      const isRing = Math.round(distance * 20) % (kind + 3) === 0
      return isRing || distance > 0.85 ? paint : [240, 220, 180, 255]
    },
  }
}

const toSvg = (asset: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 60 60">
    <circle cx="30" cy="30" r="27" fill="${asset.startsWith('w') ? '#fbe9d0' : '#453c35'}"/>
    <text x="30" y="42" font-size="34" text-anchor="middle" fill="#c33">${asset[1]}</text>
  </svg>`

/** One sheet with all pieces, and their opacity in a second row. */
export function bridgePack(): PackFile[] {
  const side = 50
  // The sheet's width follows from this list, so the extra "wr" adds a last column.
  const pieces = [...PIECE_ASSET_NAMES, 'wr'].map((asset) => drawPiece(asset, side))
  const sheet: DrawnPicture = {
    width: side * pieces.length,
    height: side * 2,
    colourAt(x, y) {
      const colour = pieces[Math.floor(x / side)].colourAt(x % side, y % side)
      const [, , , alpha] = colour
      // `toBmp` drops the opacity, so the lower row shows it as grey. Point (120, 60) asks piece 2
      // for its point (20, 10), which lies on the disc and comes out white.
      return y < side ? colour : [alpha, alpha, alpha, 255]
    },
  }
  const ground: Colour = [214, 170, 110, 255]
  const board = { width: 440, height: 500, left: 20, top: 25, step: side, ground }
  const ini = `[Piece]\r\nPieceLeft=-5\r\nPieceTop=0\r\nPieceWidth=${side}\r\nPieceHeight=${side}\r\n`
  return [
    { name: 'Set.ini', data: ini },
    { name: 'piece.bmp', data: toBmp(sheet) },
    { name: 'board.bmp', data: toBmp(drawBoard(board)) },
  ]
}

/** A picture for each piece, and a board with a wide margin. */
export function loosePack(): PackFile[] {
  const ground: Colour = [120, 150, 130, 255]
  const board = { width: 800, height: 920, left: 180, top: 210, step: 55, ground }
  return [
    { name: 'board.png', data: toPng(drawBoard(board)) },
    { name: 'mask.png', data: toPng(drawPiece('wr', 40)) },
    { name: 'mask2.png', data: toPng(drawPiece('br', 40)) },
    ...PIECE_ASSET_NAMES.map((asset) => ({
      name: `${asset.replace('w', 'r')}.png`,
      data: toPng(drawPiece(asset, 60)),
    })),
  ]
}

/** Drawings in place of pictures, and lines without a ground, which lies beside them. */
export function drawingsPack(): PackFile[] {
  const board = { width: 600, height: 660, left: 60, top: 60, step: 60, ground: CLEAR }
  const pattern = {
    width: 8,
    height: 8,
    // Green climbs from 180 at the left to 208 at x 7.
    colourAt: (x: number): Colour => [200, 180 + 4 * x, 150, 255],
  }
  return [
    { name: 'skin.txt', data: 'A skin' },
    { name: 'board.png', data: toPng(drawBoard(board)) },
    { name: 'background.png', data: toPng(pattern) },
    ...PIECE_ASSET_NAMES.map((asset) => ({ name: `${asset}.svg`, data: toSvg(asset) })),
  ]
}

/**
 * Pieces without a board. Each name in `assets` with `ext` added must be the name of a picture in
 * the pack, so both lists come from the same names.
 */
export function ownPack(): PackFile[] {
  const pieces = PIECE_ASSET_NAMES.map((asset) => ({
    name: `${asset}.png`,
    data: toPng(drawPiece(asset, 80)),
  }))
  const assets = [...PIECE_ASSET_NAMES]
  const params = { pieceWidth: 48 }
  const description = { type: 'piece', title: 'Rings', author: 'Me', ext: 'png', assets, params }
  return [{ name: 'skin.json', data: JSON.stringify(description) }, ...pieces]
}
