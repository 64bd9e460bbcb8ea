/*
 * Checks the king hints on whole positions written as FEN; `toEqual` also fixes their order, so
 * reordering the pushes in `editCheckHints` breaks the cases with several hints.
 */
import { expect, it } from 'vitest'
import { fenToBoard } from '@/core/board/position'
import { editCheckHints } from './positionHints'

it.each([
  ['9/9/9/9/9/9/9/9/9/9', ['hintNoRedKing', 'hintNoBlackKing']],
  ['4k4/9/9/9/9/9/9/9/9/4K4', ['hintKingsFacing']],
  ['4k4/9/9/9/4p4/9/9/9/9/4K4', []],
  ['3k5/9/9/9/9/9/9/9/9/4K4', []],
  ['4K4/9/9/9/9/9/9/9/9/4k4', ['hintRedKingPalace', 'hintBlackKingPalace', 'hintKingsFacing']],
  // Of two kings the later one counts.
  ['K3k4/9/9/9/9/9/9/9/9/3K5', []],
])('%s', (fen, hints) => {
  expect(editCheckHints(fenToBoard(fen))).toEqual(hints)
})
