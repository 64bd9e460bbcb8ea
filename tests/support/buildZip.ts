import { crc32, deflateRawSync } from 'node:zlib'

export interface ZipContent {
  /** Latin letters, or the bytes that a program of another system wrote. */
  name: string | number[]
  data?: Uint8Array | string
  method?: number
  flags?: number
  /** The unpacked size that the archive states, when it isn't the true one. */
  size?: number
  /** Fields of the directory, as programs add them. */
  extra?: Uint8Array
}

/** A zip archive field by field, so that a test can get each of them wrong. */
export function buildZip(files: readonly ZipContent[], disk = 0, count = files.length): Uint8Array {
  const locals: Buffer[] = []
  const directory: Buffer[] = []
  let offset = 0
  for (const { name, data = '', method = 8, flags = 0, size, extra = Buffer.of() } of files) {
    const nameBytes = Buffer.from(name)
    const content = Buffer.from(data)
    const packed = method === 8 ? deflateRawSync(content) : content
    const common = Buffer.concat([
      u16(20, flags, method, 0, 0),
      u32(crc32(content), packed.length, size ?? content.length),
      u16(nameBytes.length),
    ])
    const local = Buffer.concat([Buffer.from('PK\x03\x04'), common, u16(0), nameBytes, packed])
    locals.push(local)
    directory.push(
      Buffer.concat([Buffer.from('PK\x01\x02'), u16(20), common, u16(extra.length)]),
      Buffer.concat([u16(0, 0, 0, 0, 0), u32(offset), nameBytes, extra]),
    )
    offset += local.length
  }
  const central = Buffer.concat(directory)
  const comment = Buffer.from('a comment')
  const end = [
    Buffer.from('PK\x05\x06'),
    u16(disk, disk, count, count),
    u32(central.length, offset),
    u16(comment.length),
  ]
  return Buffer.concat([...locals, central, ...end, comment])
}

function u16(...values: number[]): Buffer {
  return Buffer.from(values.flatMap((value) => [value & 255, value >> 8]))
}

function u32(...values: number[]): Buffer {
  return Buffer.concat(values.map((value) => u16(value & 0xffff, value >>> 16)))
}
