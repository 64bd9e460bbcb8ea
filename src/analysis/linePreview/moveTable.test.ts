/*
 * Checks that Black's opening move gets a turn of its own, and that Red's second move in a row
 * starts another.
 */
import { expect, test } from 'vitest'
import { buildMoveTable } from './moveTable'

test('a turn is a red move and its answer, also when black begins or a side moves twice', () => {
  expect(buildMoveTable(['black', 'red', 'black', 'red', 'red'])).toEqual([
    { number: 1, red: null, black: 0 },
    { number: 2, red: 1, black: 2 },
    { number: 3, red: 3, black: null },
    { number: 4, red: 4, black: null },
  ])
})
