import { noise } from '../art/board/noise.mjs'
import { drawBoard } from './board.mjs'
import { createChance } from './chance.mjs'
import { randomPrintLook, randomScreenLook, withCharacters } from './looks.mjs'
import { develop, drawLight, homography, randomView } from './photo.mjs'
import { randomPosition, turned } from './positions.mjs'
import { drawOtherGrid, drawPage, drawScreen } from './surroundings.mjs'

/**
 * Runs in the browser. Draws pictures of boards, with the answer: the corners of the grid, clockwise
 * from the upper left one of the picture, and what stands on the crossings, row by row. Without `looks`
 * every board looks different.
 */

const LONGEST_SIDE = 1500

let texture

export async function drawPicture({ seed, kind, fonts, looks }) {
  const chance = createChance(seed)
  const isRedBelow = chance.happens(0.6)
  const position = randomPosition(chance)
  const rows = isRedBelow ? position : turned(position)
  const isPaper = kind === 'print' || (kind === 'photo' && chance.happens(0.6))
  const look = withCharacters(lookOf(isPaper, looks, chance), chance, fonts)
  const unit = 17 * 4 ** chance.between(0, 1)
  const sheet = isPaper ? pageAround(look, unit, chance) : screenAround(look, unit, chance)

  const canvas = new OffscreenCanvas(sheet.width, sheet.height)
  const pen = canvas.getContext('2d', { willReadFrequently: true })
  const drawAround = isPaper ? drawPage : drawScreen
  drawAround(pen, { ...sheet, unit, look }, chance)
  pen.save()
  pen.translate(sheet.x, sheet.y)
  pen.scale(unit, unit)
  texture ??= grain()
  drawBoard(pen, look, { rows, isRedBelow }, chance, texture)
  pen.restore()

  const [right, bottom] = [sheet.x + 8 * unit, sheet.y + 9 * unit * look.ratio]
  const corners = [
    [sheet.x, sheet.y],
    [right, sheet.y],
    [right, bottom],
    [sheet.x, bottom],
  ]
  const picture = kind === 'photo' ? photograph(canvas, corners, chance) : { canvas, corners }
  if (kind === 'print') drawLight(pen, sheet.width, sheet.height, chance)
  const quality = chance.between(0.45, 0.92)
  const { file, scale } = await developFile(picture.canvas, quality, chance)
  return {
    file,
    answer: {
      kind,
      corners: picture.corners.map((corner) => corner.map((value) => value * scale)),
      rows: rows.map((row) => row.join('')).join('/'),
      isRedBelow,
      font: look.pieces.font.name,
    },
  }
}

function lookOf(isPaper, looks, chance) {
  if (looks) return chance.pick(isPaper ? looks.print : looks.screen)
  return isPaper ? randomPrintLook(chance) : randomScreenLook(chance)
}

/** A screen or a page without a board. */
export async function drawPictureOfOthers({ seed, fonts }) {
  const chance = createChance(seed)
  const isPaper = chance.happens(0.4)
  const look = withCharacters(lookOf(isPaper, undefined, chance), chance, fonts)
  const [width, height] = [chance.integer(300, 1200), chance.integer(300, 1200)]
  const canvas = new OffscreenCanvas(width, height)
  const pen = canvas.getContext('2d')
  const middle = [width / 2, height / 2, width / 2, height / 2]
  const unit = Math.min(width, height) * chance.between(0.04, 0.12)
  const drawAround = isPaper ? drawPage : drawScreen
  drawAround(pen, { width, height, box: middle, unit, look }, chance)
  if (chance.happens(0.7)) drawOtherGrid(pen, canvas, chance)
  if (chance.happens(0.5)) drawLight(pen, width, height, chance)
  const { file } = await developFile(canvas, chance.between(0.45, 0.92), chance)
  return { file, answer: { kind: 'none' } }
}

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

function photograph(canvas, corners, chance) {
  const view = randomView(chance, canvas)
  const seen = corners.map(view)
  const span = (axis) => [
    Math.min(...seen.map((p) => p[axis])),
    Math.max(...seen.map((p) => p[axis])),
  ]
  const [[left, right], [top, bottom]] = [span(0), span(1)]
  const unit = (right - left) / 8
  const [marginX, marginY] = [unit * chance.between(0.6, 2.5), unit * chance.between(0.6, 3)]
  const width = Math.round(right - left + 2 * marginX)
  const height = Math.round(bottom - top + 2 * marginY)
  const [shiftX, shiftY] = [chance.around(marginX * 0.6), chance.around(marginY * 0.6)]
  const onPhoto = seen.map(([x, y]) => [x - left + marginX + shiftX, y - top + marginY + shiftY])

  const sheetPen = canvas.getContext('2d')
  const photo = new OffscreenCanvas(width, height)
  const pen = photo.getContext('2d', { willReadFrequently: true })
  const image = pen.createImageData(width, height)
  const sheet = sheetPen.getImageData(0, 0, canvas.width, canvas.height)
  develop(sheet, image, homography(onPhoto, corners), chance.between(0, 9), chance)
  pen.putImageData(image, 0, 0)
  drawLight(pen, width, height, chance)
  return { canvas: photo, corners: onPhoto }
}

async function developFile(canvas, quality, chance) {
  const longest = Math.max(canvas.width, canvas.height)
  const scale = Math.min(LONGEST_SIDE / longest, chance.happens(0.5) ? 1 : chance.between(0.75, 1))
  const file = new OffscreenCanvas(
    Math.round(canvas.width * scale),
    Math.round(canvas.height * scale),
  )
  const pen = file.getContext('2d')
  pen.imageSmoothingQuality = 'high'
  if (chance.happens(0.25)) pen.filter = `blur(${chance.between(0.3, 1.2)}px)`
  pen.drawImage(canvas, 0, 0, file.width, file.height)
  const bytes = await file.convertToBlob({ type: 'image/jpeg', quality })
  return { file: await base64(bytes), scale }
}

function base64(blob) {
  const reader = new FileReader()
  reader.readAsDataURL(blob)
  return new Promise((resolve) => {
    reader.addEventListener('load', () => resolve(reader.result.split(',')[1]))
  })
}

/** Grey grain of wood, to be laid over any colour. */
function grain() {
  const [width, height] = [400, 450]
  const canvas = new OffscreenCanvas(width, height)
  const pen = canvas.getContext('2d')
  const image = pen.createImageData(width, height)
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const rings = Math.sin(18 * noise(x / 70, y / 400) + x / 9)
      const light = 128 + 70 * rings + 130 * noise(x / 2.5, y / 60)
      image.data.set([light, light, light, 255], 4 * (y * width + x))
    }
  }
  pen.putImageData(image, 0, 0)
  return canvas
}
