import { isMoveText, uciMoveToMoveCord } from '@/core/board/moves'
import { getSide } from '@/core/board/pieces'
import { getPiece } from '@/core/board/position'
import { clamp, isFiniteNumber, readNumber } from '@/core/numbers'
import type { EngineMove } from './engineMoves'
import type { AnalysedNode } from './nodeAnalysis'
import {
  normalizeScore,
  ScoreType,
  type EngineScore,
  type LooseScore,
  type ScoreInfo,
} from './score'
import { nodeWinPercent } from './winPercent'

/** Mates lie above all centipawns: a mate in 3 is 31997, being mated in 3 is -31997. */
const MATE = 32_000
const FIRST_MATE = 30_000

/** In place of the draws: the engine gave no shares. */
const NO_SHARES = -1

/** What a quick analysis keeps; a thorough list is kept whole. */
const MAX_QUICK_MOVES = 5

const THOROUGH = '*'
const TRUNCATED = '~'
const REJECTED = '!'
const BOUND = '?'

interface CachedMoves {
  moves: EngineMove[]
  thorough: boolean
  truncated: boolean
}

/** A row whose every part fits its node. */
interface CachedRow {
  node: AnalysedNode
  scoreInfo: ScoreInfo | null
  candidates: CachedMoves
  thoroughDepth: number
}

/**
 * One row for each node with a score: its distance from the row before, depth, score, wins and draws
 * per mille, and candidates. A thorough list adds its depth where that isn't the score's, and how
 * likely each candidate wins.
 */
export function encodeRows(nodes: readonly AnalysedNode[]): string {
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

function encodeNode(node: AnalysedNode): (string | number)[] | null {
  const { scoreInfo, thoroughDepth, thoroughTruncated = false } = node
  const score = encodeScore(scoreInfo?.score)
  if (!scoreInfo || score === null) return null

  const depth = roundDepth(scoreInfo.depth)
  const moves = (node.engineMoves ?? []).filter(({ move }) => startsOnOwnPiece(node, move))
  const thorough = isFiniteNumber(thoroughDepth) && moves.length > 0
  const candidates = encodeEngineMoves(moves, score, thorough, thoroughTruncated)
  const fields = [depth, score, ...winDrawPerMille(node), candidates]
  if (!thorough) return fields
  const listDepth = roundDepth(thoroughDepth)
  const chances = encodeChances(moves)
  if (chances) return [...fields, listDepth === depth ? '' : listDepth, chances]
  return listDepth === depth ? fields : [...fields, listDepth]
}

function roundDepth(depth: number): number {
  return isFiniteNumber(depth) ? Math.round(depth) : 0
}

function winDrawPerMille(node: AnalysedNode): [win: number, draw: number] {
  const [win, draw, loss] = node.scoreInfo?.wdl ?? [0, 0, 0]
  const sum = win + draw + loss
  if (!isFiniteNumber(sum) || sum <= 0) {
    return [clampPerMille(10 * (nodeWinPercent(node) ?? 50)), NO_SHARES]
  }
  const wins = clampPerMille((win * 1000) / sum)
  return [wins, Math.min(clampPerMille((draw * 1000) / sum), 1000 - wins)]
}

/** Reads all rows, or nothing at all when one of them doesn't fit the tree. */
export function decodeRows(text: string, nodes: readonly AnalysedNode[]): CachedRow[] | null {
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

function decodeRow(node: AnalysedNode, fields: readonly string[]): CachedRow | null {
  const [depth, code, win, draw] = fields.slice(1, 5).map(readNumber)
  const thoroughDepth = fields[6] ? readNumber(fields[6]) : depth
  if (![depth, code, win, draw, thoroughDepth].every(isFiniteNumber) || draw < NO_SHARES)
    return null

  const score = decodeScore(code)
  const candidates = decodeEngineMoves(fields[5] ?? '', score)
  if (!candidates.moves.every(({ move }) => startsOnOwnPiece(node, move))) return null
  if (!decodeChances(candidates.moves, fields[7])) return null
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

/**
 * Writes candidates as "h2e2,b0c2:20": the first one's score is the position's own, unless a deeper
 * search has put another there. A thorough list starts with "*", or with "~" when it was cut short,
 * and marks what it rejected with "!".
 */
function encodeEngineMoves(
  moves: readonly EngineMove[],
  nodeCode: number,
  thorough: boolean,
  truncated: boolean,
): string {
  const kept = thorough ? moves : moves.slice(0, MAX_QUICK_MOVES)
  if (kept.length === 0) return ''
  const entries = kept.map(({ move, score, accepted }, index) => {
    const code = encodeScore(score)
    const isOwnScore = index === 0 && (!thorough || code === nodeCode)
    const mark = thorough && accepted === false ? REJECTED : ''
    return mark + (code === null || isOwnScore ? move : `${move}:${code}`)
  })
  const prefix = thorough ? (truncated ? TRUNCATED : THOROUGH) : ''
  return prefix + entries.join(',')
}

function decodeEngineMoves(text: string, nodeScore: EngineScore | null): CachedMoves {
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

/**
 * Writes the candidates' win percentages as "54.5,,48?", the last of them a mere bound. They can't be
 * worked out from the scores alone, and a difference of a tenth can make or unmake a brilliant move.
 */
function encodeChances(moves: readonly EngineMove[]): string {
  const chances = moves.map(
    ({ winPercent, bound }) =>
      (isFiniteNumber(winPercent) ? String(winPercent) : '') + (bound ? BOUND : ''),
  )
  return chances.some(Boolean) ? chances.join(',') : ''
}

/** Completes the candidates of a list. False means that a win percentage is none. */
function decodeChances(moves: readonly EngineMove[], text = ''): boolean {
  const chances = text.split(',')
  for (const [index, move] of moves.entries()) {
    const chance = chances[index] ?? ''
    const isBound = chance.endsWith(BOUND)
    const percent = isBound ? chance.slice(0, -1) : chance
    if (isBound) move.bound = true
    if (!percent) continue
    move.winPercent = readNumber(percent)
    if (!(move.winPercent >= 0 && move.winPercent <= 100)) return false
  }
  return true
}

/** Whether a move could be made by the side to move, as far as its first square tells. */
function startsOnOwnPiece(node: AnalysedNode, move: string): boolean {
  if (!isMoveText(move)) return false
  if (!node.board) return true
  const piece = getPiece(node.board, uciMoveToMoveCord(move)[0])
  return piece !== 0 && getSide(piece) !== node.side
}

export function encodeScore(score: LooseScore | null | undefined): number | null {
  const known = normalizeScore(score)
  if (!known) return null
  if (known.mate === undefined) return clamp(Math.round(known.cp), 1 - FIRST_MATE, FIRST_MATE - 1)
  const moves = Math.min(Math.abs(known.mate), MATE - FIRST_MATE)
  return known.mate < 0 ? moves - MATE : MATE - moves
}

export function decodeScore(code: number): EngineScore | null {
  if (!isFiniteNumber(code) || Math.abs(code) > MATE) return null
  if (Math.abs(code) < FIRST_MATE) return { cp: code }
  const mate = MATE - Math.abs(code)
  return { mate: code < 0 ? 0 - mate : mate }
}

export function clampPerMille(value: number): number {
  return isFiniteNumber(value) ? clamp(Math.round(value), 0, 1000) : 0
}
