import { i2b } from './geometry'
import { fileNumber, piecesOnFile, rowOf, tandemPawns } from './moverBoard'

type Board = readonly string[]
type Squares = [from: number, to: number]

const moveForm = /^([RNBAKCP1-5+\-.])([RNBAKCP1-9])([+\-.])([1-9])/

interface DiagonalPiece {
  /** Its middle point, reached from every side. */
  centre: string
  /** Ranks between its points on one file. */
  reach: number
  /** From and to by direction and file, for every other point. */
  steps: ReadonlyMap<string, readonly [from: string, to: string]>
}

/**
 * Bishops and advisors go by tables: the text doesn't say which of two on one file is meant, but
 * only one of their few points fits.
 */
const bishop: DiagonalPiece = {
  centre: 'e2',
  reach: 4,
  steps: new Map([
    ['+1', ['g0', 'i2']],
    ['-1', ['g4', 'i2']],
    ['+3', ['i2', 'g4']],
    ['-3', ['i2', 'g0']],
    ['+7', ['a2', 'c4']],
    ['-7', ['a2', 'c0']],
    ['+9', ['c0', 'a2']],
    ['-9', ['c4', 'a2']],
  ]),
}
const advisor: DiagonalPiece = {
  centre: 'e1',
  reach: 2,
  steps: new Map([
    ['+4', ['e1', 'f2']],
    ['-4', ['e1', 'f0']],
    ['+6', ['e1', 'd2']],
    ['-6', ['e1', 'd0']],
  ]),
}

/** The squares that a move text means on the mover's board, legal or not. */
export function wxfSquares(text: string, board: Board): Squares | null {
  const [, place, piece, direction, number] = moveForm.exec(normaliseWxf(text)) ?? []
  if (!place) return null
  const from = findPiece(place, piece, board)
  if (from === undefined || from < 0) return null

  const squares = findSquares(board[from], from, direction, Number(number))
  return squares?.every((index) => index >= 0 && index < 90) ? squares : null
}

/** Puts the marker or number of a piece in front of its letter, and reads H and E as N and B. */
export function normaliseWxf(text: string): string {
  return text
    .toUpperCase()
    .replace(/^P([A-E])/, (_, place: string) => `${'ABCDE'.indexOf(place) + 1}P`)
    .replace(/^([RNHBEAKCP])([+\-.])/, '$2$1')
    .replace(/^(.?)H/, '$1N')
    .replace(/^(.?)E/, '$1B')
}

function findPiece(place: string, piece: string, board: Board): number | undefined {
  const isFile = /\d/.test(piece)
  if (/[RNBAKCP]/.test(place))
    return isFile ? piecesOnFile(board, place, Number(piece))[0] : undefined
  if (/\d/.test(place))
    return piece === 'P' ? tandemPawns(board).flat()[Number(place) - 1] : undefined
  if (isFile) return pickPawn(place, piecesOnFile(board, 'P', Number(piece)))
  if (piece === 'P' || place === '.') {
    const files = tandemPawns(board).filter((pawns) => place !== '.' || pawns.length > 2)
    return pickPawn(place, files.at(-1) ?? [])
  }
  return place === '+' ? board.indexOf(piece) : board.lastIndexOf(piece)
}

/** The front, middle or rear one of the pawns on a file. */
function pickPawn(place: string, pawns: readonly number[]): number | undefined {
  if (place === '+') return pawns[0]
  return place === '-' ? pawns.at(-1) : pawns.slice(0, -1)[1]
}

function findSquares(
  letter: string,
  from: number,
  direction: string,
  number: number,
): Squares | null {
  if (letter === 'N') return knightSquares(from, direction, number)
  if (letter === 'B') return diagonalSquares(bishop, from, direction, number)
  if (letter === 'A') return diagonalSquares(advisor, from, direction, number)
  if (direction === '.') return [from, from + fileNumber(from) - number]
  return [from, direction === '+' ? from - 9 * number : from + 9 * number]
}

function knightSquares(from: number, direction: string, file: number): Squares | null {
  const files = fileNumber(from) - file
  const rows = 3 - Math.abs(files)
  if (rows !== 1 && rows !== 2) return null
  return [from, from + files + (direction === '+' ? -9 * rows : 9 * rows)]
}

function diagonalSquares(
  { centre, reach, steps }: DiagonalPiece,
  found: number,
  direction: string,
  file: number,
): Squares | null {
  const middle = squareIndex(centre)
  if (file === 5) {
    if (direction === '+') return [rowOf(found) === 9 ? found : found + 9 * reach, middle]
    if (direction === '-') return [rowOf(found) < 10 - reach ? found : found - 9 * reach, middle]
  }
  const step = steps.get(direction + file)
  if (!step) return null
  const [from, to] = step.map(squareIndex)
  const leavesMiddle = found === middle && rowOf(from) === rowOf(middle)
  return [leavesMiddle ? found : from, to]
}

function squareIndex(name: string): number {
  return i2b[name] ?? -1
}
