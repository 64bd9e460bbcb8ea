import type { BoardArray, Point, Side } from '@/core/types'
import { CharToPieceMap, PieceToCharMap } from './pieces'

export const BOARD_FILES = 9
export const BOARD_ROWS = 10
export const BOARD_POINTS = BOARD_FILES * BOARD_ROWS

export const START_FEN = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w'

const TABLEBASE_ATTACKERS = 6

export function getEmptyBoard(): BoardArray {
  return new Uint8Array(BOARD_POINTS)
}

export function fastCopyBoard(board: BoardArray): BoardArray {
  return board.slice()
}

export function isOnBoard(x: number, y: number): boolean {
  return x >= 0 && x < BOARD_FILES && y >= 0 && y < BOARD_ROWS
}

/** The piece code on a point. Off the board it is 0, as on an empty point. */
export function getPiece(board: BoardArray, point: Point | null | undefined): number {
  return point && isOnBoard(...point) ? board[point[1] * BOARD_FILES + point[0]] : 0
}

/** The board part of a position text: everything up to the first blank. */
export function boardField(fen: string): string {
  const end = fen.indexOf(' ')
  return end < 0 ? fen : fen.slice(0, end)
}

const OTHER_LETTERS: Readonly<Record<string, string>> = { H: 'N', E: 'B', h: 'n', e: 'b' }

/**
 * Rewrites the position text of another program in our letters. Some programs write H and E for knights and
 * bishops, and "r" or nothing when Red is to move. Use this for every text that becomes a game: without it these
 * pieces disappear, and engines refuse the position.
 */
export function adoptFen(fen: string): string {
  const [board, side = '', ...rest] = fen.trim().split(/\s+/)
  const ownBoard = board.replace(/[HhEe]/g, (letter) => OTHER_LETTERS[letter])
  return [ownBoard, side.toLowerCase() === 'b' ? 'b' : 'w', ...rest].join(' ')
}

/**
 * Reads the board of a position text. `pieces` says what each letter means, and `put` gets every piece with its
 * point, in reading order. Unknown letters are skipped. `put` also gets pieces beyond the board: the caller decides
 * what to do with a broken text. Returns whether the text was whole, with ten ranks of nine points.
 */
export function readBoard<Piece>(
  fen: string,
  pieces: Readonly<Partial<Record<string, Piece>>>,
  put: (piece: Piece, x: number, y: number) => void,
): boolean {
  let x = 0
  let y = 0
  let isWhole = true
  for (const char of boardField(fen)) {
    const piece = pieces[char]
    if (char === '/') {
      isWhole &&= x === BOARD_FILES
      x = 0
      y += 1
    } else if (piece !== undefined) {
      put(piece, x, y)
      x += 1
    } else if (char >= '1' && char <= '9') {
      x += Number(char)
    } else {
      isWhole = false
    }
  }
  return isWhole && x === BOARD_FILES && y === BOARD_ROWS - 1
}

/** Accepts any text. Unknown letters and pieces beyond the board are skipped. */
export function fenToBoard(fen: string): BoardArray {
  const board = getEmptyBoard()
  readBoard(fen, CharToPieceMap, (piece, x, y) => {
    if (isOnBoard(x, y)) board[y * BOARD_FILES + x] = piece
  })
  return board
}

export function fenToTurn(fen: string): Side {
  return fen.split(' ')[1] === 'b' ? 'b' : 'w'
}

/** Only the board and the side to move, from a position text in our own form. */
export function shortFen(fen: string): string {
  return fen.split(' ', 2).join(' ')
}

/** The pieces and the side to move, without the counters: two texts of one position have the same key. */
export function fenPositionKey(fen: string | null | undefined): string | null {
  const [placement, side = 'w'] = fen?.trim().split(/\s+/) ?? []
  return placement ? `${placement} ${side}` : null
}

export function samePosition(a: string | null | undefined, b: string | null | undefined): boolean {
  const key = fenPositionKey(a)
  return key !== null && key === fenPositionKey(b)
}

export function boardToFen(board: BoardArray | null | undefined, side: Side = 'w'): string {
  if (!board) return ''
  let text = ''
  for (let y = 0; y < BOARD_ROWS; y++) {
    let empty = 0
    if (y > 0) text += '/'
    for (let index = y * BOARD_FILES; index < (y + 1) * BOARD_FILES; index++) {
      if (board[index] === 0) {
        empty += 1
        continue
      }
      if (empty > 0) text += empty
      empty = 0
      text += PieceToCharMap[board[index]]
    }
    if (empty > 0) text += empty
  }
  return `${text} ${side}`
}

function countRankPoints(rank: string): number {
  let points = 0
  for (const char of rank) points += char >= '0' && char <= '9' ? Number(char) : 1
  return points
}

/**
 * Checks only the shape: ten ranks of nine points, and a side to move. It doesn't check the letters or the number
 * of pieces.
 */
export function ValidateFen(fen: string | null | undefined): boolean {
  if (!fen) return false
  const [board, side] = fen.split(' ')
  if (side === undefined || !'rwb'.includes(side.toLowerCase())) return false
  const ranks = board.split('/')
  return ranks.length === BOARD_ROWS && ranks.every((rank) => countRankPoints(rank) === BOARD_FILES)
}

/** Whether the endgame tables may know the position: they need few rooks, knights, cannons and pawns. */
export function mayBeTablebaseFen(fen: string): boolean {
  const attackers = boardField(fen).match(/[rncp]/gi)
  return (attackers?.length ?? 0) <= TABLEBASE_ATTACKERS
}

/** A plain-text picture of the board for diagnostics. */
export function getBoardString(board: BoardArray): string {
  let picture = ''
  for (let y = 0; y < BOARD_ROWS; y++) {
    for (let x = 0; x < BOARD_FILES; x++) {
      picture += `${PieceToCharMap[board[y * BOARD_FILES + x]] || '+'} `
    }
    picture += '\n'
  }
  return picture
}
