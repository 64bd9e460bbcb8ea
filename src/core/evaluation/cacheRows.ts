import { isFiniteNumber, readNumber } from '@/core/numbers'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import {
  decodeEngineMoves,
  encodeEngineMoves,
  startsOnOwnPiece,
  type CachedMoves,
} from './cacheMoves'
import { clampPerMille, decodeScore, encodeScore } from './cacheScore'
import { ScoreType, type ScoreInfo } from './score'
import { nodeWinPercent } from './winPercent'

/** In place of the draws: the engine gave no shares. */
const NO_SHARES = -1

/** A row whose every part fits its node. */
interface CachedRow {
  node: MoveTreeNode
  scoreInfo: ScoreInfo | null
  candidates: CachedMoves
  thoroughDepth: number
}

/**
 * One row for each node with a score: its distance from the row before, depth, score, wins and draws
 * per mille, candidates, and the depth of a thorough list where that isn't the score's.
 */
export function encodeRows(nodes: readonly MoveTreeNode[]): string {
  const rows: string[] = []
  let previous = 0
  for (const [number, node] of nodes.entries()) {
    const fields = encodeNode(node)
    if (!fields) continue
    rows.push([number - previous, ...fields].join('|'))
    previous = number
  }
  return rows.join(';')
}

function encodeNode(node: MoveTreeNode): (string | number)[] | null {
  const { scoreInfo, thoroughDepth, thoroughTruncated = false } = node
  const score = encodeScore(scoreInfo?.score)
  if (!scoreInfo || score === null) return null

  const depth = roundDepth(scoreInfo.depth)
  const moves = (node.engineMoves ?? []).filter(({ move }) => startsOnOwnPiece(node, move))
  const thorough = isFiniteNumber(thoroughDepth) && moves.length > 0
  const candidates = encodeEngineMoves(moves, thorough, thoroughTruncated)
  const fields = [depth, score, ...winDrawPerMille(node), candidates]
  const listDepth = thorough ? roundDepth(thoroughDepth) : depth
  return listDepth === depth ? fields : [...fields, listDepth]
}

function roundDepth(depth: number): number {
  return isFiniteNumber(depth) ? Math.round(depth) : 0
}

function winDrawPerMille(node: MoveTreeNode): [win: number, draw: number] {
  const [win, draw, loss] = node.scoreInfo?.wdl ?? [0, 0, 0]
  const sum = win + draw + loss
  if (!isFiniteNumber(sum) || sum <= 0) {
    return [clampPerMille(10 * (nodeWinPercent(node) ?? 50)), NO_SHARES]
  }
  const wins = clampPerMille((win * 1000) / sum)
  return [wins, Math.min(clampPerMille((draw * 1000) / sum), 1000 - wins)]
}

/** Reads all rows, or nothing at all when one of them doesn't fit the tree. */
export function decodeRows(text: string, nodes: readonly MoveTreeNode[]): CachedRow[] | null {
  const rows: CachedRow[] = []
  let number = 0
  for (const part of text.split(';').filter(Boolean)) {
    const fields = part.split('|')
    const delta = readNumber(fields[0])
    if (!Number.isInteger(delta) || delta < 0) return null
    number += delta
    const row = number < nodes.length ? decodeRow(nodes[number], fields) : null
    if (!row) return null
    rows.push(row)
  }
  return rows
}

function decodeRow(node: MoveTreeNode, fields: readonly string[]): CachedRow | null {
  const [depth, code, win, draw] = fields.slice(1, 5).map(readNumber)
  const thoroughDepth = fields[6] ? readNumber(fields[6]) : depth
  if (![depth, code, win, draw, thoroughDepth].every(isFiniteNumber) || draw < NO_SHARES)
    return null

  const score = decodeScore(code)
  const candidates = decodeEngineMoves(fields[5] ?? '', score)
  if (!candidates.moves.every(({ move }) => startsOnOwnPiece(node, move))) return null
  const scoreInfo = score && { depth, score, scoreType: ScoreType.ELO, ...decodeShares(win, draw) }
  return { node, scoreInfo, candidates, thoroughDepth }
}

/** Without shares the win percentage is worked out from the score when it is needed. */
function decodeShares(win: number, draw: number): Pick<ScoreInfo, 'wdl' | 'winPercent'> {
  if (draw < 0) return {}
  const wins = clampPerMille(win)
  const draws = Math.min(clampPerMille(draw), 1000 - wins)
  return { wdl: [wins, draws, 1000 - wins - draws], winPercent: (wins + draws / 2) / 10 }
}

export function applyRow({ node, scoreInfo, candidates, thoroughDepth }: CachedRow): void {
  if (!scoreInfo) return
  const { moves, thorough, truncated } = candidates
  node.scoreInfo = scoreInfo
  node.engineMoves = moves.length > 0 ? moves : null
  node.specialMoveEvidence = null
  node.thoroughDepth = thorough ? thoroughDepth : null
  node.thoroughTruncated = truncated
}
