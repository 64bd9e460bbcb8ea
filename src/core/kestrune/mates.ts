import { fenChangePlayer, fenMovePiece } from './position'
import { trustedFen } from './positionText'
import { checkThreat, hasLegalMove, legalList, legalMoveList } from './rules'
import { playMove } from './situation'
import { toCells, type Position } from './toCells'

/** True when the side to move can mate at once. */
export function hasKillMove(position: Position): boolean {
  const cells = toCells(position)
  return cells !== null && legalList(cells).some(([from, to]) => isMate(playMove(cells, from, to)))
}

/** The moves that mate at once. */
export function killMove(fen: string): string[] {
  const start = trustedFen(fen)
  return legalMoveList(start).filter((move) => isMate(fenMovePiece(start, move)))
}

/** True when the last move threatens mate: the side to move isn't in check but would be mated next. */
export function checkKill(fen: string): boolean {
  const start = trustedFen(fen)
  return !checkThreat(start) && hasKillMove(fenChangePlayer(start))
}

function isMate(position: Position): boolean {
  return checkThreat(position) && !hasLegalMove(position)
}
