/*
 * Checks the packed book against the list of openings and against its own promises: an answer at
 * each step of a line, moves sorted without repeats, and mirrored positions answered with mirrored
 * moves.
 */
import { expect, it } from 'vitest'
import { START_FEN, boardToFen, fenToBoard } from '@/core/board/position'
import { makeMoveByUci } from '@/core/board/moves'
import { stepList2nodeList } from '@/core/kestrune/notation/moveLists'
import { turnMove } from '@/core/kestrune/position/mirror'
import { book, type BookMove, findBookMoves } from './openingBook'
import { openings } from './openings'

/**
 * Red moves first, so an odd number of moves leaves Black to move.
 */
const after = (...moves: string[]) =>
  boardToFen(moves.reduce(makeMoveByUci, fenToBoard(START_FEN)), moves.length % 2 ? 'b' : 'w')

it.each(openings)('plays only legal moves in $name, and knows an answer at each', ({ moves }) => {
  const line = stepList2nodeList(moves.split(' ')).slice(1)
  expect(line).toHaveLength(moves.split(' ').length)
  // The positions before each move, from the start position on; the one after the last move is not
  // asked for.
  const positions = line.map((_, index) => after(...line.slice(0, index)))
  expect(positions.filter((fen) => findBookMoves(fen).length === 0)).toEqual([])
})

it('lists each move of a position once, the best one first', () => {
  const isInOrder = (moves: readonly BookMove[]) =>
    new Set(moves.map(({ move }) => move)).size === moves.length &&
    moves.every(({ score }, place) => place === 0 || score <= moves[place - 1].score)
  expect([...book].filter(([, moves]) => !isInOrder(moves))).toEqual([])
  // The counters at the end must not keep the start position from being found.
  expect(findBookMoves(`${START_FEN} - - 0 1`).length).toBeGreaterThan(3)
})

it('knows an opening on the other wing too', () => {
  const right = findBookMoves(after('h2e2', 'h9g7'))
  const left = findBookMoves(after('b2e2', 'b9c7'))
  expect(right.length).toBeGreaterThan(0)
  // Both lookups share one key, so the order and scores must agree too.
  expect(left).toEqual(right.map(({ move, score }) => ({ move: turnMove(move), score })))
})

it('knows nothing of other positions', () => {
  expect(findBookMoves('4k4/9/9/9/9/9/9/9/9/4K4 w')).toEqual([])
})
