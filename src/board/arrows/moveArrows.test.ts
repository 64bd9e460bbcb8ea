/*
 * Checks the pure parts of the arrows with exact values: which engine lines share an arrow and how
 * it is labelled, how narrow heads become where arrows meet, and the path text of an outline. No
 * canvas is needed.
 */
import { describe, expect, it } from 'vitest'
import type { MoveCord } from '@/core/types'
import { arrowOutlinePath, groupHintArrows, headAnglesByDestination } from './moveArrows'

const CANNON: MoveCord = [
  [1, 7],
  [4, 7],
]
const HORSE: MoveCord = [
  [1, 9],
  [2, 7],
]

describe('arrows of moves', () => {
  it.each<[Record<string, MoveCord>, string[]]>([
    [{ 1: CANNON, 2: CANNON }, ['1·2']],
    [{ 1: CANNON, 2: CANNON, 3: CANNON }, ['1–3']],
    [{ 1: CANNON, 3: CANNON }, ['1·3']],
    [{ 4: CANNON, 3: CANNON, 1: CANNON }, ['1·3·4']],
    [{ 10: CANNON, 9: CANNON, 2: HORSE, 8: CANNON }, ['2', '8–10']],
  ])('joins lines that begin alike: %o', (hints, texts) => {
    expect(groupHintArrows(hints).map(({ text }) => text)).toEqual(texts)
  })

  // Each further origin takes 8 degrees off 50, and a repeated origin counts once. Five origins
  // would give 50 - 32 = 18, which is raised to the minimum of 30.
  it('narrows heads by the squares that they come from', () => {
    const to: MoveCord[1] = [4, 4]
    const from = (x: number): MoveCord => [[x, 0], to]
    const angle = (...moves: MoveCord[]) => headAnglesByDestination(moves).get('4,4')
    expect(angle(from(0))).toBe(50)
    expect(angle(from(0), from(0))).toBe(50)
    expect(angle(from(0), from(1))).toBe(42)
    expect(angle(from(0), from(1), from(2), from(3), from(5))).toBe(30)
  })

  // Head size 20 gives a head 21 long; at 90 degrees it is also 21 wide on either side, hence 31
  // and -11 around x = 10.
  it('turns the outline with the arrow', () => {
    expect(arrowOutlinePath(10, 10, 10, 110, 20, 90)).toEqual({
      d: 'M 13.2 10 L 13.2 89 L 31 89 L 10 110 L -11 89 L 6.8 89 L 6.8 10 A 3.2 3.2 0 0 1 13.2 10 Z',
      strokeWidth: 1.6,
    })
    expect(arrowOutlinePath(5, 5, 5, 5)).toBeNull()
  })
})
