/** Zero, white space, the mark of a text's end, and what begins a colour of a terminal. */
const TEXT_CODES = new Set([0, 9, 10, 11, 12, 13, 26, 27])

/**
 * The text of a file from any system: by its mark, or else in the encoding that breaks fewer characters.
 * Old programs write GBK.
 */
export function decodeText(bytes: Uint8Array): string {
  const encoding = markedEncoding(bytes)
  if (encoding) return new TextDecoder(encoding).decode(bytes)
  const text = new TextDecoder().decode(bytes)
  const broken = count(text, /\ufffd/g)
  // Most pairs of UTF-8 bytes are characters of GBK too. Pairs of GBK pass for characters that no text here holds, but
  // seldom for Latin letters or for what takes three bytes.
  return broken > 0 && broken >= count(text, /[\u00c0-\u01b0\u0800-\ufffc]/g)
    ? new TextDecoder('gbk').decode(bytes)
    : text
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
