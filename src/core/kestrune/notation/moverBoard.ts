import { b2s } from '../position/geometry'
import { n2f, type Situation } from '../position/position'

const BLACK = 2

const fromRed = b2s
const fromBlack = b2s.toReversed()

/** The board as its mover sees it: his own pieces at the bottom and in upper case. */
export function moverBoard(cells: Readonly<Situation>): string[] {
  if (cells[0] !== BLACK) return fromRed.map((cell) => n2f[cells[cell]])
  // The two sides' codes differ in two bits.
  return fromBlack.map((cell) => n2f[cells[cell] > 1 ? cells[cell] ^ 48 : 1])
}

/** The board index that the mover sees at an index of the real board, and the other way round. */
export function moverIndex(cells: Readonly<Situation>, index: number): number {
  return cells[0] === BLACK ? 89 - index : index
}

export const rowOf = (index: number) => Math.floor(index / 9)

/** Files count from 1 at the mover's right hand. */
export const fileNumber = (index: number) => 9 - (index % 9)

/** The indices of a piece on one file, the frontmost first. */
export function piecesOnFile(board: readonly string[], letter: string, file: number): number[] {
  const found: number[] = []
  for (let index = 9 - file; index < board.length; index += 9) {
    if (board[index] === letter) found.push(index)
  }
  return found
}

/** The pawns that share a file with another, grouped by file from 1 to 9. */
export function tandemPawns(board: readonly string[], letter = 'P'): number[][] {
  const files = Array.from({ length: 9 }, (_, index) => index + 1)
  return files.map((file) => piecesOnFile(board, letter, file)).filter((pawns) => pawns.length > 1)
}
