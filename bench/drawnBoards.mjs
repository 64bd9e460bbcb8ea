/*
 * Draws one random Xiangqi board per seed and answers it as an image blob, with the size of its
 * squares and the grid that fits its lines. A ground is painted first, then frame, border, lines,
 * marks and texts over it, then light, and for some boards the blur and noise of a camera. One
 * random generator feeds all choices in a fixed order, so the same seed repeats them, while adding
 * or moving a draw changes the rest of the board. It needs OffscreenCanvas.
 */
import { jade, paper, plain, slate, wood } from '../art/board/materials.mjs'
import { createRandom } from '../art/board/noise.mjs'

/** Draws boards as other programs, shops and cameras make them, each seed another one. Runs in a page. */

const FILES = 9
const RANKS = 10

/** Colours from light to deep, and what is made of them. */
const GROUNDS = [
  {
    colours: [
      [232, 197, 147],
      [198, 150, 96],
      [160, 110, 58],
    ],
    make: timber,
  },
  {
    colours: [
      [158, 116, 82],
      [118, 81, 54],
      [84, 55, 36],
    ],
    make: timber,
  },
  {
    colours: [
      [80, 62, 53],
      [54, 40, 35],
      [32, 24, 21],
    ],
    make: timber,
  },
  {
    colours: [
      [104, 116, 120],
      [74, 86, 92],
      [46, 55, 60],
    ],
    make: slate,
  },
  {
    colours: [
      [247, 241, 226],
      [232, 222, 200],
      [205, 190, 160],
    ],
    make: paper,
  },
  {
    colours: [
      [190, 214, 188],
      [140, 178, 146],
      [92, 136, 108],
    ],
    make: jade,
  },
  {
    colours: [
      [240, 217, 181],
      [240, 217, 181],
      [240, 217, 181],
    ],
    make: flat,
  },
  {
    colours: [
      [34, 48, 66],
      [34, 48, 66],
      [34, 48, 66],
    ],
    make: flat,
  },
]

/** Answers the picture and the lines that a skin can describe: evenly spaced ones, as close as possible to its own. */
export async function drawBoard(seed, isFaint) {
  const random = createRandom(seed * 7919 + 17)
  for (let i = 0; i < 9; i++) random()
  const between = (min, max) => min + (max - min) * random()
  const chance = (share) => random() < share

  const squareWidth = between(34, 110)
  const squareHeight = squareWidth * (chance(0.5) ? 1 : between(0.95, 1.07))
  // Widens or narrows the gap between the fifth and sixth rank. At a square height of 60, a share
  // of 0.1 moves the lower five ranks down by 6 pixels.
  const river = chance(0.6) ? 0 : between(-0.08, 0.12) * squareHeight
  const margins = { x: between(0.6, 1.5) * squareWidth, y: between(0.6, 1.5) * squareWidth }
  const top = margins.y * between(0.9, 1.25)
  const files = Array.from({ length: FILES }, (_, i) => margins.x + i * squareWidth)
  const ranks = Array.from(
    { length: RANKS },
    (_, i) => top + i * squareHeight + (i > 4 ? river : 0),
  )
  const width = Math.round(files.at(-1) + margins.x * between(0.95, 1.05))
  const height = Math.round(ranks.at(-1) + margins.y)
  const pen = new OffscreenCanvas(width, height).getContext('2d')

  const ground = GROUNDS[Math.floor(random() * GROUNDS.length)]
  drawGround(pen, ground, between(0, 4000))
  // Contrast is measured against the middle colour of the ground, since the ground varies between
  // its light and deep colours.
  const ink = inkOn(ground.colours[1], isFaint ? between(20, 50) : between(80, 150), chance(0.3))
  const line = Math.max(isFaint ? 0.8 : 1, squareWidth * between(0.014, 0.045))
  if (chance(0.25)) drawFrame(pen, between(0.1, 0.45) * squareWidth, ground.colours[2])
  if (chance(0.5))
    drawOuterBorder(pen, files, ranks, between(0.1, 0.4) * squareWidth, line * between(1, 4), ink)

  const isPhoto = chance(0.35)
  // Keeps the turn and the shadow to the lines and texts; the light painted after the restore has
  // to cover the canvas straight and without a shadow.
  pen.save()
  // The ground stays straight, and the answered grid doesn't follow the turn. That costs little:
  // 0.2 degrees move a point 500 pixels from the middle by about 1.7 pixels.
  if (isPhoto) turn(pen, between(-0.2, 0.2))
  pen.strokeStyle = ink
  pen.fillStyle = ink
  if (chance(0.3)) {
    // Carved lines catch the light on one edge.
    pen.shadowColor = `rgba(255, 250, 235, ${isFaint ? 0.1 : 0.6})`
    pen.shadowOffsetX = pen.shadowOffsetY = Math.max(1, line / 2)
  }
  drawLines(pen, files, ranks, line, line * between(1, 2.5))
  if (chance(0.8)) drawStartMarks(pen, files, ranks, squareWidth, line)
  if (chance(0.8)) drawRiverText(pen, files, ranks, squareHeight * between(0.4, 0.75))
  if (chance(0.3)) drawFileNumbers(pen, files, ranks, squareWidth * 0.3)
  pen.restore()
  if (isPhoto || chance(0.3)) drawLight(pen, between(0.1, 0.4), between(0, 1))

  // Comes last, so that blur and noise take in everything drawn. The blur grows with the line
  // width, so thin lines aren't wiped out.
  const canvas = isPhoto
    ? photograph(pen.canvas, line * between(0.2, 0.6), between(4, 16), random)
    : pen.canvas
  // Without a type the canvas writes PNG, so about four in ten boards have no JPEG traces.
  const blob = await canvas.convertToBlob(
    chance(0.6) ? { type: 'image/jpeg', quality: between(0.6, 0.95) } : {},
  )
  return {
    blob,
    squareWidth,
    squareHeight,
    grid: { ...evenEnds(files, 'left', 'right'), ...evenEnds(ranks, 'top', 'bottom') },
  }
}

