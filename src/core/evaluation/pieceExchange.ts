import { b2i } from '@/core/kestrune/position/geometry'
import { fenMovePiece, fenToArray } from '@/core/kestrune/position/position'
import type { Side } from '@/core/types'
import { listLegalMoves } from './legalMoves'

const KING_VALUE = 1000

/** What a piece is worth in an exchange; a pawn gains by crossing the river. */
const VALUES: Readonly<Record<string, number>> = { r: 9, n: 4, c: 4, a: 2, b: 2, k: KING_VALUE }

/** The pieces of a position by the names of their squares; upper case is red. */
export function fenPieceMap(position: string): Map<string, string> {
  const pieces = new Map<string, string>()
  for (const [index, letter] of fenToArray(position).entries()) {
    if (letter !== '*') pieces.set(b2i[index], letter)
  }
  return pieces
}

export function sideOfPiece(letter: string): Side {
  return letter === letter.toUpperCase() ? 'w' : 'b'
}

export function pieceValueAt(letter: string, square: string): number {
  const rank = Number(square.charAt(1))
  if (letter === 'P') return rank >= 5 ? 2 : 1
  if (letter === 'p') return rank <= 4 ? 2 : 1
  return VALUES[letter.toLowerCase()] ?? 0
}

/** How much more material a side has than its opponent. */
export function materialBalance(position: string, side: Side): number {
  let balance = 0
  for (const [square, letter] of fenPieceMap(position)) {
    const value = pieceValueAt(letter, square)
    if (value === KING_VALUE) continue
    balance += sideOfPiece(letter) === side ? value : -value
  }
  return balance
}

/**
 * The material that the side to move wins by captures on a square, the cheapest piece first. Either
 * side stops capturing when that pays better.
 */
export function exchangeLoss(start: string, square: string): number {
  const captured: number[] = []
  for (let position = start; ;) {
    const pieces = fenPieceMap(position)
    const target = pieces.get(square)
    const captures = listLegalMoves(position).filter((move) => move.endsWith(square))
    if (!target || captures.length === 0) break
    const cost = (move: string) => pieceValueAt(pieces.get(move.slice(0, 2)) ?? '', square)
    captured.push(pieceValueAt(target, square))
    const cheapest = captures.reduce((best, move) => (cost(move) < cost(best) ? move : best))
    position = fenMovePiece(position, cheapest)
  }
  return captured.reduceRight((gain, value) => Math.max(0, value - gain), 0)
}
