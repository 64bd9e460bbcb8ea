import { iconv2GBK } from './gbk'
import { gbkCharset } from './gbkCharset'

/** Writes a text for an XQF file: characters that GBK doesn't have become question marks. */
export function xqfGbkEncode(text: string): Uint8Array {
  const { UTF82GBKCharset } = gbkCharset()
  return iconv2GBK(
    text.replace(/[^\0-\x7f€]/gu, (character) => {
      const hasCode = UTF82GBKCharset[character.codePointAt(0) ?? 0] !== undefined
      return hasCode ? character : '?'
    }),
  )
}
