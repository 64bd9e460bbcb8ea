/*
 * Checks which file numbers remain visible for a given position, marked square and piece width.
 * Results are compared as sets of characters, so the order of the labels doesn't matter.
 */
import { expect, it } from 'vitest'
import { fenToBoard } from '@/core/board/position'
import type { Point } from '@/core/types'
import { visibleFileLabels } from './fileLabels'

const START = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR'
/**
 * One knight has left file index 1 in the first row, another file index 7 in the last, which frees
 * '2' and '二'.
 */
const KNIGHTS_OUT = 'r1bakabnr/9/1cn4c1/p1p1p1p1p/9/9/P1P1P1P1P/1C4NC1/9/RNBAKAB1R'
const KNIGHT_SQUARE: Point = [1, 0]

it.each<[string, string, Point | null, number, string]>([
  ['nothing of a number under a piece', START, null, 50, ''],
  ['the numbers that pieces have left', KNIGHTS_OUT, null, 50, '二2'],
  ['nothing of a number under the mark of the last move', KNIGHTS_OUT, KNIGHT_SQUARE, 50, '二'],
  ['all numbers beside small pieces', START, null, 15, '1一2二3三4四5五6六7七8八9九'],
])('shows %s', (_, fen, marked, pieceWidth, shown) => {
  const labels = visibleFileLabels(fenToBoard(fen), marked, { gridHeight: 54, pieceWidth })
  expect(new Set(labels.map(({ text }) => text))).toEqual(new Set(shown))
})
