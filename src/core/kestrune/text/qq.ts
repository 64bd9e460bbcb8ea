import { isMoveText } from '@/core/board/moves'
import type { PlainMoveNode } from '@/core/types'
import { stepListToNode } from '../notation/moveLists'
import { RegExp as patterns } from '../notation/patterns'
import { defaultFen } from '../position/position'

/** Where each piece stands at the start, in the order of the record's piece numbers from 0. */
const startSquares =
  'e9 f9 d9 g9 c9 h9 b9 i9 a9 h7 b7 i6 g6 e6 c6 a6 e0 d0 f0 c0 g0 b0 h0 a0 i0 b2 h2 a3 c3 e3 g3 i3'

export function dataToNode_QQNew(text: string): PlainMoveNode {
  const groups = [...text.matchAll(patterns().QQNew)]
  const moves = groups.map(
    ([, fromRank, fromColumn, toRank, toColumn]) =>
      fileAt(fromColumn) + fromRank + fileAt(toColumn) + toRank,
  )
  return stepListToNode(defaultFen, moves.filter(isMoveText))
}

/** Writes coordinate moves from the start position; the columns count from the right, or mirrored from the left. */
export function moveListToData_QQ(moves: readonly string[], mirrored = false): string {
  const pieces = new Map(startSquares.split(' ').map((square, piece) => [square, piece]))
  const column = (square: string) => {
    const file = square.charCodeAt(0) - 97
    return mirrored ? file : 8 - file
  }
  const groups = moves.map((move, index) => {
    const [from, to] = [move.slice(0, 2), move.slice(2, 4)]
    const piece = pieces.get(from) ?? 0
    pieces.set(to, piece)
    const squares = [from.charAt(1), column(from), to.charAt(1), column(to)]
    return [piece, 32, index % 2 === 0 ? 1 : 0, ...squares, 0, index + 1, 0].join(' ')
  })
  return [1, moves.length, ...groups, ''].join(' ')
}

/** The record's columns run from 0 on the i-file to 8 on the a-file. */
function fileAt(column: string): string {
  return String.fromCharCode(105 - Number(column))
}
