/*
 * Turns a king's picture into that of a face-down piece by repainting its pixels. A picture not
 * met before is read at a limited size, its disc is located, and the colours of face and character
 * are measured before anything is overwritten, since the painting changes the same array. The
 * result goes onto a new canvas and is remembered for that king. If there is no usable king or its
 * pixels can't be read, a plain disc is drawn instead; if no face is found, the king itself is the
 * answer.
 */
import { luma } from '@/core/luma'
import { clamp } from '@/core/numbers'
import { type Picture, type Pixels, pictureSize, readPixels } from './imagePixels'
import type { Rgb } from './oklab'
import { DEFAULT_PIECE_DISC, type PieceDisc, detectPieceDisc } from './pieceDisc'

/** Red or black, as the names of piece pictures begin. */
export type PieceSide = 'w' | 'b'

/**
 * In pixels of the picture being worked on, while a `PieceDisc` is in fractions of its side.
 */
interface Disc {
  x: number
  y: number
  r: number
}

const MAX_SIDE = 256
const DRAWN_SIDE = 96
/**
 * Keeps shadows and soft edges out of the measured colours.
 */
const MIN_ALPHA = 200
/** Pixels of the face differ less from each other; strokes of the character differ more from the face. */
const FACE_DISTANCE = 60
const INK_DISTANCE = 55
/**
 * For a king on which no pixel stands out from the face.
 */
const DEFAULT_INK: Readonly<Record<PieceSide, Rgb>> = { w: [196, 56, 40], b: [51, 51, 51] }

/**
 * Weak keys let a king's entry go once nothing else holds the picture. The side is not part of the
 * key.
 */
const made = new WeakMap<Picture, Picture>()

/**
 * The picture of a face-down piece, for skins without one: the side's king with its character painted
 * over by the colour of the face, and a ring in its place.
 */
export function coveredPieceImage(side: PieceSide, king: Picture | null | undefined): Picture {
  // A fallback is remembered as well, so a king whose pixels could not be read is not tried again.
  // Without a king, each call draws a new disc.
  const covered = (king && made.get(king)) ?? coverKing(side, king)
  if (king) made.set(king, covered)
  return covered
}

function coverKing(side: PieceSide, king: Picture | null | undefined): Picture {
  const width = king ? pictureSize(king).width : 0
  // A placeholder has one pixel.
  if (!king || width <= 1) return drawDisc(side)

  // The width serves for both sides because `forEachPixel` walks a square.
  const size = Math.min(MAX_SIDE, width)
  try {
    const pixels = readPixels(king, { width: size, height: size })
    return paintOver(pixels, side) ? canvasOf(pixels) : king
  } catch {
    // Reading throws when the picture comes from another origin without its permission.
    return drawDisc(side)
  }
}

/** Answers false when the picture shows no face. */
function paintOver({ data, width, height }: Pixels, side: PieceSide): boolean {
  const disc = placeDisc(detectPieceDisc(data, width, height) ?? DEFAULT_PIECE_DISC, width)
  const face = faceColour(data, width, disc)
  if (!face) return false

  const ring = ringColour(face, inkColour(data, width, disc, face) ?? DEFAULT_INK[side])
  // For a disc of radius 44 the face is painted out to 35.2, and the ring lies at 27.28 with a
  // width of 2.2.
  const faceRadius = 0.8 * disc.r
  const ringRadius = 0.62 * disc.r
  const halfRing = ringWidth(disc.r) / 2
  forEachPixel(width, disc, (pixel, distance) => {
    if (distance > faceRadius + 1.5) return
    // The face goes on before the ring, which it would otherwise cover. Its edge fades over 1.5
    // pixels: full at 0.75 inside the radius, half on it, nothing at 0.75 outside.
    blend(data, pixel, face, clamp((faceRadius + 0.75 - distance) / 1.5, 0, 1))
    const inRing = (halfRing + 0.5 - Math.abs(distance - ringRadius)) * 0.9
    blend(data, pixel, ring, clamp(inRing, 0, 1))
  })
  return true
}

/** Measured between the character and the rim, where the face is bare. */
function faceColour(rgba: Uint8ClampedArray, width: number, disc: Disc): Rgb | null {
  const band: Rgb[] = []
  forEachPixel(width, disc, (pixel, distance) => {
    if (distance < 0.7 * disc.r || distance > 0.8 * disc.r) return
    if (rgba[pixel + 3] >= MIN_ALPHA) band.push(colourAt(rgba, pixel))
  })
  if (band.length === 0) return null

  // The first median may be pulled aside by strokes or dirt in the band, so a second one is taken
  // from the pixels near it. Medians are made channel by channel, so the first can be a colour
  // that no pixel is near; then it stands.
  const first = medianColour(band)
  const alike = band.filter((colour) => distanceOf(colour, first) <= FACE_DISTANCE)
  return alike.length > 0 ? medianColour(alike) : first
}

