/*
 * Checks by small examples how the helpers take missing, unreadable and out-of-range input.
 */
import { expect, test } from 'vitest'
import { dateFormat, limit, stripTags, strpad, subhex } from './values'

test('numbers and texts are read loosely', () => {
  expect([limit(undefined, 1), limit('x', 0, 10), limit(15, 0, 10), limit(null, 1, 9, 4)]).toEqual([
    1, 0, 10, 4,
  ])
  expect([strpad('ab', 5, '*'), strpad('ab', 5, '*', 'l'), strpad('abc', 2)]).toEqual([
    '*ab**',
    '***ab',
    'abc',
  ])
  expect(stripTags('<b>a</b> < b')).toBe('a < b')
  // The second call asks for two bytes of one and so adds nothing.
  expect(subhex(Uint8Array.of(88, 81), 0, 2) + subhex(Uint8Array.of(88), 0, 2)).toBe('5851')
  expect(dateFormat('20210503') + dateFormat('2021')).toBe('2021-05-032021')
})
