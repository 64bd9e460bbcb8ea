import { BOARD_FILES, isOnBoard, readBoard } from '@/core/board/position'
import { limit } from '../values'
import { b2s, i2s } from './geometry'

const rankPattern = '[RNHBEAKCPrnhbeakcp1-9]{1,9}'

/** Ten ranks joined by "/". It doesn't check that a rank has nine squares. */
export const boardPattern = `(?:${rankPattern}/){9}${rankPattern}`

const positionTest = new RegExp(`${boardPattern}\\s[wbr]`)

export const defaultFen = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w - - 0 1'

export const blankFen = '9/9/9/9/9/9/9/9/9/9 w - - 0 1'

/** Every function of the library checks a position text with this before it reads it. */
export function isPositionText(text: string): boolean {
  return positionTest.test(text)
}

/** The text itself, or the start position if the text can't be read. */
export function trustedFen(fen: string): string {
  return isPositionText(fen) ? fen : defaultFen
}

/** Adds missing fields: other programs refuse a position without its counters. */
export function completeFen(fen: string): string {
  const fields = fen.split(' ')
  return ['', 'w', '-', '-', '0', '1'].map((usual, index) => fields[index] || usual).join(' ')
}

/**
 * A position as a grid of 16 × 16 cells. Cell 0 holds the side to move (1 red, 2 black), and cell 1 the move
 * number. A square holds 1 if it is empty, 16 + kind for a red piece and 32 + kind for a black one. The cells
 * around the board hold 0.
 */
export type Situation = number[]

const kinds = 'RNBAKCP'

/** Piece code to letter. */
export const n2f: readonly string[] = Array.from({ length: 40 }, (_, code) => {
  const letter = kinds.charAt((code & 15) - 1)
  if (letter === '' || code < 16) return '*'
  return code < 32 ? letter : letter.toLowerCase()
})

/** Letter to piece code; other programs write H for the knight and E for the bishop. */
export const f2n: Readonly<Partial<Record<string, number>>> = {
  ...Object.fromEntries(n2f.flatMap((letter, code) => (letter === '*' ? [] : [[letter, code]]))),
  H: 18,
  h: 34,
  E: 19,
  e: 35,
  '*': 1,
}

/** For each letter that a text may use, the letter that we use. */
const ownLetters = Object.fromEntries(
  Object.entries(f2n).map(([letter, code = 1]) => [letter, n2f[code]]),
)

const emptyBoard: readonly string[] = Array.from({ length: 90 }, () => '*')
const emptyGrid: Readonly<Situation> = Array.from({ length: 256 }, () => 0)

/** The start position as a grid. */
export const situation: Readonly<Situation> = fenToSituation(defaultFen)

export function fenIsB(fen: string): boolean {
  const side = fen.split(' ', 2).at(1)
  if (side === undefined) throw new Error('The position text has no side to move')
  return side.toLowerCase() === 'b'
}

export function fenIsR(fen: string): boolean {
  return !fenIsB(fen)
}

export function fenChangePlayer(fen: string): string {
  const start = trustedFen(fen)
  const fields = start.split(' ')
  fields[1] = fenIsB(start) ? 'w' : 'b'
  return fields.join(' ')
}

/** 90 letters in reading order, "*" for an empty square. A short rank is filled up, a long one cut. */
export function fenToArray(fen: string): string[] {
  const board = emptyBoard.slice()
  readBoard(fen, ownLetters, (letter, x, y) => {
    if (isOnBoard(x, y)) board[y * BOARD_FILES + x] = letter
  })
  return board
}

export function arrayToFen(board: readonly string[]): string {
  let fen = ''
  let gap = 0
  for (const [index, letter] of board.entries()) {
    const opensRank = index % 9 === 0
    if (gap > 0 && (opensRank || letter !== '*')) {
      fen += gap
      gap = 0
    }
    if (opensRank && index > 0) fen += '/'
    if (letter === '*') gap += 1
    else fen += letter
  }
  return gap > 0 ? fen + gap : fen
}

export function fenToSituation(fen: string): Situation {
  const cells = emptyGrid.slice()
  cells[0] = fenIsB(fen) ? 2 : 1
  cells[1] = moveNumber(fen)
  for (const [index, letter] of fenToArray(fen).entries()) cells[b2s[index]] = f2n[letter] ?? 1
  return cells
}

export function situationToFen(cells: Readonly<Situation>): string {
  const board = arrayToFen(b2s.map((cell) => n2f[cells[cell]]))
  return `${board} ${cells[0] === 1 ? 'w' : 'b'} - - 0 ${cells[1]}`
}

function moveNumber(fen: string): number {
  const number = limit(fen.split(' ', 6).at(5), 1)
  return Number.isSafeInteger(number) ? number : 1
}

export function countPieceLength(position: string | Readonly<Situation>): number {
  if (typeof position !== 'string') return b2s.filter((cell) => position[cell] > 1).length
  return isPositionText(position) ? countPieceLength(fenToSituation(position)) : 0
}

/**
 * Moves what stands on the first square, without checking the rules. A move that names no squares changes nothing.
 */
export function fenMovePiece(fen: string, move: string): string {
  const start = trustedFen(fen)
  const from = i2s[move.slice(0, 2)]
  const to = i2s[move.slice(2, 4)]
  if (from === undefined || to === undefined) return start
  return situationToFen(playMove(fenToSituation(start), from, to))
}

/** The position after a move, with the other side to move. */
export function playMove(cells: Readonly<Situation>, from: number, to: number): Situation {
  const after = movePiece(cells, from, to)
  after[0] = 3 - after[0]
  if (after[0] === 1) after[1] += 1
  return after
}

/** The position with one piece moved and the same side to move. */
export function movePiece(cells: Readonly<Situation>, from: number, to: number): Situation {
  const after = cells.slice()
  after[from] = 1
  after[to] = cells[from]
  return after
}

/** The pieces in the order in which several formats list their squares. */
export const SLOT_LETTERS = 'RNBAKABNRCCPPPPPrnbakabnrccppppp'

/** The board index of each slot's piece, and whether every piece of the board found a slot. */
export function fillSlots(board: readonly string[]): {
  squares: (number | undefined)[]
  hasAll: boolean
} {
  const squares: (number | undefined)[] = Array.from(SLOT_LETTERS, () => undefined)
  let hasAll = true
  for (const [index, letter] of board.entries()) {
    if (letter === '*') continue
    const slot = squares.findIndex(
      (square, place) => square === undefined && SLOT_LETTERS[place] === letter,
    )
    if (slot < 0) hasAll = false
    else squares[slot] = index
  }
  return { squares, hasAll }
}
