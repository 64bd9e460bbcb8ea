/*
 * Turns a seed into a JPEG, as base64 text, and an answer that fits it. Both exports take the same
 * path: choose a look and its characters, draw a flat sheet on a canvas, perhaps photograph that
 * sheet through a camera and a lens, then film, filter, shrink and compress it. The corners travel
 * along, so a step that moves or scales pixels has to do the same to them. Choices are drawn in
 * turn from one `chance` made from the seed, so the order of the draws is part of what a seed
 * yields.
 */
import { noise } from '../art/board/noise.mjs'
import { drawBoard } from './board.mjs'
import { randomCamera, randomFrame } from './camera.mjs'
import { createChance } from './chance.mjs'
import { randomPrintLook, randomScreenLook, withCharacters } from './looks.mjs'
import { drawOtherGame } from './otherGames.mjs'
import { develop, drawLight, homography, lensOf } from './photo.mjs'
import { randomPosition, turned } from './positions.mjs'
import { drawSet } from './set.mjs'
import { randomSetLook } from './setLooks.mjs'
import { SHEETS } from './sheets.mjs'
import { chooseSkins, drawSkins } from './skins.mjs'
import { drawPage, drawScreen } from './surroundings.mjs'
import { drawReachingArm, drawRoom, drawTable } from './table.mjs'

/**
 * Runs in the browser. Draws pictures of boards, with the answer: the corners of the grid, clockwise
 * from the upper left one of the picture, and what stands on the crossings, row by row. Without `looks`
 * every board looks different.
 */

const LONGEST_SIDE = 1500
const STEEPEST = { photo: 32, set: 44 }
/** How much of a photo the board takes: least and most. */
const SHARES = {
  photo: [[0.6, 0.92]],
  set: [
    [0.7, 0.9],
    [0.7, 0.9],
    [0.45, 0.75],
    [0.25, 0.5],
  ],
}

const OWN_SKINS = 0.15
/** How often the colours are lost, as in a photocopy. */
const COPIED = { print: 0.4, screen: 0.12, set: 0.03 }
/** How often it is a still of a video, or was sent as a small picture. */
const FILMED = { print: 0.15, screen: 0.1, set: 0.35 }

/**
 * Made for the first picture and kept for later ones, as it takes noise for 180,000 pixels. The
 * drawing functions below read it here, so both exports fill it before they draw.
 */
let texture

export async function drawPicture({ seed, kind, fonts, looks }) {
  texture ??= grain()
  const chance = createChance(seed)
  const isRedBelow = chance.happens(0.6)
  const position = randomPosition(chance)
  // The answer reads these rows, not `position`, so that they match the picture whichever side is
  // below.
  const board = { rows: isRedBelow ? position : turned(position), isRedBelow }
  // A photo is taken of a print or a screen. From here `ground` decides what is drawn, and `kind`
  // whether and how it is photographed.
  const ground = kind === 'photo' ? chance.pick(['print', 'print', 'screen']) : kind
  const look = withCharacters(lookOf(ground, looks, chance), chance, fonts)
  if (ground === 'screen' && !looks && chance.happens(OWN_SKINS)) {
    // Has to come before `crossings`, which read `ratio`. The look is a copy made by
    // `withCharacters`, so no given look is changed.
    Object.assign(look, { ratio: 1, margin: 0.6, skins: await chooseSkins(chance) })
  }
  const crossings = [
    [0, 0],
    [8, 0],
    [8, 9 * look.ratio],
    [0, 9 * look.ratio],
  ]
  const shot = kind in SHARES ? randomShot(kind, crossings, look, chance) : undefined
  // Pixels between two columns of the sheet. For a photo it is a tenth more than the frame's
  // scale, up to 95; otherwise 12 to 66, spread by factor and not by difference: an exponent of
  // 0.5 gives about 28.
  const unit = shot ? Math.min(95, shot.frame.scale * 1.1) : 12 * 5.5 ** chance.between(0, 1)
  const sheet = SHEETS[ground](look, unit, chance, shot)

  const canvas = new OffscreenCanvas(sheet.width, sheet.height)
  const pen = canvas.getContext('2d', { willReadFrequently: true })
  if (ground === 'set') drawSetOnTable(pen, look, { ...board, ...shot, sheet, unit }, chance)
  else drawFlatBoard(pen, look, { ...board, ground, sheet, unit }, chance)

  const corners = crossings.map(([x, y]) => [sheet.x + x * unit, sheet.y + y * unit])
  const picture = shot ? photograph(canvas, corners, shot.frame, chance) : { canvas, corners }
  // `picture` holds this same canvas when there is no shot, so light drawn now still reaches the
  // file. A photographed print has had its light in `photograph`.
  if (ground === 'print' && !shot) drawLight(pen, sheet.width, sheet.height, chance)
  const { file, scale } = await developFile(picture.canvas, ground, chance)
  return {
    file,
    answer: {
      kind,
      corners: picture.corners.map((corner) => corner.map((value) => value * scale)),
      rows: board.rows.map((row) => row.join('')).join('/'),
      isRedBelow,
      font: look.pieces.font.name,
    },
  }
}

