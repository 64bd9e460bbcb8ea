import { expect, it } from 'vitest'
import { START_FEN, boardToFen, fenToBoard } from '@/core/board/position'
import { makeMoveByUci } from '@/core/board/moves'
import { stepList2nodeList } from '@/core/kestrune/notation/moveLists'
import { findBookMoves } from './openingBook'
import { openings } from './openings'

it.each(openings)('plays only legal moves in: $name', ({ moves }) => {
  const names = moves.split(' ')
  expect(stepList2nodeList(names)).toHaveLength(names.length + 1)
})

it('puts the best move of the side to move first', () => {
  const scores = findBookMoves(`${START_FEN} - - 0 1`).map(({ score }) => score)
  expect(scores.length).toBeGreaterThan(3)
  expect(scores).toEqual(scores.toSorted((a, b) => b - a))
})

it('knows an opening on the other wing too', () => {
  const after = (move: string) => boardToFen(makeMoveByUci(fenToBoard(START_FEN), move), 'b')
  const [right] = findBookMoves(after('h2e2'))
  const [left] = findBookMoves(after('b2e2'))
  expect([right.move, left.move]).toEqual(['h9g7', 'b9c7'])
})

it('knows nothing of other positions', () => {
  expect(findBookMoves('4k4/9/9/9/9/9/9/9/9/4K4 w')).toEqual([])
})
