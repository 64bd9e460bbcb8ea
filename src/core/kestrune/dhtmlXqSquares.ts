import { isMoveText, moveCordToUciMove, uciMoveToMoveCord } from '@/core/board/moves'
import { BOARD_FILES, BOARD_POINTS, boardField, getEmptyBoard } from '@/core/board/position'
import { CharToPieceMap } from '@/core/board/pieces'
import type { BoardArray } from '@/core/types'
import { SLOT_LETTERS } from './pieceSlots'

/**
 * DhtmlXQ writes a square as two digits: the file from red's left and the row from black's back
 * rank. No file has the number 9, so "99" is no square.
 */
const OFF_BOARD = '99'

/** A move that can't be written in digits becomes one that ends its line when it is read. */
export function moveToDigits(move: string): string {
  return isMoveText(move) ? uciMoveToMoveCord(move).flat().join('') : OFF_BOARD + OFF_BOARD
}

/** Lines that are too long for a mail or a page get broken inside their digits. */
function joinDigits(text: string): string {
  return text.replace(/\s+/g, '')
}

/** Counts the rows from the other back rank. */
export function flipRowDigits(text: string): string {
  return joinDigits(text).replace(/[0-9]/g, (digit, at: number) =>
    at % 2 === 1 ? String(9 - Number(digit)) : digit,
  )
}

/** Odd digits in front are dropped, and a line ends before a move that leaves the board. */
export function digitsToMoves(text: string): string[] {
  const digits = joinDigits(text)
  const moves: string[] = []
  for (let at = digits.length % 4; at < digits.length; at += 4) {
    if (!/^(?:[0-8][0-9]){2}$/.test(digits.slice(at, at + 4))) break
    const [fromX, fromY, toX, toY] = Array.from(digits.slice(at, at + 4), Number)
    moves.push(
      moveCordToUciMove([
        [fromX, fromY],
        [toX, toY],
      ]),
    )
  }
  return moves
}

/** Mirrors the files in a row of squares; the 9 of a missing piece stays. */
export function mirrorFileDigits(digits: string): string {
  return digits.replace(/[0-8]/g, (digit, at: number) =>
    at % 2 === 0 ? String(8 - Number(digit)) : digit,
  )
}

/** The start board as the squares of its 32 pieces. A piece beyond the usual set has no place there. */
export function boardToSlots(fen: string): string {
  const slots = Array.from(SLOT_LETTERS, () => OFF_BOARD)
  let square = 0
  for (const char of boardField(fen)) {
    if (char === '/') continue
    if (char >= '0' && char <= '9') {
      square += Number(char)
      continue
    }
    const slot = freeSlot(slots, char)
    if (slot >= 0 && square < BOARD_POINTS) {
      slots[slot] = `${square % BOARD_FILES}${Math.floor(square / BOARD_FILES)}`
    }
    square += 1
  }
  return slots.join('')
}

/** The piece's first free slot; among more of its kind than there are slots, the last one moves on. */
function freeSlot(slots: string[], letter: string): number {
  const free = slots.findIndex(
    (square, slot) => square === OFF_BOARD && SLOT_LETTERS[slot] === letter,
  )
  if (free >= 0 || letter.toLowerCase() === 'p') return free
  return SLOT_LETTERS.lastIndexOf(letter)
}

export function slotsToBoard(text: string): BoardArray {
  const slots = joinDigits(text)
  const board = getEmptyBoard()
  for (const [slot, letter] of Array.from(SLOT_LETTERS).entries()) {
    const square = slots.slice(slot * 2, slot * 2 + 2)
    if (/^[0-8][0-9]$/.test(square)) {
      board[Number(square[0]) + BOARD_FILES * Number(square[1])] = CharToPieceMap[letter]
    }
  }
  return board
}
