import { describe, expect, it, test } from 'vitest'
import { textBoard } from '../notation/diagram'
import { dateFormat, limit, stripTags, strpad, subhex } from '../values'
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

  it('keeps its later ranks in place when one is short or long', () => {
    expect(arrayToFen(fenToArray('4k3/9/rrrrrrrrrr/9/9/9/9/9/9/4K4 w'))).toBe(
      '4k4/9/rrrrrrrrr/9/9/9/9/9/9/4K4',
    )
  })

  it('counts a move when black has played', () => {
    const afterRed = fenMovePiece(defaultFen, 'h2e2')
    expect(afterRed).toBe('rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C2C4/9/RNBAKABNR b - - 0 1')
    expect(fenMovePiece(afterRed, 'h9g7')).toBe(
      'rnbakab1r/9/1c4nc1/p1p1p1p1p/9/9/P1P1P1P1P/1C2C4/9/RNBAKABNR w - - 0 2',
    )
  })

  it.each(['', 'h2', 'z9e2', 'h2e2'.toUpperCase()])('is left alone by the move "%s"', (move) => {
    expect(fenMovePiece(defaultFen, move)).toBe(defaultFen)
  })
})

test('boards and moves are mirrored together', () => {
  const lone = '4k4/9/9/9/9/9/9/9/9/3K5 w'
  expect(turnFen(lone)).toBe('4k4/9/9/9/9/9/9/9/9/5K3 w - - 0 1')
  expect(roundFen(lone)).toBe('5K3/9/9/9/9/9/9/9/9/4k4 w - - 0 1')
  expect(invertFen(`${lone} - - 0 7`)).toBe('4K4/9/9/9/9/9/9/9/9/3k5 b - - 0 7')
  expect([turnMove('h2e2'), flipMove('h2e2'), roundMove('h2e2')]).toEqual(['b2e2', 'h7e7', 'b7e7'])
})

test('the diagram shows pieces, river and palaces', () => {
  const lines = textBoard('4k4/9/9/9/9/4p4/9/9/9/3K5 b').split('\n')
  expect([0, 2, 3, 4, 11, 12, 20, 22].map((line) => lines[line])).toEqual([
    '黑方 走棋方',
    ' ┌─┬─┬─┬-[将]-┬─┬─┬─┐ ',
    ' │  │  │  │＼│／│  │  │  │ ',
    ' ├─┼─┼─┼─※─┼─┼─┼─┤ ',
    ' │    楚  河          汉  界    │ ',
    ' ├─┬─┬─┬-[卒]-┬─┬─┬─┤ ',
    ' └─┴─┴-(帅)-┴─┴─┴─┴─┘ ',
    '红方',
  ])
})

test('numbers and texts are read loosely', () => {
  expect([limit(undefined, 1), limit('x', 0, 10), limit(15, 0, 10), limit(null, 1, 9, 4)]).toEqual([
    1, 0, 10, 4,
  ])
  expect([strpad('ab', 5, '*'), strpad('ab', 5, '*', 'l'), strpad('abc', 2)]).toEqual([
    '*ab**',
    '***ab',
    'abc',
  ])
  expect(stripTags('<b>a</b> < b')).toBe('a < b')
  expect(subhex(Uint8Array.of(88, 81), 0, 2) + subhex(Uint8Array.of(88), 0, 2)).toBe('5851')
  expect(dateFormat('20210503') + dateFormat('2021')).toBe('2021-05-032021')
})
