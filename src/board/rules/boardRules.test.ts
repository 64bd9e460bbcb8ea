/*
 * Tests when a tray piece runs out under the default rules, and how covered pieces are placed,
 * counted and written in jieqi. Pieces appear as plain number codes and squares as indexes that
 * run row by row, nine to a row, from the black side's back row.
 */
import { describe, expect, it } from 'vitest'
import { fenToBoard, START_FEN } from '@/core/board/position'
import { defaultBoardRules } from './boardRules'
import { jieqiBoardRules } from './jieqiBoardRules'

const RED_KING = 1
const RED_ROOK = 2
const RED_KNIGHT = 3
const RED_PAWN = 7
const COVERED = 16

const JIEQI_START = 'xxxxkxxxx/9/1x5x1/x1x1x1x1x/9/9/X1X1X1X1X/1X5X1/9/XXXXKXXXX w'

// Without a native engine only the king has a limit. The replacement takes one red pawn off and
// keeps the row nine squares wide, so four remain and a fifth may still come.
it.each([
  ['a second king', START_FEN, RED_KING, false, true],
  ['a third rook', START_FEN, RED_ROOK, false, false],
  ['a third rook for a native engine', START_FEN, RED_ROOK, true, true],
  ['a fifth pawn for a native engine', START_FEN.replace('P1P', '2P'), RED_PAWN, true, false],
  ['a sixth pawn for a native engine', START_FEN, RED_PAWN, true, true],
])('the tray may run out: %s', (_, fen, piece, nativeEngine, isExhausted) => {
  const board = fenToBoard(fen)
  expect(defaultBoardRules.isTrayPieceExhausted(board, piece, { nativeEngine })).toBe(isExhausted)
})

describe('a covered piece', () => {
  const { board, turn } = jieqiBoardRules.parseFen(JIEQI_START)

  // Index 82 is row 9, column 1, and 85 is the king's square in the same row. The king starts face
  // up, so no covered piece may stand there.
  it.each([
    ['where a knight starts', 82, COVERED + RED_KNIGHT],
    ['where the king starts', 85, 0],
    ['where one of the other side starts', 0, 0],
    ['in the middle', 40, 0],
  ])('moves like the piece that starts on its square: %s', (_, index, piece) => {
    expect(jieqiBoardRules.pieceForSquare(COVERED, index)).toBe(piece)
  })

  it('is there as long as a start square is free', () => {
    // `with` returns a changed copy, so the shared `board` stays full for the other tests.
    const isExhausted = (position: Uint8Array) =>
      jieqiBoardRules.isTrayPieceExhausted(position, COVERED, { nativeEngine: false })
    expect([isExhausted(board), isExhausted(board.with(82, 0))]).toEqual([true, false])
  })

  it('survives being read and written', () => {
    expect(jieqiBoardRules.formatFen(board, turn)).toBe(JIEQI_START)
  })
})
