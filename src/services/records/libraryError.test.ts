import { expect, test } from 'vitest'
import { LibraryError, failureText } from './libraryError'

test('people read only what was worded for them', () => {
  const failures = [
    new LibraryError('The list is full'),
    new LibraryError('', { fallback: 'request failed' }),
    new Error('x is undefined'),
  ]
  const texts = failures.map((error) => failureText(error, 'Operation failed'))
  expect(texts).toEqual(['The list is full', 'Operation failed', 'Operation failed'])
})
