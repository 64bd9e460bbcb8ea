import { fenMovePiece } from '@/core/kestrune/position/position'
import { legalMoveList } from '@/core/kestrune/rules/rules'
import type { Random } from './mutate'

/** The positions of a game of random legal moves, the start included, and the moves between them. */
export function playRandomGame(
  start: string,
  length: number,
  random: Random,
): { positions: string[]; moves: string[] } {
  const positions = [start]
  const moves: string[] = []
  for (let fen = start; moves.length < length; positions.push(fen)) {
    const legal = legalMoveList(fen)
    if (legal.length === 0) break
    const move = legal[random(legal.length)]
    moves.push(move)
    fen = fenMovePiece(fen, move)
  }
  return { positions, moves }
}
