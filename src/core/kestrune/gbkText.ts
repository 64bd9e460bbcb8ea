import { GBK2UTF8 } from './gbk'

/** Reads a text that may have been cut inside its last character. */
export function readGbkText(bytes: Uint8Array): string {
  return GBK2UTF8(cutGbk(bytes, bytes.length))
}

/** The longest beginning of at most so many bytes that ends with a whole character. */
export function cutGbk(bytes: Uint8Array, maxBytes: number): Uint8Array {
  const limit = Math.min(maxBytes, bytes.length)
  let end = 0
  for (let next = 0; next <= limit; next += bytes[next] > 0x80 ? 2 : 1) end = next
  return bytes.subarray(0, end)
}
