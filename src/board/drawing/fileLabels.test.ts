import { expect, it } from 'vitest'
import { fenToBoard } from '@/core/board/position'
import { visibleFileLabels } from './fileLabels'

const START = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR'
const KNIGHTS_OUT = 'r1bakabnr/9/1cn4c1/p1p1p1p1p/9/9/P1P1P1P1P/1C4NC1/9/RNBAKAB1R'

it.each([
  ['nothing of a number under a piece', START, 50, ''],
  ['the numbers that pieces have left', KNIGHTS_OUT, 50, '二2'],
  ['all numbers beside small pieces', START, 15, '1一2二3三4四5五6六7七8八9九'],
])('shows %s', (_, fen, pieceWidth, shown) => {
  const labels = visibleFileLabels(fenToBoard(fen), { gridHeight: 54, pieceWidth })
  expect(
    labels
      .map(({ text }) => text)
      .toSorted()
      .join(''),
  ).toBe([...shown].toSorted().join(''))
})
