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

export const FIRST_GBK_CODE = 0x8140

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
