/** Zero, white space, the mark of a text's end, and what begins a colour of a terminal. */
const TEXT_CODES = new Set([0, 9, 10, 11, 12, 13, 26, 27])

const BROKEN = /\ufffd/g

export function decodeText(bytes: Uint8Array): string {
  const encoding = encodingOf(bytes)
  const text = new TextDecoder(encoding).decode(bytes)
  if (encoding !== 'gbk' && encoding !== 'utf-8') return text
  const isWhole = text.search(BROKEN) < 0
  return isWhole && !(encoding === 'gbk' && holdsUtf8(bytes)) ? text : decodeLines(bytes, encoding)
}

/** No text in GBK has four Chinese characters of UTF-8 in a row. */
function holdsUtf8(bytes: Uint8Array): boolean {
  return /[\u4e00-\u9fff]{4}/.test(new TextDecoder().decode(bytes))
}

/** Of a text from any system: by its mark, or else the one that breaks fewer characters. Old programs write GBK. */
export function encodingOf(bytes: Uint8Array): string {
  const marked = markedEncoding(bytes)
  if (marked) return marked
  if (!isGbk(bytes)) return 'utf-8'
  return isBig5(bytes) ? 'big5' : 'gbk'
}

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

/** Enough of a text to tell. */
const TELLING_BYTES = 100_000

/**
 * Programs of Taiwan and Hong Kong write Big5. It begins its usual characters with few of the bytes that GBK uses, and
 * ends many of them with a byte that only rare ones have there.
 */
function isBig5(bytes: Uint8Array): boolean {
  const different = new Set<number>()
  let [characters, usual, rare] = [0, 0, 0]
  for (let at = 0; at < Math.min(bytes.length, TELLING_BYTES); at++) {
    const first = bytes[at]
    if (first <= 0x80) continue
    at += 1
    // Blanks, signs and wide digits tell nothing: they begin alike in both.
    if (first > 0xa0 && first < 0xa4) continue
    const second = bytes[at]
    characters += 1
    if (first > 0xa0 && first < 0xc7) usual += 1
    if (second < 0x40 || second >= 0x80) continue
    rare += 1
    different.add(first * 256 + second)
  }
  return different.size > 3 && rare >= 0.1 * characters && usual >= 0.85 * characters
}

const LINE_FEED = 10
const CARRIAGE_RETURN = 13

/** Records of several programs may have been joined to one file: there each line has an encoding of its own. */
function decodeLines(bytes: Uint8Array, usual: 'gbk' | 'utf-8'): string {
  const [utf8, gbk] = [new TextDecoder(), new TextDecoder('gbk')]
  const lineEnd = bytes.includes(LINE_FEED) ? LINE_FEED : CARRIAGE_RETURN
  const lines: string[] = []
  for (let start = 0, end = 0; start < bytes.length; start = end) {
    end = bytes.indexOf(lineEnd, start) + 1 || bytes.length
    const line = bytes.subarray(start, end)
    const text = utf8.decode(line)
    const isUtf8 = usual === 'gbk' ? SURE_UTF8.test(text) : !isSurelyGbk(line, text)
    lines.push(isUtf8 ? text : gbk.decode(line))
  }
  return lines.join('')
}

/** Its characters have three bytes or more: those of two are pairs of GBK as well. */
export const SURE_UTF8 = /^[\0-\x7f\u0800-\ufffc]*$/

/** Damaged UTF-8 has rarer bytes, and beside the broken characters whole ones or Latin letters. */
function isSurelyGbk(line: Uint8Array, asUtf8: string): boolean {
  const isUsual = line.every((byte) => byte < 0x80 || byte > 0xa0)
  const whole = count(asUtf8, /[\u0800-\ufffc]/g)
  return isUsual && count(asUtf8, BROKEN) > 1 + 4 * whole && !/[a-z][^\0-\x7f]/i.test(asUtf8)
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
