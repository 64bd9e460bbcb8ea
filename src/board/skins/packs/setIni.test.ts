/*
 * Checks the grid derived from the first piece: left is 0 + 50 / 2 - 0.5 = 24.5.
 */
import { expect, test } from 'vitest'
import { iniGrid, parseSetIni } from './setIni'

test('finds the lines of a board where its description puts the pieces', () => {
  const ini = parseSetIni('[Piece]\nPieceLeft=0\nPieceTop=10\nPieceWidth=50\nPieceHeight=40')
  expect(iniGrid(ini)).toMatchObject({ left: 24.5, right: 424.5, top: 29.5, bottom: 389.5 })
})
