import { expect, it } from 'vitest'
import { compareSides } from './compareSides'
import { KINDS } from './pieceNetwork'

const RED = 'KAABBRRNNCCPP'
const BLACK = 'kaabbrrnnccpp'

/** Each piece as a network sees it that is nearly sure of its side, but for the first chariot, which is Red's. */
const chances = [...RED, ...BLACK].map((piece, square) => {
  const isDoubtful = square === RED.indexOf('R')
  return Float32Array.from(KINDS, (kind) => {
    if (kind === piece) return isDoubtful ? 0.3 : 0.9
    return kind.toLowerCase() === piece.toLowerCase() ? (isDoubtful ? 0.7 : 0.1) : 0
  })
})
const looksWith = (red: number, black: number) =>
  [...RED, ...BLACK].map((_, square) => [3, square < RED.length ? red : black])
const read = (chance: Float32Array) => KINDS[chance.indexOf(Math.max(...chance))]

it.each([
  ['gives a piece to the side that it looks like', looksWith(12, 10), 'R'],
  ['leaves it where all look alike', looksWith(12, 12), 'r'],
])('%s', (_, looks, chariot) => {
  const found = compareSides(chances, (square) => looks[square])
    .map(read)
    .join('')
  expect(found).toBe(RED.replace('R', chariot) + BLACK)
})
