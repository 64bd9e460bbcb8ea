/*
 * Adapts the jieqi functions of the core to the interface `BoardRules`. Most members translate
 * between the board's conventions and jieqi's: 'w' and 'b' against side codes, points against
 * indexes, and covered pieces against the single covered entry each side has in the tray. Placing
 * and counting covered pieces both rest on the start squares, so `pieceForSquare` and
 * `isTrayPieceExhausted` share `isStartSquare`.
 */
import { ChessPieceSide, ChessPieceType } from '@/core/board/pieces'
import { formatJieqiFen, parseJieqiFen } from '@/core/jieqi/fen'
import {
  COVERED_FLAG,
  JIEQI_START_BOARD,
  type JieqiSide,
  coveredPieceCount,
  isCoveredPiece,
  jieqiPieceSide,
  jieqiPieceType,
} from '@/core/jieqi/pieces'
import { jieqiTargetMap } from '@/core/jieqi/rules'
import { toIndex } from '@/core/game/steps'
import type { BoardArray, Side } from '@/core/types'
import { type BoardRules, countPieceCode, defaultBoardRules } from './boardRules'

const { RED, BLACK } = ChessPieceSide

/** The game with covered pieces, which move by the square on which they started. */
export const jieqiBoardRules: BoardRules = {
  covered: true,
  parseFen(fen) {
    const { board, turn } = parseJieqiFen(fen)
    return { board, turn: turn === BLACK ? 'b' : 'w' }
  },
  formatFen: (board, turn) => formatJieqiFen(board, toJieqiSide(turn)),
  moveMap: (board, square, turn) => jieqiTargetMap(board, toIndex(square), toJieqiSide(turn)),
  trayRows: defaultBoardRules.trayRows.map((row) => [coveredCode(jieqiPieceSide(row[0])), ...row]),
  // All covered pieces of a side fold into one tray code, whatever start piece their own code
  // names.
  trayPiece: (piece) => (isCoveredPiece(piece) ? coveredCode(jieqiPieceSide(piece)) : piece),
  // A covered piece takes its identity from the square: red's on index 82 becomes the covered flag
  // plus the knight's code, 16 + 3. Moving it to another start square changes its code.
  pieceForSquare(piece, index) {
    if (!isCoveredPiece(piece)) return piece
    return isStartSquare(index, jieqiPieceSide(piece)) ? COVERED_FLAG + JIEQI_START_BOARD[index] : 0
  },
  // The limits argument is left out because the numbers of a set apply with or without a native
  // engine.
  isTrayPieceExhausted(board, piece) {
    if (piece === 0) return false
    if (isCoveredPiece(piece)) return isStartFull(board, jieqiPieceSide(piece))
    const type = jieqiPieceType(piece)
    const limit = type === ChessPieceType.KING ? 1 : coveredPieceCount(type)
    // Only the exact face-up code is counted, so covered pieces on the board don't use up this
    // limit.
    return countPieceCode(board, piece) >= limit
  },
}

function toJieqiSide(turn: Side): JieqiSide {
  return turn === 'b' ? BLACK : RED
}

function coveredCode(side: JieqiSide): number {
  return COVERED_FLAG + side
}

/** Whether a piece of the side, other than its king, starts here. */
function isStartSquare(index: number, side: JieqiSide): boolean {
  // An empty start square must be ruled out first, before its code is asked for a side.
  const piece = JIEQI_START_BOARD[index]
  return (
    piece !== 0 && jieqiPieceSide(piece) === side && jieqiPieceType(piece) !== ChessPieceType.KING
  )
}

function isStartFull(board: BoardArray, side: JieqiSide): boolean {
  // Any piece on a start square blocks it, even a face-up one or one of the other side. What
  // counts is free squares, not covered pieces.
  return board.every((piece, index) => piece !== 0 || !isStartSquare(index, side))
}
