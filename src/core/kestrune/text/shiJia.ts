/*
 * Turns a text record of 32 square numbers and moves such as 1C-4C into a start position with its
 * moves. The position is read first, and when only that is wanted the moves aren't searched for.
 * Otherwise the moves are rewritten as letter and digit squares, filtered and strung behind that
 * position.
 */
import { isMoveText } from '@/core/board/moves'
import type { PlainMoveNode } from '@/core/types'
import { stepListToNode } from '../notation/moveLists'
import { arrayToFen, defaultFen } from '../position/position'

/** Whose squares the record's 32 numbers are. */
const pieces = 'PPPPPCCNNRRBBAAKpppppccnnrrbbaak'

const positionForm = /((?:\d{1,4} ){31}\d{1,4})\s+\+([br])/i

export function dataToNode_ShiJia(text: string, positionOnly: true): string
export function dataToNode_ShiJia(text: string, positionOnly?: false): PlainMoveNode
export function dataToNode_ShiJia(text: string, positionOnly = false): PlainMoveNode | string {
  const start = readStart(text)
  if (positionOnly) return start
  const moves = text.match(/\d[a-z]-\d[a-z]/gi) ?? []
  return stepListToNode(start, moves.map(readMove).filter(isMoveText))
}

function readStart(text: string): string {
  // Without 32 numbers parted by single blanks, and a side behind them, the default start position
  // stands in.
  const [, squares, side] = positionForm.exec(text) ?? []
  if (!squares) return defaultFen
  const board = Array.from({ length: 90 }, () => '*')
  for (const [piece, square] of squares.split(' ').entries()) {
    // Rows lie 16 apart: 68 gives place 16, so row 1, file 0. Places outside the grid leave their
    // piece out.
    const place = Number(square) - 52
    const [row, file] = [Math.floor(place / 16), place % 16]
    if (row >= 0 && row < 10 && file < 9) board[9 * row + file] = pieces.charAt(piece)
  }
  return `${arrayToFen(board)} ${side.toLowerCase() === 'b' ? 'b' : 'w'} - - 0 1`
}

/** 1C-4C is b2e2: files are digits from 0, ranks letters from A. */
function readMove(text: string): string {
  const file = (digit: string) => String.fromCharCode(97 + Number(digit))
  const rank = (letter: string) => letter.toUpperCase().charCodeAt(0) - 65
  return file(text.charAt(0)) + rank(text.charAt(1)) + file(text.charAt(3)) + rank(text.charAt(4))
}