function randomShot(kind, crossings, look, chance) {
  const camera = randomCamera(chance, look.ratio, STEEPEST[kind])
  return { camera, frame: randomFrame(chance, crossings.map(camera.see), SHARES[kind]) }
}

function drawFlatBoard(pen, look, { rows, isRedBelow, ground, sheet, unit }, chance) {
  const drawAround = ground === 'print' ? drawPage : drawScreen
  drawAround(pen, { ...sheet, unit, look }, chance)
  pen.save()
  pen.translate(sheet.x, sheet.y)
  pen.scale(unit, unit)
  if (look.skins) drawSkins(pen, look.skins, { rows }, chance)
  else drawBoard(pen, look, { rows, isRedBelow }, chance, texture)
  pen.restore()
}

function drawSetOnTable(pen, look, { rows, isRedBelow, camera, sheet, unit }, chance) {
  onTable(pen, { sheet, unit }, (places) => {
    drawTable(pen, look, { ...places, camera }, chance, texture)
    drawSet(pen, look, { rows, isRedBelow, camera }, chance, texture)
    if (chance.happens(0.2)) drawReachingArm(pen, look, rows, chance)
  })
}

/** Draws in squares, counted from the board's first crossing. */
function onTable(pen, { sheet, unit }, draw) {
  // Even places hold x, odd ones y. With `sheet.x` 100 and `unit` 50, a left edge at 0 becomes -2.
  const toSquares = (box) => box.map((value, i) => (value - [sheet.x, sheet.y][i % 2]) / unit)
  pen.save()
  pen.translate(sheet.x, sheet.y)
  pen.scale(unit, unit)
  draw({ table: toSquares([0, 0, sheet.width, sheet.height]), box: toSquares(sheet.box) })
  pen.restore()
}

const LOOKS = { print: randomPrintLook, screen: randomScreenLook, set: randomSetLook }

const lookOf = (ground, looks, chance) =>
  looks ? chance.pick(looks[ground]) : LOOKS[ground](chance)

/** A screen, a page or a table without a board, and the corners of what might be taken for one. */
export async function drawPictureOfOthers({ seed, fonts }) {
  texture ??= grain()
  const chance = createChance(seed)
  const ground = chance.pick(['print', 'screen', 'screen', 'set'])
  const look = withCharacters(LOOKS[ground](chance), chance, fonts)
  const canvas = new OffscreenCanvas(chance.integer(300, 1200), chance.integer(300, 1200))
  const pen = canvas.getContext('2d', { willReadFrequently: true })
  const camera = randomCamera(chance, 1, STEEPEST.photo)
  drawWithoutBoard(pen, look, { ground, camera }, chance)
  const corners = chance.happens(0.8) ? drawOtherGame(pen, canvas, chance) : cornersOf(canvas)
  const picture = chance.happens(0.4)
    ? photograph(canvas, corners, frameAround(corners, camera, chance), chance)
    : { canvas, corners }
  const { file, scale } = await developFile(picture.canvas, ground, chance)
  const scaled = picture.corners.map((corner) => corner.map((value) => value * scale))
  return { file, answer: { kind: 'none', corners: scaled } }
}

function drawWithoutBoard(pen, look, { ground, camera }, chance) {
  const { width, height } = pen.canvas
  const unit = Math.min(width, height) * chance.between(0.04, 0.12)
  // There is no board to make room for, so `box` shrinks to a point in the middle.
  const sheet = {
    x: 0,
    y: 0,
    width,
    height,
    box: [width, height, width, height].map((side) => side / 2),
  }
  if (ground === 'set') {
    onTable(pen, { sheet, unit }, (places) =>
      drawTable(pen, look, { ...places, camera }, chance, texture),
    )
  } else {
    const drawAround = ground === 'print' ? drawPage : drawScreen
    drawAround(pen, { ...sheet, unit, look }, chance)
  }
}

const cornersOf = ({ width, height }) => [
  [0, 0],
  [width, 0],
  [width, height],
  [0, height],
]

/** A camera thinks in squares of a board: here its eight are what is between the first two corners. */
function frameAround(corners, camera, chance) {
  // Counts on upright rectangles, which both sources of corners give: the first two are level, and
  // 400 pixels between them make a square of 50.
  const [[left, top], [right]] = corners
  const unit = (right - left) / 8
  const seen = corners.map(([x, y]) => camera.see([(x - left) / unit, (y - top) / unit]))
  return randomFrame(chance, seen, SHARES.photo)
}

