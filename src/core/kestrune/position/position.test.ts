/*
 * Checks position texts through conversion, single moves and mirroring, mostly by comparing whole
 * texts.
 */
import { describe, expect, it, test } from 'vitest'
import { flipMove, invertFen, roundFen, roundMove, turnFen, turnMove } from './mirror'
import {
  arrayToFen,
  defaultFen,
  fenMovePiece,
  fenToArray,
  fenToSituation,
  situation,
  situationToFen,
} from './position'

describe('a position text', () => {
  it('survives its two other forms', () => {
    expect(fenToSituation(defaultFen)).toEqual(situation)
    expect(situationToFen(situation)).toBe(defaultFen)
    expect(arrayToFen(fenToArray('rheakaehr/9/9/9/9/9/9/9/9/RHEAKAEHR w'))).toBe(
      'rnbakabnr/9/9/9/9/9/9/9/9/RNBAKABNR',
    )
  })

  // The first rank describes eight squares and the third ten; both come out as nine, and the king
  // on the last rank keeps its file.
  it('keeps its later ranks in place when one is short or long', () => {
    expect(arrayToFen(fenToArray('4k3/9/rrrrrrrrrr/9/9/9/9/9/9/4K4 w'))).toBe(
      '4k4/9/rrrrrrrrr/9/9/9/9/9/9/4K4',
    )
  })

  // The number stays 1 after red's move and becomes 2 once black has answered.
  it('counts a move when black has played', () => {
    const afterRed = fenMovePiece(defaultFen, 'h2e2')
    expect(afterRed).toBe('rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C2C4/9/RNBAKABNR b - - 0 1')
    expect(fenMovePiece(afterRed, 'h9g7')).toBe(
      'rnbakab1r/9/1c4nc1/p1p1p1p1p/9/9/P1P1P1P1P/1C2C4/9/RNBAKABNR w - - 0 2',
    )
  })

  // Square names are in lower case, so H2E2 names none.
  it.each(['', 'h2', 'z9e2', 'h2e2'.toUpperCase()])('is left alone by the move "%s"', (move) => {
    expect(fenMovePiece(defaultFen, move)).toBe(defaultFen)
  })
})

// The text without counters gains the usual ones, while a given move number 7 is kept.
test('boards and moves are mirrored together', () => {
  const lone = '4k4/9/9/9/9/9/9/9/9/3K5 w'
  expect(turnFen(lone)).toBe('4k4/9/9/9/9/9/9/9/9/5K3 w - - 0 1')
  expect(roundFen(lone)).toBe('5K3/9/9/9/9/9/9/9/9/4k4 w - - 0 1')
  expect(invertFen(`${lone} - - 0 7`)).toBe('4K4/9/9/9/9/9/9/9/9/3k5 b - - 0 7')
  expect([turnMove('h2e2'), flipMove('h2e2'), roundMove('h2e2')]).toEqual(['b2e2', 'h7e7', 'b7e7'])
})
