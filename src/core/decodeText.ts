/** Zero, white space, the mark of a text's end, and what begins a colour of a terminal. */
const TEXT_CODES = new Set([0, 9, 10, 11, 12, 13, 26, 27])

export function decodeText(bytes: Uint8Array): string {
  return new TextDecoder(encodingOf(bytes)).decode(bytes)
}

/** Of a text from any system: by its mark, or else the one that breaks fewer characters. Old programs write GBK. */
export function encodingOf(bytes: Uint8Array): string {
  return markedEncoding(bytes) ?? (isGbk(bytes) ? 'gbk' : 'utf-8')
}

const BROKEN = /\ufffd/g

/**
 * What UTF-8 seldom reads out of GBK: Latin letters with marks, Chinese, and Greek or Russian words. Single letters of
 * other scripts come from every third pair.
 */
const LIKELY = /[\u00c0-\u01b0\u1e00-\u206f\u3000-\u9fff\uff00-\uffee]|[\u0370-\u052f]{2}/g
const IN_LATIN_WORD = /[a-z][\u00c0-\u01b0\u1e00-\u1eff]|[\u00c0-\u01b0\u1e00-\u1eff][a-z]/gi

/** Most UTF-8 can be read as GBK, too, and then is full of rare characters. So a few broken ones don't decide. */
function isGbk(bytes: Uint8Array): boolean {
  const text = new TextDecoder().decode(bytes)
  const broken = count(text, BROKEN)
  if (broken === 0 || broken < count(text, LIKELY) + count(text, IN_LATIN_WORD)) return false
  return broken > count(new TextDecoder('gbk').decode(bytes), BROKEN)
}

/** Films, documents and programs are full of control codes. A text has hardly any. */
export function mayBeText(bytes: Uint8Array): boolean {
  if (markedEncoding(bytes)) return true
  const beginning = bytes.subarray(0, 1_000_000)
  const codes = beginning.filter((byte) => byte < 0x20 && !TEXT_CODES.has(byte))
  return codes.length * 50 <= beginning.length
}

function markedEncoding([first, second, third, fourth]: Uint8Array): string | null {
  if (first === 0xff && second === 0xfe) return 'utf-16le'
  if (first === 0xfe && second === 0xff) return 'utf-16be'
  // Some programs leave the mark out; Latin letters then have a zero beside each.
  if (first && second === 0 && fourth === 0) return 'utf-16le'
  return first === 0 && second && third === 0 && fourth ? 'utf-16be' : null
}

function count(text: string, pattern: RegExp): number {
  return text.match(pattern)?.length ?? 0
}