/**
 * The shift picks the place in the grain and also the ring size, from 4 to just under 15: a shift
 * of 25 leaves 3 and gives 7.
 */
function timber([light, dark, deep], shift) {
  const look = {
    ring: 4 + (shift % 11),
    ringDepth: 0.46,
    fibre: 0.12,
    pore: 0.06,
    silk: 0.08,
    wander: 40,
    tone: 0.32,
  }
  return wood({ light, dark, deep, ...look }, shift)
}

function flat([colour]) {
  return plain(colour)
}

function drawGround(pen, { colours, make }, shift) {
  const { width, height } = pen.canvas
  const grain = 250
  const [light, dark, deep] = colours
  // Timber and flat take the colours as a list, the imported materials as named ones. Each gives a
  // function from a point to a colour. A new maker of the first sort has to be named here.
  const material =
    make === timber || make === flat ? make(colours, shift) : make({ light, dark, deep }, shift)
  // Painted only 250 pixels wide, in the proportions of the board, and stretched afterwards:
  // working out the material for each pixel of a large board would take far longer.
  const texture = new OffscreenCanvas(grain, Math.round((grain * height) / width))
  const image = new ImageData(texture.width, texture.height)
  for (let y = 0; y < image.height; y++) {
    for (let x = 0; x < image.width; x++) {
      // Two units of material per pixel, so the width of a board spans 500 units whatever its
      // size.
      const at = 500 / grain
      image.data.set([...material(x * at, y * at), 255], (y * image.width + x) * 4)
    }
  }
  texture.getContext('2d').putImageData(image, 0, 0)
  pen.imageSmoothingQuality = 'high'
  pen.drawImage(texture, 0, 0, width, height)
}

/** Differs from the ground by so many levels of grey, to the side that has room. */
function inkOn(ground, contrast, isColourful) {
  // Weighs the channels as the eye does. The ground 198, 150, 96 has level 158; a contrast of 100
  // leads to 58, and the plain tint makes it rgb(62 58 50). Grounds at 115 or below get lighter
  // ink instead.
  const level = 0.299 * ground[0] + 0.587 * ground[1] + 0.114 * ground[2]
  const target = Math.max(8, Math.min(250, level > 115 ? level - contrast : level + contrast))
  const tint = isColourful ? [1.25, 0.85, 0.8] : [1.06, 1, 0.86]
  return `rgb(${tint.map((share) => Math.round(Math.min(255, target * share))).join(' ')})`
}

function drawFrame(pen, thickness, colour) {
  const { width, height } = pen.canvas
  pen.strokeStyle = `rgb(${colour.join(' ')})`
  // Half of a stroke along the edge falls outside the canvas, so twice the thickness is needed.
  pen.lineWidth = thickness * 2
  pen.strokeRect(0, 0, width, height)
}

function drawOuterBorder(pen, files, ranks, distance, line, ink) {
  pen.strokeStyle = ink
  pen.lineWidth = line
  const [left, top] = [files[0] - distance, ranks[0] - distance]
  pen.strokeRect(left, top, files.at(-1) + distance - left, ranks.at(-1) + distance - top)
}

/**
 * Canvas rotates about its origin, so the middle is moved there first and back afterwards.
 */
function turn(pen, degrees) {
  const { width, height } = pen.canvas
  pen.translate(width / 2, height / 2)
  pen.rotate((degrees * Math.PI) / 180)
  pen.translate(-width / 2, -height / 2)
}

