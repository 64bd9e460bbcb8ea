import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { chromium } from 'playwright-core'
import { chromiumPath } from '../../scripts/chromium.mjs'
import { BOARD_HEIGHT, BOARD_WIDTH, boardSvg, plainBoardSvg } from './board.mjs'
import { BOARDS } from './boardLooks.mjs'
import { GRID } from './lines.mjs'
import { MARKERS, SEAL_MARKERS } from './markers.mjs'
import { createRandom } from './noise.mjs'
import { pieceSvg } from './piece.mjs'
import { PIECES } from './pieceLooks.mjs'
import { palettePng } from './png.mjs'
import { quantize } from './quantize.mjs'

/**
 * Draws the skins into public/skins/: `node art/board/draw.mjs`, or with the names of the folders to
 * draw. The offline worker keeps pictures by address: changed ones need a new folder, whose name then
 * also goes into public/skins/skins.json or src/board/skins/.
 */

const PIECE_SIZE = 256
const MARKER_SIZE = 160
/** Drawn larger and scaled down, every edge is smooth. */
const OVERSAMPLING = 2
const QUALITY = 0.8
/** Pieces are never shown as large as they are drawn, and are the most of what a first visitor waits for. */
const PIECE_QUALITY = 0.65

const glyphs = JSON.parse(readFileSync(new URL('glyphs.json', import.meta.url), 'utf8'))
const BOARD_FOLDERS = ['walnut-v2', 'slate-v2', 'paper-v2', 'clear-v2', 'night-v1', 'celadon-v1']
const PIECE_FOLDERS = [
  'jade-v2',
  'printed-v1',
  'clear-v1',
  'porcelain-v1',
  'pebble-v1',
  'letters-v1',
  'pictures-v1',
]
const SKINS = {
  'board/default-v1': [...boards('default', GRID), ...markers(MARKERS)],
  'piece/default-v1': pieces('default'),
  'default-v3': [...boards('default', 54), ...markers(MARKERS), ...pieces('default')],
  'board/ink-v1': [...boards('ink', GRID), ...markers(SEAL_MARKERS)],
  ...Object.fromEntries(
    BOARD_FOLDERS.map((folder) => [`board/${folder}`, boards(nameOf(folder), GRID)]),
  ),
  ...Object.fromEntries(
    PIECE_FOLDERS.map((folder) => [
      `piece/${folder}`,
      [...pieces(nameOf(folder)), ...coveredPieces(nameOf(folder))],
    ]),
  ),
}
/** Stands in for pictures of every other skin, some of which ask for this older format. */
const ALSO_AS_PNG = 'default-v3'

const output = new URL('../../public/skins/', import.meta.url)
const wanted = process.argv.slice(2)

const browser = await chromium.launch({ executablePath: chromiumPath() })
const page = await browser.newPage()
for (const [folder, pictures] of Object.entries(SKINS)) {
  if (wanted.length > 0 && !wanted.includes(folder)) continue
  mkdirSync(new URL(`${folder}/`, output), { recursive: true })
  for (const picture of pictures) {
    const file = (ext) => new URL(`${folder}/${picture.name}.${ext}`, output)
    const { webp, rgba } = await render(picture)
    writeFileSync(file('webp'), webp)
    if (folder !== ALSO_AS_PNG) continue
    writeFileSync(file('png'), palettePng(picture.width, picture.height, quantize(rgba)))
  }
}
await browser.close()

function nameOf(folder) {
  return folder.split('-')[0]
}

function boards(name, grid) {
  const look = { ...BOARDS[name], grid }
  const size = { width: 2 * BOARD_WIDTH, height: 2 * BOARD_HEIGHT }
  return [
    { name: 'board', ...size, draw: () => boardSvg(look, glyphs, createRandom(1)) },
    { name: 'board_plain', ...size, draw: () => plainBoardSvg(look, glyphs) },
  ]
}

function pieces(name) {
  const { red, black, signs } = PIECES[name]
  return [...'rnbakcp'].flatMap((kind, index) => {
    const signOf = (characters) => signs?.[kind] ?? glyphs[characters[index]]
    return [
      pieceOf(`w${kind}`, red, signOf('車馬相仕帥炮兵'), index),
      pieceOf(`b${kind}`, black, signOf('車馬象士將砲卒'), index + 7),
    ]
  })
}

function coveredPieces(name) {
  return [pieceOf('wx', PIECES[name].red, null, 14), pieceOf('bx', PIECES[name].black, null, 15)]
}

function pieceOf(name, look, sign, index) {
  return {
    name,
    width: PIECE_SIZE,
    height: PIECE_SIZE,
    draw: () => pieceSvg(look, look.material(137 * (index + 1)), sign, createRandom(index)),
  }
}

function markers(drawings) {
  return Object.entries(drawings).map(([name, svg]) => ({
    name,
    width: MARKER_SIZE,
    height: MARKER_SIZE,
    draw: () => svg,
  }))
}

async function render({ draw, width, height }) {
  const svg = draw().replace(
    '>',
    ` width="${width * OVERSAMPLING}" height="${height * OVERSAMPLING}">`,
  )
  const quality = width === PIECE_SIZE ? PIECE_QUALITY : QUALITY
  const { webp, rgba } = await page.evaluate(paint, { svg, width, height, quality })
  return { webp: bytesOf(webp), rgba: bytesOf(rgba) }
}

/** Runs in the browser. Answers the picture as a file and the pixels that this file shows. */
async function paint({ svg, width, height, quality }) {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  const pen = canvas.getContext('2d', { willReadFrequently: true })
  pen.imageSmoothingQuality = 'high'
  const show = async (url) => {
    const image = new Image()
    image.src = url
    await image.decode()
    pen.clearRect(0, 0, width, height)
    pen.drawImage(image, 0, 0, width, height)
    return pen.getImageData(0, 0, width, height)
  }

  const drawing = await show(URL.createObjectURL(new Blob([svg], { type: 'image/svg+xml' })))
  // Soft shadows take most of a small file, and nobody sees their finest steps.
  for (let i = 3; i < drawing.data.length; i += 4) {
    if (drawing.data[i] < 248) drawing.data[i] = Math.round(drawing.data[i] / 8) * 8
  }
  pen.putImageData(drawing, 0, 0)
  const webp = canvas.toDataURL('image/webp', quality)

  const reader = new FileReader()
  reader.readAsDataURL(new Blob([(await show(webp)).data]))
  await new Promise((resolve) => reader.addEventListener('load', resolve))
  return { webp, rgba: reader.result }
}

function bytesOf(dataUrl) {
  return Buffer.from(dataUrl.split(',')[1], 'base64')
}
