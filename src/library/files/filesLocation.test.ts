/*
 * Checks the containment of folders, written as "root:path", and the reading of a place from query
 * values together with the steps up from it.
 */
import { expect, it } from 'vitest'
import { filesLocationOf, isAncestorFolder, parentFilesLocation } from './filesLocation'

it.each([
  ['', 'root:a', true],
  ['root:', 'root:a', true],
  ['root:a', 'root:a/b', true],
  ['root:a', 'root:ab', false],
  ['root:a', 'root:a', false],
  ['other:', 'root:a', false],
  ['', '', false],
])('%j contains %j: %s', (outer, inner, isInside) => {
  // An empty text gives an empty root, which stands for the list of all folders; "root:" gives a
  // root with an empty path, the whole opened folder.
  const [a, b] = [outer, inner].map((text) => {
    const [root, path = ''] = text.split(':')
    return { root, path }
  })
  expect(isAncestorFolder(a, b)).toBe(isInside)
})

it('reads a place from an address, and finds the way up', () => {
  const place = filesLocationOf({ root: 'r', path: 'a/b', page: '3' })
  expect(place).toEqual({ root: 'r', path: 'a/b', page: 3 })
  // Without a root, the path and the page are dropped too.
  expect(filesLocationOf({ path: 'a', page: '3' })).toEqual({ root: '', path: '', page: 1 })
  const up = parentFilesLocation(place)
  expect(up).toEqual({ root: 'r', path: 'a' })
  expect(parentFilesLocation(parentFilesLocation(up))).toEqual({ root: '', path: '' })
})
