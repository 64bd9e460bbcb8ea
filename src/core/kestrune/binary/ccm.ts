import { isMoveText } from '@/core/board/moves'
import type { PlainMoveNode } from '@/core/types'
import { stepListToNode } from '../notation/moveLists'
import { defaultFen } from '../position/position'

const MOVE_SIZE = 7

/** Reads moves from the usual start, up to what can't be one; a list that holds none gives null. */
export function binaryToNode_CCM(bytes: Uint8Array): PlainMoveNode | null {
  const moves: string[] = []
  for (let at = 1; at + MOVE_SIZE <= bytes.length; at += MOVE_SIZE) {
    const [, , fromFile, toFile, fromRank, toRank] = bytes.subarray(at, at + MOVE_SIZE)
    const move = nameSquare(fromFile, fromRank) + nameSquare(toFile, toRank)
    if (!isMoveText(move)) break
    moves.push(move)
  }
  const isUnreadable = moves.length === 0 && bytes.length > MOVE_SIZE
  return isUnreadable ? null : stepListToNode(defaultFen, moves)
}

/** Files are counted from red's right. */
function nameSquare(file: number, rank: number): string {
  return 'ihgfedcba'.charAt(file) + rank
}
