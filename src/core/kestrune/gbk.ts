import { unitsToText } from './codeUnits'
import { FIRST_GBK_CODE, gbkCharset } from './gbkCharset'

const EURO = 0x20ac
const EURO_BYTE = 0x80

/** Reads GBK; a code without a character gives U+0000. */
export function GBK2UTF8(bytes: ArrayLike<number>): string {
  const { GBK2UTF8Charset } = gbkCharset()
  const units = new Uint16Array(bytes.length)
  let count = 0
  for (let at = 0; at < bytes.length; at++) {
    const byte = bytes[at]
    if (byte < EURO_BYTE) {
      units[count++] = byte
    } else if (byte === EURO_BYTE) {
      units[count++] = EURO
    } else {
      at += 1
      const trail = at < bytes.length ? bytes[at] : 0
      units[count++] = GBK2UTF8Charset[byte * 256 + trail - FIRST_GBK_CODE] ?? 0
    }
  }
  return unitsToText(units.subarray(0, count))
}

/** Writes GBK; half a surrogate pair and any other unit without a code give two zero bytes. */
export function iconv2GBK(text: string): Uint8Array<ArrayBuffer> {
  const { UTF82GBKCharset } = gbkCharset()
  const bytes = new Uint8Array(text.length * 2)
  let count = 0
  for (let at = 0; at < text.length; at++) {
    const unit = text.charCodeAt(at)
    if (unit < 0x80) {
      bytes[count++] = unit
    } else if (unit === EURO) {
      bytes[count++] = EURO_BYTE
    } else {
      const index = UTF82GBKCharset[unit]
      const code = index === undefined ? 0 : index + FIRST_GBK_CODE
      bytes[count++] = code >> 8
      bytes[count++] = code
    }
  }
  return bytes.slice(0, count)
}

/** Whether the bytes may be UTF-8. A stray following byte passes, and so does 0xFF. */
export function detectUTF8(bytes: ArrayLike<number>): boolean {
  let at = 0
  while (at < bytes.length) {
    const end = at + sequenceLength(bytes[at])
    for (at += 1; at < end; at++) {
      if (at >= bytes.length || (bytes[at] & 0xc0) !== 0x80) return false
    }
  }
  return true
}

export function UTF8(bytes: ArrayLike<number>): string {
  return new TextDecoder().decode(Uint8Array.from(bytes))
}

export function iconv2UTF8(bytes: ArrayLike<number>): string {
  return detectUTF8(bytes) ? UTF8(bytes) : GBK2UTF8(bytes)
}

function sequenceLength(lead: number): number {
  if (lead < 0xc0 || lead === 0xff) return 1
  if (lead < 0xe0) return 2
  return lead < 0xf0 ? 3 : 4
}
