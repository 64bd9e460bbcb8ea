/*
 * Checks how a page number is read from an address or from typed text, written back, and set among
 * its neighbours.
 */
import { expect, test } from 'vitest'
import { pageFromQuery, pageWindow, parsePageInput, withPageQuery } from './pages'

test('an address names a page, or it is the first', () => {
  // "0" and "-2" fail the lower bound, "x" and undefined parse to NaN, and the array becomes
  // "4,5", where parsing stops at the comma.
  const pages = ['3', '0', '-2', 'x', undefined, ['4', '5']].map((page) => pageFromQuery({ page }))
  expect(pages).toEqual([3, 1, 1, 1, 1, 4])
  expect(withPageQuery({ q: 'a', page: '3' }, 1)).toEqual({ q: 'a' })
  expect(withPageQuery({ q: 'a' }, 2)).toEqual({ q: 'a', page: '2' })
})

test.each([
  [2, 3, '1 2 3'],
  [4, 7, '1 2 3 4 5 6 7'],
  [4, 20, '1 2 3 4 5 gap 20'],
  [6, 20, '1 gap 5 6 7 gap 20'],
  [17, 20, '1 gap 16 17 18 19 20'],
])('page %i of %i stands among %s', (page, pages, shown) => {
  expect(pageWindow(page, pages).join(' ')).toBe(shown)
})

test('what is typed leads to a page that there is', () => {
  // Non-digits are stripped before the number is held between 1 and 20, so "7a" gives 7; "abc" and
  // "" leave no digit and give null.
  const typed = ['7a', '99', '0', 'abc', ''].map((text) => parsePageInput(text, 20))
  expect(typed).toEqual([7, 20, 1, null, null])
})
