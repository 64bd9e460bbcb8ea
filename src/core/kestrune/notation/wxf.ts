import { b2i, i2b } from '../position/geometry'
import { fenMovePiece, fenToSituation, type Situation, trustedFen } from '../position/position'
import { fileNumber, moverBoard, moverIndex, piecesOnFile, rowOf, tandemPawns } from './moverBoard'
import { type ConvertedMove, failedMove } from './notation'

/** Reads a move such as "C2.5"; a middle pawn may be named with its point in front, ".P.8". */
export function WXF2Node(move: string, fen: string): ConvertedMove {
  const start = trustedFen(fen)
  const node = wxfToNode(move, fenToSituation(start))
  return node ? { move: node, movedFen: fenMovePiece(start, node) } : failedMove('none')
}

export function wxfToNode(move: string, cells: Readonly<Situation>): string | null {
  const squares = wxfSquares(move, moverBoard(cells))
  return squares && squares.map((index) => b2i[moverIndex(cells, index)]).join('')
}

export function Node2WXF(move: string, fen: string): ConvertedMove {
  const start = trustedFen(fen)
  const node = move.toLowerCase()
  const [from, to] = [i2b[node.slice(0, 2)], i2b[node.slice(2, 4)]]
  if (from === undefined || to === undefined) return failedMove('None')

  const cells = fenToSituation(start)
  const board = moverBoard(cells)
  const [seenFrom, seenTo] = [moverIndex(cells, from), moverIndex(cells, to)]
  if (board[seenFrom] === '*') return failedMove('None')
  return {
    move: namePiece(board, seenFrom) + nameStep(board, seenFrom, seenTo),
    movedFen: fenMovePiece(start, node),
  }
}

/** The same move on the board mirrored left to right. */
export function turnWXF(move: string): string {
  const [piece, place, direction, target] = move
  const namesTarget = 'NBA'.includes(piece) || direction === '.'
  return piece + mirrorFile(place) + direction + (namesTarget ? mirrorFile(target) : target)
}

function namePiece(board: readonly string[], from: number): string {
  const letter = board[from].toUpperCase()
  const file = fileNumber(from)
  const sharing = piecesOnFile(board, board[from], file)
  if (sharing.length === 1 || letter === 'B' || letter === 'A') return `${letter}${file}`
  if (letter === 'P') return letter + (pawnPlace(board, from) || file)
  // A piece in the middle has one behind it and counts as the front one.
  return letter + (sharing.at(-1) === from ? '-' : '+')
}

/** Pawns that share files are told apart by their place among all of them. */
function pawnPlace(board: readonly string[], from: number): string {
  const pawns = tandemPawns(board, board[from]).flat()
  const places = new Map([
    [2, '+-'],
    [3, '+.-'],
  ])
  return (places.get(pawns.length) ?? 'abcde').charAt(pawns.indexOf(from))
}

function nameStep(board: readonly string[], from: number, to: number): string {
  const rows = rowOf(from) - rowOf(to)
  const direction = rows > 0 ? '+' : '-'
  if ('NBA'.includes(board[from].toUpperCase())) return direction + fileNumber(to)
  return rows === 0 ? `.${fileNumber(to)}` : direction + Math.abs(rows)
}

function mirrorFile(text: string): string {
  return /[1-9]/.test(text) ? String(10 - Number(text)) : text
}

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
function wxfSquares(text: string, board: Board): Squares | null {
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

/** What WXF writes for the signs and letters of the Vietnamese notation, in which B is a pawn. */
const vietnamese: Readonly<Record<string, string>> = {
  '.': '+',
  '/': '-',
  '-': '=',
  TG: 'K',
  X: 'R',
  M: 'N',
  T: 'B',
  S: 'A',
  P: 'C',
  B: 'P',
}

/** Not inside a longer word: a date such as 2026.1.1 would name a pawn. */
const vietnameseMove =
  /(^|[^\w/-])((?:(?:TG|[XMPTSB])[1-9]|[./-][XMPB1-9]|[2-4]B)[./-][1-9])(?![\w./-])/gi

/**
 * The text with its moves as the WXF patterns know them. Many programs write "=" for a sideways move
 * and for the middle pawn, whose file needn't be named: no other has three.
 */
export function writeWithPoints(text: string): string {
  return text
    .replace(/=([P1-9])(?=[+\-=][1-9])/gi, (_, piece: string) => (piece === 'p' ? 'p.' : 'P.'))
    .replace(/\b(p)=(?=[+\-=][1-9])/gi, '$1.')
    .replace(/=(?=[1-9])/g, '.')
}

/** Turns the moves of a text from the Vietnamese notation into WXF. */
export function vietnameseToWxf(text: string): string {
  return writeWithPoints(
    text.replace(vietnameseMove, (_, before: string, move: string) => before + translateMove(move)),
  )
}

function translateMove(move: string): string {
  return move.replace(/tg|\D/gi, (sign) => {
    const wxf = vietnamese[sign.toUpperCase()]
    return sign === sign.toUpperCase() ? wxf : wxf.toLowerCase()
  })
}
