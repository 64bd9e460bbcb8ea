import { invertFen, roundFen } from '../position/mirror'
import { fenIsB, fenToArray } from '../position/position'

/** The board as its mover sees it: his own pieces at the bottom and in upper case. */
export function moverBoard(fen: string): string[] {
  return fenToArray(fenIsB(fen) ? invertFen(roundFen(fen)) : fen)
}

/** The board index that the mover sees at an index of the real board, and the other way round. */
export function moverIndex(fen: string, index: number): number {
  return fenIsB(fen) ? 89 - index : index
}

export const rowOf = (index: number) => Math.floor(index / 9)

/** Files count from 1 at the mover's right hand. */
export const fileNumber = (index: number) => 9 - (index % 9)

/** The indices of a piece on one file, the frontmost first. */
export function piecesOnFile(board: readonly string[], letter: string, file: number): number[] {
  return board.flatMap((piece, index) =>
    piece === letter && fileNumber(index) === file ? [index] : [],
  )
}

/** The pawns that share a file with another, grouped by file from 1 to 9. */
export function tandemPawns(board: readonly string[], letter = 'P'): number[][] {
  const files = Array.from({ length: 9 }, (_, index) => index + 1)
  return files.map((file) => piecesOnFile(board, letter, file)).filter((pawns) => pawns.length > 1)
}
