import { i2s } from './geometry'
import { pieceTargets } from './pieceTargets'
import { checkThreat } from './rules'
import { movePiece } from './situation'
import { toCells } from './toCells'

/** Tests one move without listing the others: long games are replayed move by move. */
export function isLegalMove(fen: string, move: string): boolean {
  const cells = toCells(fen)
  const from = i2s[move.slice(0, 2)]
  const to = i2s[move.slice(2)]
  if (!cells || from === undefined || to === undefined) return false
  return (
    cells[from] >> 4 === cells[0] &&
    pieceTargets(cells, from).includes(to) &&
    !checkThreat(movePiece(cells, from, to))
  )
}
