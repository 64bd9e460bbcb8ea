/*
 * Checks the GBK reader and writer against known bytes and against each other, then the guess
 * between GBK and UTF-8 and the cutting between characters.
 */
import { expect, it } from 'vitest'
import { cutGbk, detectUTF8, GBK2UTF8, iconv2GBK, iconv2UTF8, readGbkText } from './gbk'

it.each([
  ['A€丂', [0x41, 0x80, 0x81, 0x40]],
  ['中局，１\u3000', [0xd6, 0xd0, 0xbe, 0xd6, 0xa3, 0xac, 0xa3, 0xb1, 0xa1, 0xa1]],
])('reads and writes %s', (text, bytes) => {
  expect(GBK2UTF8(bytes)).toBe(text)
  expect([...iconv2GBK(text)]).toEqual(bytes)
})

it('writes back every character that it reads', () => {
  for (let lead = 0x81; lead < 0xff; lead++) {
    for (let trail = 0x40; trail < 0xff; trail++) {
      const text = GBK2UTF8([lead, trail])
      // Pairs without a character, such as those with trail 0x7F, read as U+0000 and are skipped.
      // Text is compared, not bytes: two codes can read as one character, and only the first is
      // written back.
      if (text !== '\0') expect(GBK2UTF8(iconv2GBK(text))).toBe(text)
    }
  }
})

it('stands in zeros for what has no counterpart', () => {
  expect([...iconv2GBK('😀')]).toEqual([0, 0, 0, 0])
  expect(GBK2UTF8([0x41, 0xc4])).toBe('A\0')
  expect(GBK2UTF8([0x81, 0x20, 0xff, 0xff, 0x42])).toBe('\0\0B')
})

it('leaves out of a file’s text the zeros that stand for emoji', () => {
  expect(readGbkText(Uint8Array.from([0x41, 0, 0, 0, 0, 0xd6, 0xd0]))).toBe('A中')
})

it('tells GBK from UTF-8', () => {
  expect(iconv2UTF8([0xc4, 0xe3])).toBe('你')
  expect(iconv2UTF8([0xe4, 0xbd, 0xa0])).toBe('你')
  expect([[], [0x41, 0xff, 0x80], [0xe4, 0xbd]].map(detectUTF8)).toEqual([true, true, false])
})

it('cuts between characters', () => {
  const bytes = iconv2GBK('a中b')
  // Limit 2 falls inside 中, so only the a is kept.
  expect([0, 1, 2, 3, 4, 9].map((limit) => cutGbk(bytes, limit).length)).toEqual([0, 1, 1, 3, 4, 4])
})
