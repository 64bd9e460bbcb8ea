/*
 * Checks which wording a failure shows the user, and which failures count as unanswered by the
 * server even when wrapped in a LibraryError.
 */
import { expect, test } from 'vitest'
import { type HttpFailure, HttpError } from '../httpRequest'
import { LibraryError, failureText, isUnanswered } from './libraryError'

test('people read only what was worded for them', () => {
  // The second error keeps its fallback in message only; its empty userMessage makes failureText
  // choose the general text.
  const failures = [
    new LibraryError('The list is full'),
    new LibraryError('', { fallback: 'request failed' }),
    new Error('x is undefined'),
  ]
  const texts = failures.map((error) => failureText(error, 'Operation failed'))
  expect(texts).toEqual(['The list is full', 'Operation failed', 'Operation failed'])
})

// Only statuses above 500 count as unanswered, while 200 does so through ERR_BODY.
test.each<[string, HttpFailure, number, boolean]>([
  ['a proxy whose server is away', 'ERR_STATUS', 502, true],
  ['a proxy with a sign of its own for that', 'ERR_STATUS', 522, true],
  ['the login page of a hotel’s network', 'ERR_BODY', 200, true],
  ['the server that has failed', 'ERR_STATUS', 500, false],
  ['the server that refuses', 'ERR_STATUS', 429, false],
])('knows whether %s has answered for the server', (_, code, status, isAway) => {
  const cause = new HttpError(code, '', { status, data: undefined })
  expect(isUnanswered(new LibraryError('', { cause }))).toBe(isAway)
})
