import { isMoveText, uciMoveToMoveCord } from '@/core/board/moves'
import { getSide } from '@/core/board/pieces'
import { getPiece } from '@/core/board/position'
import { readNumber } from '@/core/numbers'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { decodeScore, encodeScore } from './cacheScore'
import type { EngineMove } from './engineMoves'
import type { EngineScore } from './score'

/** What a quick analysis keeps; a thorough list is kept whole. */
const MAX_QUICK_MOVES = 5

const THOROUGH = '*'
const TRUNCATED = '~'
const REJECTED = '!'

export interface CachedMoves {
  moves: EngineMove[]
  thorough: boolean
  truncated: boolean
}

/**
 * Writes candidates as "h2e2,b0c2:20": the first one's score is the position's own. A thorough list
 * starts with "*", or with "~" when it was cut short, and marks what it rejected with "!".
 */
export function encodeEngineMoves(
  moves: readonly EngineMove[],
  thorough: boolean,
  truncated: boolean,
): string {
  const kept = thorough ? moves : moves.slice(0, MAX_QUICK_MOVES)
  if (kept.length === 0) return ''
  const entries = kept.map(({ move, score, accepted }, index) => {
    const code = index === 0 ? null : encodeScore(score)
    const mark = thorough && accepted === false ? REJECTED : ''
    return mark + (code === null ? move : `${move}:${code}`)
  })
  const prefix = thorough ? (truncated ? TRUNCATED : THOROUGH) : ''
  return prefix + entries.join(',')
}

export function decodeEngineMoves(text: string, nodeScore: EngineScore | null): CachedMoves {
  const truncated = text.startsWith(TRUNCATED)
  const thorough = truncated || text.startsWith(THOROUGH)
  const moves: EngineMove[] = []
  for (const part of text.slice(thorough ? 1 : 0).split(',')) {
    const entry = part.trim()
    const rejected = entry.startsWith(REJECTED)
    const [move, code] = entry.slice(rejected ? 1 : 0).split(':')
    if (!move) continue
    const ownScore = moves.length === 0 && nodeScore ? { ...nodeScore } : null
    const score = code === undefined ? ownScore : decodeScore(readNumber(code))
    moves.push({ move, score, ...(thorough && { accepted: !rejected }) })
  }
  return { moves, thorough, truncated }
}

/** Whether a move could be made by the side to move, as far as its first square tells. */
export function startsOnOwnPiece(node: MoveTreeNode, move: string): boolean {
  if (!isMoveText(move)) return false
  if (!node.board) return true
  const piece = getPiece(node.board, uciMoveToMoveCord(move)[0])
  return piece !== 0 && getSide(piece) !== node.side
}
