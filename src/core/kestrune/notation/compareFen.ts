/*
 * Finds the move between two positions by comparing their boards point by point, then writes it in
 * the chosen notation. When there is no move, the answer is that notation's own word for failure.
 */
import { b2i } from '../position/geometry'
import { fenToArray, trustedFen } from '../position/position'
import { nameInChinese } from './chineseNotation'
import { Node2ICCS_NoFen } from './iccs'
import { defaultOptions } from './notation'
import { Node2WXF } from './wxf'

/** The move that leads from one position to the next, in the notation asked for. */
export function compareFen(before: string, after: string, notation?: string): string {
  const start = trustedFen(before)
  const move = findMove(fenToArray(start), fenToArray(trustedFen(after)))
  switch (notation) {
    case 'node':
      return move ?? 'none'
    case 'iccs':
      return move ? Node2ICCS_NoFen(move) : 'Error'
    case 'wxf':
      return move ? Node2WXF(move, start).move : 'None'
    default:
      return move ? nameInChinese(move, start, defaultOptions).move : '无效着法'
  }
}

/**
 * The point that became empty is the origin and the other changed one the target, so captures need
 * no special case. Equal boards give null; among several changes of one kind the last counts.
 */
function findMove(before: readonly string[], after: readonly string[]): string | null {
  let from = ''
  let to = ''
  for (const [index, letter] of before.entries()) {
    if (letter === after[index]) continue
    if (after[index] === '*') from = b2i[index]
    else to = b2i[index]
  }
  return from && to ? from + to : null
}
