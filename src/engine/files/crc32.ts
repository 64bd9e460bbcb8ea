import { createBreather } from '@/core/longWork'

const REVERSED_POLYNOMIAL = 0xedb88320

const TABLE = Uint32Array.from({ length: 256 }, (_, index) => {
  let value = index
  for (let bit = 0; bit < 8; bit += 1) {
    value = value & 1 ? (value >>> 1) ^ REVERSED_POLYNOMIAL : value >>> 1
  }
  return value
})

const SLICE_BYTES = 1 << 18

/** The checksum that zip files and PNG images use, too. For millions of bytes it needs a moment, and leaves the page usable. */
export async function crc32(bytes: Uint8Array): Promise<number> {
  const breathe = createBreather()
  let crc = 0xffffffff
  for (let start = 0; start < bytes.length; start += SLICE_BYTES) {
    for (const byte of bytes.subarray(start, start + SLICE_BYTES)) {
      crc = TABLE[(crc ^ byte) & 0xff] ^ (crc >>> 8)
    }
    await breathe()
  }
  return (crc ^ 0xffffffff) >>> 0
}