function photograph(canvas, corners, { width, height, corners: onPhoto }, chance) {
  const sheetPen = canvas.getContext('2d')
  const photo = new OffscreenCanvas(width, height)
  const pen = photo.getContext('2d', { willReadFrequently: true })
  drawRoom(pen, photo, chance)
  // Taken after the room is drawn, since `develop` leaves these pixels, but for grain, wherever
  // the sheet doesn't reach.
  const image = pen.getImageData(0, 0, width, height)
  const sheet = sheetPen.getImageData(0, 0, canvas.width, canvas.height)
  const lens = lensOf(photo, chance.happens(0.3) ? chance.around(0.12) : 0)
  // Leads from photo to sheet, since `develop` asks for each pixel of the photo where it lies on
  // the sheet. That way no pixel is left out.
  const back = homography(onPhoto, corners)
  develop(sheet, image, { back, lens, grainDepth: chance.between(0, 9) }, chance)
  pen.putImageData(image, 0, 0)
  // Comes after `putImageData`, which replaces pixels and would wipe the light out.
  drawLight(pen, width, height, chance)
  // `onPhoto` is without the bend of the lens, so the answer needs each corner where the lens
  // shows it. A bend of 0 leaves it in place.
  return { canvas: photo, corners: onPhoto.map(lens.see) }
}

async function developFile(drawn, ground, chance) {
  const canvas = chance.happens(FILMED[ground]) ? await film(drawn, chance) : drawn
  const longest = Math.max(canvas.width, canvas.height)
  // Never enlarges: a side of 3000 gives at most 0.5, a small picture at most 1. The size is
  // rounded but `scale` isn't, which puts the answered corners off by half a pixel at most.
  const scale = Math.min(LONGEST_SIDE / longest, chance.happens(0.5) ? 1 : chance.between(0.75, 1))
  const file = new OffscreenCanvas(
    Math.round(canvas.width * scale),
    Math.round(canvas.height * scale),
  )
  const pen = file.getContext('2d')
  pen.imageSmoothingQuality = 'high'
  const filters = []
  if (chance.happens(0.25)) filters.push(`blur(${chance.between(0.3, 1.2)}px)`)
  if (ground === 'set' && chance.happens(0.5)) filters.push(...randomTones(chance))
  if (chance.happens(COPIED[ground])) {
    const most = ground === 'print' && chance.happens(0.4) ? 4 : 2
    filters.push(`grayscale(1) contrast(${chance.between(0.8, most)})`)
  }
  if (filters.length > 0) pen.filter = filters.join(' ')
  pen.drawImage(canvas, 0, 0, file.width, file.height)
  const quality = chance.between(0.4, 0.92)
  const bytes = await file.convertToBlob({ type: 'image/jpeg', quality })
  return { file: await base64(bytes), scale }
}

/** A camera's own idea of light and colours. */
const randomTones = (chance) => [
  `brightness(${chance.between(0.75, 1.4)})`,
  `contrast(${chance.between(0.7, 1.5)})`,
  `saturate(${chance.between(0.2, 1.8)})`,
]

/** A still of a video or a camera's stream: few pixels, many of them guessed, and what moved is blurred. */
async function film(canvas, chance) {
  const scale = chance.between(0.5, 1)
  const [width, height] = [canvas.width, canvas.height]
  const still = new OffscreenCanvas(Math.round(width * scale), Math.round(height * scale))
  const pen = still.getContext('2d')
  pen.imageSmoothingQuality = 'high'
  const [moveX, moveY] = chance.happens(0.4) ? [chance.around(5), chance.around(5)] : [0, 0]
  for (let step = 0; step < (moveX === 0 ? 1 : 4); step++) {
    // Alphas of 1, 1/2, 1/3 and 1/4 leave each of the four copies a quarter of the result. Their
    // shifts of -1/2, -1/6, 1/6 and 1/2 of the move cancel out, so the corners stay right.
    pen.globalAlpha = 1 / (step + 1)
    const share = (step - 1.5) / 3
    pen.drawImage(canvas, moveX * share, moveY * share, still.width, still.height)
  }
  const quality = chance.between(0.12, 0.6)
  const seen = await createImageBitmap(await still.convertToBlob({ type: 'image/jpeg', quality }))
  const shown = new OffscreenCanvas(width, height)
  const shownPen = shown.getContext('2d')
  shownPen.imageSmoothingQuality = chance.pick(['low', 'high'])
  shownPen.drawImage(seen, 0, 0, width, height)
  return shown
}

function base64(blob) {
  const reader = new FileReader()
  reader.readAsDataURL(blob)
  // The listener is in time, as loading ends in a later task. The result is a data URL, whose
  // bytes in base64 follow the comma.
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
      // `x / 9` makes a stripe every 57 pixels or so, and the noise, slow along `y`, bends them.
      const rings = Math.sin(18 * noise(x / 70, y / 400) + x / 9)
      // This noise changes 24 times as fast across as along, which draws fine streaks. Values
      // outside 0 to 255 are clamped by the image's array.
      const light = 128 + 70 * rings + 130 * noise(x / 2.5, y / 60)
      image.data.set([light, light, light, 255], 4 * (y * width + x))
    }
  }
  pen.putImageData(image, 0, 0)
  return canvas
}
