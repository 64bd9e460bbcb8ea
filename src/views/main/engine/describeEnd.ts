import type { Xiangqi } from '@/core/game/xiangqi'
import { translate } from '@/locales'

/** Who has lost, in the user's words; null while there are moves. */
export function describeEnd({ board, turn, isStalemated, isInCheck }: Xiangqi): string | null {
  if (!isStalemated(board, turn)) return null
  const side = turn === 'w' ? 'red' : 'black'
  return translate(`gui.chessDbStatus.${side}${isInCheck(board, turn) ? 'Mated' : 'Stalemate'}`)
}
