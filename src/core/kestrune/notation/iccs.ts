/*
 * Converts between coordinate moves such as h2e2 and the hyphenated upper-case H2-E2, and pairs
 * each result with the position after the move.
 */
import { fenMovePiece } from '../position/position'
import { type ConvertedMove, failedMove } from './notation'
import { RegExp as patterns } from './patterns'

export function ICCS2Node(move: string, fen: string): ConvertedMove {
  const node = ICCS2Node_NoFen(move)
  return node === 'none' ? failedMove('none') : { move: node, movedFen: fenMovePiece(fen, node) }
}

export function ICCS2Node_NoFen(move: string): string {
  // The pattern is global and keeps its place between tests, so each call needs a fresh one.
  return patterns().ICCS.test(move) ? move.replace('-', '').toLowerCase() : 'none'
}

export function Node2ICCS(move: string, fen: string): ConvertedMove {
  return { move: Node2ICCS_NoFen(move), movedFen: fenMovePiece(fen, move.toLowerCase()) }
}

export function Node2ICCS_NoFen(move: string): string {
  return `${move.slice(0, 2)}-${move.slice(2, 4)}`.toUpperCase()
}
