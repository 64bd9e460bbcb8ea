/*
 * Checks how free text becomes a file name, which title a game gets when its own is unusable, and
 * how clashing names are numbered.
 */
import { expect, test } from 'vitest'
import { exportTitle, numberedFileName, sanitizeFileName, uniqueFileName } from './exportNames'

// In "../.." the slash becomes "_" and the dots at the end then fall away. The limit of 80 counts
// code points, so a character of two UTF-16 units isn't cut in half.
test.each([
  ['a/b:c', 'a_b_c'],
  ['../..', '.._'],
  ['  two\n\tlines . .', 'two lines'],
  ['con', 'con_'],
  ['LPT1.old', 'LPT1.old_'],
  ['console', 'console'],
  ['???', ''],
  ['马'.repeat(79) + '. rest', '马'.repeat(79)],
  ['𠀀'.repeat(100), '𠀀'.repeat(80)],
])('%j becomes the name %j', (text, name) => {
  expect(sanitizeFileName(text)).toBe(name)
})

test('a game without a title is named after its players, or not at all', () => {
  const texts = { untitled: 'Untitled', versus: (red: string, black: string) => `${red}/${black}` }
  const players = { red_player: 'Hu', black_player: 'Xu' }
  expect(exportTitle({ ...players, title: '?' }, texts)).toBe('Hu_Xu')
  expect(exportTitle({ ...players, title: '', black_player: ' ' }, texts)).toBe('Untitled')
})

// "ENDS" finds both "ends" and "ends (2)" taken and gets 3. The number goes before the extension.
test('names in one folder differ in more than letter case', () => {
  const used = new Set<string>()
  const names = ['Ends', 'ends', 'ENDS', 'a.xqf', 'A.xqf'].map((name) => uniqueFileName(name, used))
  expect(names).toEqual(['Ends', 'ends (2)', 'ENDS (3)', 'a.xqf', 'A (2).xqf'])
  expect(numberedFileName(0, 100, 'a', 'xqf')).toBe('001 a.xqf')
})
