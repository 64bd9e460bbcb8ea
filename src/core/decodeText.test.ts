/*
 * Feeds `decodeText` bytes whose text is known and expects that text back, with no hint of the
 * encoding. The first samples are one text in several encodings; the later ones are short,
 * damaged, or mixed, where the guess is hardest.
 */
import { expect, it } from 'vitest'
import { decodeText } from './decodeText'
import { iconv2GBK } from './kestrune/binary/gbk'

const TEXT = '1. 炮二平五 马8进7\r\n2. 马二进三 {好}\x1a'
const utf8 = new TextEncoder().encode(TEXT)
const gbk = iconv2GBK(TEXT)
/**
 * One unit a character suffices because `TEXT` has no surrogate pairs. The bytes take the
 * machine's order, so low byte first is assumed.
 */
const utf16 = Uint8Array.from(
  new Uint8Array(Uint16Array.from(TEXT, (unit) => unit.charCodeAt(0)).buffer),
)
/**
 * `index ^ 1` swaps neighbours: 0 with 1, 2 with 3.
 */
const swapped = utf16.map((_, index) => utf16[index ^ 1])
const marked = (mark: number[], bytes: Uint8Array) => Uint8Array.from([...mark, ...bytes])

it.each([
  ['UTF-8', utf8],
  ['UTF-8 with a mark', marked([0xef, 0xbb, 0xbf], utf8)],
  ['GBK', gbk],
  ['UTF-16', marked([0xff, 0xfe], utf16)],
  ['UTF-16 in the other order', marked([0xfe, 0xff], swapped)],
  ['UTF-16 without a mark', utf16],
])('reads %s', (_, bytes) => {
  expect(decodeText(bytes)).toBe(TEXT)
})

it.each([
  ['UTF-8', utf8],
  ['GBK', gbk],
])('loses one character of %s to a byte that is missing', (_, bytes) => {
  // This byte lies inside 好: its second in UTF-8, its first in GBK.
  const at = bytes.length - 4
  expect(decodeText(Uint8Array.from([...bytes.slice(0, at), ...bytes.slice(at + 1)]))).toContain(
    '2. 马二进三',
  )
})

it.each(['变化', '走黑方', '前后翻看', '谢岿', '田欢木', '黄邦画', '許銀川', '陈孝堃', '徐超.pgn'])(
  'reads the short name %s in GBK',
  (name) => {
    expect(decodeText(iconv2GBK(name))).toBe(name)
  },
)

it.each([
  ['Đỏ đi trước, Đen thắng ở', -1],
  ['Trần Văn Ninh', 4],
  ['Партия 1: Иванов', 9],
  ['Łukasz Wiśniewski', 1],
])('keeps the letters of %s when a byte is missing', (text, at) => {
  const bytes = [...new TextEncoder().encode(text)]
  // Each cut hits the last byte of a letter: index 4 is the third byte of ầ, and -1 the end of the
  // text.
  bytes.splice(at, 1)
  expect(decodeText(Uint8Array.from(bytes))).not.toMatch(/\p{Script=Han}/u)
})

it('reads the characters of Taiwan and Hong Kong', () => {
  // `TextEncoder` writes UTF-8 alone, so the Big5 bytes are spelled out.
  const big5 = Buffer.from('b35cbbc8a47420acb6a447a5ada4ad20b0a838b6693720b0a8a447b669a454', 'hex')
  expect(decodeText(big5)).toBe('許銀川 炮二平五 馬8進7 馬二進三')
})

it.each([
  '刘璟 王珺 李瑮 陈犇 吴玥 黄瑀',
  '許銀川 紅勝 呂欽 約戰 純熟 簡練',
  `王珺　先胜　李瑀　（祎、玥）${'　　１．炮二平五　马８进７　'.repeat(9)}`,
])('takes rare characters in GBK for no Big5: %s', (text) => {
  // The wide blanks and digits of the third text count neither for nor against Big5.
  expect(decodeText(iconv2GBK(text))).toBe(text)
})

it('reads each line of a file that was joined from files in two encodings', () => {
  const records = ['许银川', '吕钦', '赵国荣'].map(
    (name) => `[Red "${name}"]\n1. 炮二平五 {好棋}\n`,
  )
  const [first, second, third] = records
  const text = records.join('')
  const encode = (record: string) => new TextEncoder().encode(record)
  const joined = [
    [iconv2GBK(first), encode(second), iconv2GBK(third)],
    [encode(first), iconv2GBK(second), encode(third)],
  ]
  // The encoding in the majority differs between the two files, so neither can win for the whole
  // text.
  for (const parts of joined) expect(decodeText(Buffer.concat(parts))).toBe(text)
})
