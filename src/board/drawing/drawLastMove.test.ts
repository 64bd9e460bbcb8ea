/*
 * Checks `arrowEnd` at distances 0, 30 and 50: no arrow up to the gap of 30, a shortened one
 * beyond.
 */
import { expect, it } from 'vitest'
import { arrowEnd } from './drawLastMove'

it.each([
  ['a piece that has not moved yet', { x: 100, y: 100 }, null],
  ['a piece that has just set out', { x: 118, y: 124 }, null],
  ['a piece on its way', { x: 130, y: 140 }, { x: 112, y: 116 }],
])('the arrow of the last move never points backwards: %s', (_, piece, end) => {
  expect(arrowEnd({ x: 100, y: 100 }, piece)).toEqual(end)
})