function drawLines(pen, files, ranks, line, border) {
  pen.lineWidth = line
  pen.beginPath()
  for (const y of ranks) {
    pen.moveTo(files[0], y)
    pen.lineTo(files.at(-1), y)
  }
  for (const x of files) {
    // Files are drawn in two halves, which leaves the river open. The border rectangle below
    // closes it along the two outer files.
    for (const [from, to] of [
      [0, 4],
      [5, 9],
    ]) {
      pen.moveTo(x, ranks[from])
      pen.lineTo(x, ranks[to])
    }
  }
  // The two diagonals of each palace, over files 3 to 5 and three ranks from row 0 and row 7.
  for (const row of [0, 7]) {
    for (const [from, to] of [
      [3, 5],
      [5, 3],
    ]) {
      pen.moveTo(files[from], ranks[row])
      pen.lineTo(files[to], ranks[row + 2])
    }
  }
  pen.stroke()
  pen.lineWidth = border
  pen.strokeRect(files[0], ranks[0], files.at(-1) - files[0], ranks.at(-1) - ranks[0])
}

function drawStartMarks(pen, files, ranks, square, line) {
  // The cannon points and the soldier points, as file and row.
  const marks = [
    ...[2, 7].flatMap((row) => [1, 7].map((file) => [file, row])),
    ...[3, 6].flatMap((row) => [0, 2, 4, 6, 8].map((file) => [file, row])),
  ]
  pen.lineWidth = line
  pen.beginPath()
  for (const [file, row] of marks) {
    for (const [sideX, sideY] of [
      [-1, -1],
      [1, -1],
      [-1, 1],
      [1, 1],
    ]) {
      // Points on an outer file have marks only on the side inside the board.
      if (file + sideX < 0 || file + sideX >= FILES) continue
      const at = (reach) => [files[file] + sideX * reach, ranks[row] + sideY * reach]
      const [nearX, nearY] = at(square * 0.08)
      const [farX, farY] = at(square * 0.24)
      // A small corner that opens away from the point: with squares of 50 it runs from 12 to 4
      // pixels beside the lines.
      pen.moveTo(farX, nearY)
      pen.lineTo(nearX, nearY)
      pen.lineTo(nearX, farY)
    }
  }
  pen.stroke()
}

function drawRiverText(pen, files, ranks, size) {
  pen.font = `${size}px serif`
  pen.textAlign = 'center'
  pen.textBaseline = 'middle'
  for (const [index, character] of [...'楚河漢界'].entries()) {
    pen.fillText(character, files[[1, 2, 6, 7][index]], (ranks[4] + ranks[5]) / 2)
  }
}

function drawFileNumbers(pen, files, ranks, size) {
  pen.font = `${size}px sans-serif`
  pen.textAlign = 'center'
  pen.textBaseline = 'middle'
  // Counts from 1 at the left along the top, and in Chinese numerals from 1 at the right along the
  // bottom.
  for (const [index, x] of files.entries()) {
    pen.fillText(String(index + 1), x, ranks[0] - size)
    pen.fillText('九八七六五四三二一'[index], x, ranks.at(-1) + size)
  }
}

/** A lamp on one side, and darker corners. */
function drawLight(pen, depth, side) {
  const { width, height } = pen.canvas
  // The bright circle starts at the lamp and the outer one surrounds the middle of the board. The
  // colours between pass through full transparency, so that part keeps its look.
  const light = pen.createRadialGradient(
    width * side,
    height * 0.3,
    0,
    width / 2,
    height / 2,
    height * 0.8,
  )
  light.addColorStop(0, `rgba(255, 250, 235, ${depth / 2})`)
  light.addColorStop(0.4, 'rgba(0, 0, 0, 0)')
  light.addColorStop(1, `rgba(0, 0, 0, ${depth})`)
  pen.fillStyle = light
  pen.fillRect(0, 0, width, height)
}

function photograph(picture, blur, noise, random) {
  const pen = new OffscreenCanvas(picture.width, picture.height).getContext('2d')
  pen.filter = `blur(${blur}px)`
  pen.drawImage(picture, 0, 0)
  const image = pen.getImageData(0, 0, picture.width, picture.height)
  for (let i = 0; i < image.data.length; i += 4) {
    // Two draws added make small changes likelier than large ones: 0.9 and 0.7 with a noise of 10
    // add 6. All three channels change alike, so the grain is grey, and the pixel array clamps to
    // 0 and 255.
    const change = (random() + random() - 1) * noise
    for (const channel of [i, i + 1, i + 2]) image.data[channel] += change
  }
  pen.putImageData(image, 0, 0)
  return pen.canvas
}

/** The least squares. Pixels are counted by their middles. */
function evenEnds(lines, first, last) {
  // Fits evenly spaced lines through the real ones and answers the two ends. Lines at 10, 20 and
  // 33 have centre 21 and spacing 23 / 2 = 11.5, so the ends are 9.5 and 32.5. Taking off 0.5
  // gives 9 and 32, because the middle of pixel 9 lies at 9.5 on the canvas. A wider river is thus
  // spread over all ranks.
  const middle = (lines.length - 1) / 2
  const centre = lines.reduce((sum, place) => sum + place) / lines.length
  const weighted = lines.reduce((sum, place, i) => sum + (i - middle) * place, 0)
  const spacing = weighted / lines.reduce((sum, _, i) => sum + (i - middle) ** 2, 0)
  return { [first]: centre - middle * spacing - 0.5, [last]: centre + middle * spacing - 0.5 }
}
