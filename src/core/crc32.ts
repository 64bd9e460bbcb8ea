import { createBreather } from './longWork'

const REVERSED_POLYNOMIAL = 0xedb88320

const TABLE = Uint32Array.from({ length: 256 }, (_, index) => {
  let value = index
  for (let bit = 0; bit < 8; bit += 1) {
    value = value & 1 ? (value >>> 1) ^ REVERSED_POLYNOMIAL : value >>> 1
  }
  return value
})

const SLICE_BYTES = 1 << 18

/** The checksum that zip files and PNG images use, too. `before` is that of the bytes in front. */
export function crc32(bytes: Uint8Array, before = 0): number {
  let crc = ~before
  for (const byte of bytes) crc = TABLE[(crc ^ byte) & 0xff] ^ (crc >>> 8)
  return ~crc >>> 0
}

/** As `crc32`, but the page stays usable meanwhile. */
export async function crc32InTurns(bytes: Uint8Array): Promise<number> {
  const breathe = createBreather()
  let crc = 0
  for (let start = 0; start < bytes.length; start += SLICE_BYTES) {
    crc = crc32(bytes.subarray(start, start + SLICE_BYTES), crc)
    await breathe()
  }
  return crc
}
