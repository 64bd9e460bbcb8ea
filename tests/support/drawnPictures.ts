import { crc32, deflateSync } from 'node:zlib'

/** Red, green, blue and opacity, 0 to 255 each. */
export type Colour = readonly [red: number, green: number, blue: number, alpha: number]

/** A picture that a test draws point by point. */
export interface DrawnPicture {
  width: number
  height: number
  colourAt: (x: number, y: number) => Colour
}

/** As old programs save pictures: without opacity, the lowest row first. */
export function toBmp({ width, height, colourAt }: DrawnPicture): Buffer {
  const rowSize = Math.ceil((width * 3) / 4) * 4
  const file = Buffer.alloc(54 + rowSize * height)
  file.write('BM')
  file.writeUInt32LE(file.length, 2)
  file.writeUInt32LE(54, 10)
  file.writeUInt32LE(40, 14)
  file.writeInt32LE(width, 18)
  file.writeInt32LE(height, 22)
  file.writeUInt16LE(1, 26)
  file.writeUInt16LE(24, 28)
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const [red, green, blue] = colourAt(x, y)
      file.set([blue, green, red], 54 + (height - 1 - y) * rowSize + x * 3)
    }
  }
  return file
}

export function toPng({ width, height, colourAt }: DrawnPicture): Buffer {
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  header.set([8, 6], 8)
  // In front of each row stands how it is filtered: not at all.
  const rowSize = 1 + width * 4
  const rows = Buffer.alloc(rowSize * height)
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) rows.set(colourAt(x, y), y * rowSize + 1 + x * 4)
  }
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    pngChunk('IHDR', header),
    pngChunk('IDAT', deflateSync(rows)),
    pngChunk('IEND', Buffer.alloc(0)),
  ])
}

function pngChunk(type: string, data: Buffer): Buffer {
  const content = Buffer.concat([Buffer.from(type), data])
  const size = Buffer.alloc(4)
  const sum = Buffer.alloc(4)
  size.writeUInt32BE(data.length)
  sum.writeUInt32BE(crc32(content))
  return Buffer.concat([size, content, sum])
}
