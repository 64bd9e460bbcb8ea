/*
 * Encodes PNG files by hand, with nothing but zlib. Both exported functions lay out the rows, each
 * led by a filter byte, compress them and leave the framing to `pngFile` and `chunk`. One writes
 * three bytes a pixel, the other a single palette index.
 */
import { crc32, deflateSync } from 'node:zlib'

const TRUE_COLOUR = 2
const PALETTE = 3

/** A material as a picture, `scale` pixels to a unit. Dither keeps soft gradients free of steps. */
export function materialPng(material, width, height, scale, random) {
  const columns = Math.round(width * scale)
  const rows = Math.round(height * scale)
  const lines = Buffer.alloc((columns * 3 + 1) * rows)
  let at = 0
  for (let row = 0; row < rows; row++) {
    // Skips the filter byte, which stays 0 for "no filter".
    at++
    for (let column = 0; column < columns; column++) {
      const dither = random()
      for (const channel of material(column / scale, row / scale)) {
        // With a dither of 0 to 1, a channel of 100.3 becomes 101 in about three pixels of ten and
        // 100 in the others.
        lines[at++] = Math.max(0, Math.min(255, Math.floor(channel + dither)))
      }
    }
  }
  return pngFile(columns, rows, TRUE_COLOUR, [['IDAT', deflateSync(lines)]])
}

/** @param {{ palette: number[][], indexes: Uint8Array }} picture */
export function palettePng(width, height, { palette, indexes }) {
  const lines = Buffer.alloc((width + 1) * height)
  for (let row = 0; row < height; row++) {
    lines.set(indexes.subarray(row * width, (row + 1) * width), row * (width + 1) + 1)
  }
  // The format wants the palette before the transparency, and both before the pixels.
  return pngFile(width, height, PALETTE, [
    ['PLTE', Buffer.from(palette.flatMap(([red, green, blue]) => [red, green, blue]))],
    ['tRNS', Buffer.from(palette.map(([, , , alpha]) => alpha))],
    ['IDAT', deflateSync(lines, { level: 9 })],
  ])
}

function pngFile(width, height, colourType, chunks) {
  const head = Buffer.alloc(13)
  head.writeUInt32BE(width, 0)
  head.writeUInt32BE(height, 4)
  head.set([8, colourType], 8)
  return Buffer.concat([
    Buffer.from([137, 80, 78, 71, 13, 10, 26, 10]),
    ...[['IHDR', head], ...chunks, ['IEND', Buffer.alloc(0)]].map(([type, data]) =>
      chunk(type, data),
    ),
  ])
}

function chunk(type, data) {
  const body = Buffer.concat([Buffer.from(type), data])
  const framed = Buffer.alloc(body.length + 8)
  // The length counts the data alone, while the checksum also covers the type.
  framed.writeUInt32BE(data.length, 0)
  body.copy(framed, 4)
  framed.writeUInt32BE(crc32(body), body.length + 4)
  return framed
}
