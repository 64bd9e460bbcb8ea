import { describe, expect, it, vi } from 'vitest'
import { looksLikeUtf8, Utils } from './utils'

describe('text files', () => {
  it.each([
    ['nothing', [], true],
    ['plain lines', [0x41, 9, 13, 10], true],
    ['a form feed', [0x41, 12], false],
    ['Chinese in UTF-8', [...new TextEncoder().encode('炮二平五')], true],
    ['Chinese in GBK', [0xc5, 0xda, 0xb6, 0xfe], false],
    ['a sequence cut short', [0xe7, 0x82], false],
    ['an overlong form', [0xe0, 0x80, 0x80], false],
    ['a surrogate', [0xed, 0xa0, 0x80], false],
    ['four bytes', [...new TextEncoder().encode('😀')], true],
    ['a code beyond the last', [0xf4, 0x90, 0x80, 0x80], false],
  ])('tells UTF-8 by %s', (_, bytes, isUtf8) => {
    expect(looksLikeUtf8(Uint8Array.from(bytes))).toBe(isUtf8)
  })

  it('are read in their own encoding', async () => {
    vi.spyOn(console, 'log').mockReturnValue()
    const gbk = new Blob([Uint8Array.from([0xc5, 0xda, 0xb6, 0xfe])])
    expect(await Utils.readTextFile(gbk)).toBe('炮二')
    expect(await Utils.readTextFile(new Blob(['\uFEFF炮二']))).toBe('炮二')
    expect(await Utils.readTextFile(new Blob(['炮二\f马\x1a']))).toBe('炮二\f马\x1a')
  })
})

it('writes local times with two digits', () => {
  vi.useFakeTimers({ now: new Date(2026, 1, 3, 9, 5, 0) })
  expect(Utils.getTimeStr()).toBe('2026-02-03 09:05:00')
  vi.useRealTimers()
})
