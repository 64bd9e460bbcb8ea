import { shortFen } from '@/core/board/position'
import { fenMovePiece } from '../position/position'
import { checkKill, checkThreat, legalMoveList } from './rules'

/** The start and twelve moves, six of each side: a shorter line can't hold a forbidden repetition. */
const shortestLine = 13
const shortestRun = 6
const tooOften = 3

/**
 * The moves that perpetual check forbids the side to move at the end of a line. A line is the start
 * position followed by its moves.
 */
export function repeatLongThreatMove(nodeList: readonly string[]): string[] {
  if (nodeList.length < shortestLine) return []

  const positions = replay(nodeList)
  const checks: string[] = []
  for (let at = positions.length - 2; at >= 0 && checkThreat(positions[at]); at -= 2) {
    const replyGaveCheck = checkThreat(positions[at + 1])
    if (replyGaveCheck) break
    checks.push(shortFen(positions[at]))
  }
  if (checks.length < shortestRun) return []

  const last = positions[positions.length - 1]
  return legalMoveList(last).filter((move) => isTooOften(checks, fenMovePiece(last, move)))
}

/** The moves that perpetual threat of mate forbids; none when it would forbid every move. */
export function repeatLongKillMove(nodeList: readonly string[]): string[] {
  if (nodeList.length < shortestLine || repeatLongThreatMove(nodeList).length > 0) return []

  const positions = replay(nodeList)
  const checks: string[] = []
  let mateThreats = 0
  for (let at = positions.length - 2; at >= 0; at -= 2) {
    if (checkThreat(positions[at])) checks.push(shortFen(positions[at]))
    else if (checkKill(positions[at])) mateThreats += 1
    else break
  }
  if (checks.length + mateThreats < shortestRun) return []

  const last = positions[positions.length - 1]
  const moves = legalMoveList(last)
  const forbidden = moves.filter((move) => {
    const after = fenMovePiece(last, move)
    return checkKill(after) ? mateThreats >= tooOften : isTooOften(checks, after)
  })
  return forbidden.length === moves.length ? [] : forbidden
}

function replay([start, ...moves]: readonly string[]): string[] {
  const positions = [start]
  for (const move of moves) positions.push(fenMovePiece(positions[positions.length - 1], move))
  return positions
}

function isTooOften(seen: readonly string[], fen: string): boolean {
  const short = shortFen(fen)
  return seen.filter((position) => position === short).length >= tooOften
}