/**
 * The mean of the opaque pixels in the inner 0.6 of the disc that differ clearly from the face, or
 * null if there are none.
 */
function inkColour(rgba: Uint8ClampedArray, width: number, disc: Disc, face: Rgb): Rgb | null {
  const total: Rgb = [0, 0, 0]
  let count = 0
  forEachPixel(width, disc, (pixel, distance) => {
    if (distance > 0.6 * disc.r || rgba[pixel + 3] < MIN_ALPHA) return
    const colour = colourAt(rgba, pixel)
    if (distanceOf(colour, face) < INK_DISTANCE) return
    count++
    for (const channel of [0, 1, 2]) total[channel] += colour[channel]
  })
  return count > 0 ? mapColour(total, (sum) => sum / count) : null
}

/**
 * Darkens a light face or lightens a dark one, then mixes in 60% of the ink. Face 230, 200, 150
 * gives 126.5, 100, 67.5, and with ink 180, 20, 20 the ring becomes 158.6, 52, 39.
 */
function ringColour(face: Rgb, ink: Rgb): Rgb {
  const [red, green, blue] = face
  const isLight = luma(red, green, blue) > 128
  const contrast: Rgb = isLight
    ? [red * 0.55, green * 0.5, blue * 0.45]
    : mapColour(face, (channel) => channel + (255 - channel) * 0.55)
  return mapColour(contrast, (channel, i) => 0.4 * channel + 0.6 * ink[i])
}

function drawDisc(side: PieceSide): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = DRAWN_SIDE
  canvas.height = DRAWN_SIDE
  const pen = canvas.getContext('2d')
  // Callers get a picture in any case, if only an empty one.
  if (!pen) return canvas

  const { x, y, r } = placeDisc(DEFAULT_PIECE_DISC, DRAWN_SIDE)
  const wood = pen.createRadialGradient(x - 0.3 * r, y - 0.35 * r, 0.1 * r, x, y, r)
  wood.addColorStop(0, '#efd3a2')
  wood.addColorStop(1, '#a87c4e')
  pen.fillStyle = wood
  pen.beginPath()
  pen.arc(x, y, r, 0, 2 * Math.PI)
  pen.fill()
  pen.strokeStyle = side === 'w' ? '#c43828' : '#333'
  pen.lineWidth = ringWidth(r)
  pen.beginPath()
  pen.arc(x, y, 0.74 * r, 0, 2 * Math.PI)
  pen.stroke()
  return canvas
}

function canvasOf({ data, width, height }: Pixels): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  canvas.getContext('2d')?.putImageData(new ImageData(data, width, height), 0, 0)
  return canvas
}

/**
 * `dx` and `dy` count from the middle of the picture: with both at 0 and `r` at 0.44, a side of
 * 100 gives a centre of 50, 50 and a radius of 44.
 */
function placeDisc({ r, dx, dy }: PieceDisc, size: number): Disc {
  return { x: (0.5 + dx) * size, y: (0.5 + dy) * size, r: r * size }
}

/**
 * Below a radius of 30 the lower limit holds, so that the ring doesn't vanish in small pictures.
 */
function ringWidth(radius: number): number {
  return Math.max(1.5, 0.05 * radius)
}

/** Visits a square picture with each pixel's place in the data and its distance from the disc's centre. */
function forEachPixel(
  size: number,
  { x, y }: Disc,
  visit: (pixel: number, distance: number) => void,
): void {
  for (let row = 0; row < size; row++) {
    for (let column = 0; column < size; column++) {
      // Four bytes make a pixel, and half a pixel is added to measure from its middle.
      visit((row * size + column) * 4, Math.hypot(column + 0.5 - x, row + 0.5 - y))
    }
  }
}

/**
 * Alpha is left alone, so the piece keeps its outline and transparency.
 */
function blend(rgba: Uint8ClampedArray, pixel: number, colour: Rgb, weight: number): void {
  for (const channel of [0, 1, 2]) {
    rgba[pixel + channel] += (colour[channel] - rgba[pixel + channel]) * weight
  }
}

function colourAt(rgba: Uint8ClampedArray, pixel: number): Rgb {
  return [rgba[pixel], rgba[pixel + 1], rgba[pixel + 2]]
}

function distanceOf(a: Rgb, b: Rgb): number {
  return Math.hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2])
}

/**
 * Needs at least one colour. Of an even number the upper of the two middle values counts.
 */
function medianColour(colours: Rgb[]): Rgb {
  return mapColour(colours[0], (_, channel) => {
    const sorted = colours.map((colour) => colour[channel]).toSorted((a, b) => a - b)
    return sorted[sorted.length >> 1]
  })
}

function mapColour(
  [red, green, blue]: Rgb,
  change: (value: number, channel: number) => number,
): Rgb {
  return [change(red, 0), change(green, 1), change(blue, 2)]
}
