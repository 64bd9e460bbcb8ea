import { unitsToText } from '../values'

const FIRST_GBK_CODE = 0x8140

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

/**
 * Reads a text that may have been cut inside its last character. Programs write zeros for emoji and
 * whatever else GBK lacks; these are left out.
 */
export function readGbkText(bytes: Uint8Array): string {
  return GBK2UTF8(cutGbk(bytes, bytes.length)).replaceAll('\0', '')
}

/** The longest beginning of at most so many bytes that ends with a whole character. */
export function cutGbk(bytes: Uint8Array, maxBytes: number): Uint8Array {
  const limit = Math.min(maxBytes, bytes.length)
  let end = 0
  for (let next = 0; next <= limit; next += bytes[next] > 0x80 ? 2 : 1) end = next
  return bytes.subarray(0, end)
}

const FIRST_LEAD = 0x81
const LAST_LEAD = 0xfe
const FIRST_TRAIL = 0x40
const LAST_TRAIL = 0xfe
const LINE_END = 0x0a

/** Both lists count the two-byte codes from 0x8140. What has no counterpart has no entry. */
interface GbkCharset {
  GBK2UTF8Charset: readonly (number | undefined)[]
  UTF82GBKCharset: readonly (number | undefined)[]
}

let charset: GbkCharset | undefined

/** Every platform can read GBK but none can write it: both lists come from one reading of all codes. */
export function gbkCharset(): GbkCharset {
  charset ??= buildCharset()
  return charset
}

function buildCharset(): GbkCharset {
  const codes = listCodes()
  const lines = codes.flatMap((code) => [code >> 8, code & 255, LINE_END])
  const characters = new TextDecoder('gbk').decode(Uint8Array.from(lines)).split('\n')

  const GBK2UTF8Charset: number[] = []
  const UTF82GBKCharset: number[] = []
  for (const [index, code] of codes.entries()) {
    const character = characters[index]
    if (character.length !== 1 || character === '\ufffd') continue
    GBK2UTF8Charset[code - FIRST_GBK_CODE] = character.charCodeAt(0)
    // Browsers read 0xA3A0 as the ideographic space too; other programs know it by 0xA1A1 alone.
    UTF82GBKCharset[character.charCodeAt(0)] ??= code - FIRST_GBK_CODE
  }
  return { GBK2UTF8Charset, UTF82GBKCharset }
}

/** Trail bytes leave out 0x7F. */
function listCodes(): number[] {
  const codes: number[] = []
  for (let lead = FIRST_LEAD; lead <= LAST_LEAD; lead++) {
    for (let trail = FIRST_TRAIL; trail <= LAST_TRAIL; trail++) {
      if (trail !== 0x7f) codes.push(lead * 256 + trail)
    }
  }
  return codes
}
