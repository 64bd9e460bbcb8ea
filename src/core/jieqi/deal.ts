import { ChessPieceSide, ChessPieceType } from '@/core/board/pieces'
import { BOARD_POINTS, getEmptyBoard } from '@/core/board/position'
import type { BoardArray } from '@/core/types'
import {
  COVERED_FLAG,
  COVERED_TYPES,
  coveredPieceCount,
  JIEQI_START_BOARD,
  jieqiPieceSide,
  jieqiPieceType,
  type JieqiSide,
} from './pieces'
import type { JieqiPool } from './pool'

const { RED, BLACK } = ChessPieceSide

/** By square, what the covered pieces of the start position really are; 0 while nobody knows. */
export type JieqiDeal = Uint8Array

/** Whether a piece lies covered on the square when a game begins. */
export function isDealtSquare(square: number): boolean {
  return jieqiPieceType(JIEQI_START_BOARD[square]) > ChessPieceType.KING
}

export function coveredStartBoard(): BoardArray {
  return JIEQI_START_BOARD.map((piece, square) =>
    isDealtSquare(square) ? piece | COVERED_FLAG : piece,
  )
}

/** The hidden pieces of a game that begins from the start position. */
export function fullPool(): JieqiPool {
  const pool: JieqiPool = new Uint8Array(16)
  for (const side of [RED, BLACK]) for (const type of COVERED_TYPES) pool[side + type] += 1
  return pool
}

export function randomJieqiDeal(random: () => number = Math.random): JieqiDeal {
  const deal = getEmptyBoard()
  for (const side of [RED, BLACK]) {
    const pieces = shuffle(
      COVERED_TYPES.map((type) => side + type),
      random,
    )
    for (const square of dealtSquares(side)) deal[square] = pieces.shift() ?? 0
  }
  return deal
}

function dealtSquares(side: JieqiSide): number[] {
  return [...JIEQI_START_BOARD.keys()].filter(
    (square) => isDealtSquare(square) && jieqiPieceSide(JIEQI_START_BOARD[square]) === side,
  )
}

/** Fisher and Yates, from the end. */
function shuffle(pieces: number[], random: () => number): number[] {
  for (let last = pieces.length - 1; last > 0; last--) {
    const other = Math.floor(random() * (last + 1))
    ;[pieces[last], pieces[other]] = [pieces[other], pieces[last]]
  }
  return pieces
}

/** Fails for a deal that no shuffled set of pieces gives. */
export function validateJieqiDeal(deal: JieqiDeal): void {
  const counts = new Uint8Array(16)
  const isDealt = (identity: number, square: number) =>
    isDealtSquare(square) &&
    isHiddenIdentity(identity, JIEQI_START_BOARD[square]) &&
    ++counts[identity] <= coveredPieceCount(jieqiPieceType(identity))
  const isWhole = deal.length === BOARD_POINTS
  if (!isWhole || !deal.every((identity, square) => identity === 0 || isDealt(identity, square))) {
    throw new Error('Invalid Jieqi deal')
  }
}

/** Whether a covered piece can turn out to be this one: its side's, and no king. */
export function isHiddenIdentity(identity: number, covered: number): boolean {
  return (
    identity < COVERED_FLAG &&
    jieqiPieceType(identity) > ChessPieceType.KING &&
    jieqiPieceSide(identity) === jieqiPieceSide(covered)
  )
}
