/*
 * Solves three small endings completely and checks the starting position's distance.
 */
import { expect, it } from 'vitest'
import { solveEnding } from './endingTable'

// The last row has no legal successors, so the solver's first round gives it 0.
it.each([
  ['a horse wins', '4k4/9/9/9/9/9/9/9/9/2NK5 w', 11],
  ['a pawn on the last rank draws', '2P6/4k4/9/9/9/9/9/9/9/3K5 w', undefined],
  ['a king without a move has lost', '3k5/9/3P5/9/9/9/9/9/9/4K4 b', 0],
])('knows that %s', (_, fen, distance) => {
  expect(solveEnding(fen)[0].distance).toBe(distance)
})
