import { isMoveText } from '@/core/board/moves'
import { ENGINE_BASE_PATH } from '@/core/engineFolder'
import { fenMovePiece } from '@/core/kestrune/position/position'
import { isFiniteNumber, readNumber } from '@/core/numbers'
import { isJsonObject, type JsonObject } from '@/core/records/jsonValue'
import { defaultFirst, walkPreOrder } from '@/core/tree/treeWalk'
import { applyRow, decodeRows, decodeScore, encodeRows, encodeScore } from './cacheRows'
import { canPlay, listLegalMoves } from './legalMoves'
import type {
  AnalysedNode,
  AnalysisParams,
  BrilliantEvidence,
  GreatEvidence,
  MoveEvidence,
  SpecialMoveEvidence,
} from './nodeAnalysis'
import { isSacrificePiece, replayLine, SPECIAL_REVIEW_LIMITS } from './specialEvidence'

/**
 * The analysis of a game, stored beside the tree's text, which has no place for it. It numbers the
 * nodes and so belongs to that text alone: the hash tells.
 */
export interface AnalysisCache {
  v: 1
  h: string
  /** The engine's folder, for whoever looks into a record. */
  eng: string
  rows: string
  review?: CachedEvidence
  pieceBest?: string
  /** The limits: time, depth and nodes. */
  p?: string
}

/** Gives nothing for a tree without a score. */
export function encodeAnalysisCache(root: AnalysedNode, treeText: string): AnalysisCache | null {
  // The text writes every main line first, so that is how its reader will count.
  const nodes = collectNodesPreOrder(root, { defaultFirst: true })
  const rows = encodeRows(nodes)
  if (!rows) return null

  const review = encodeEvidence(nodes)
  const pieceBest = encodePieceBest(nodes)
  const params = encodeAnalysisParams(root.analysisParams)
  return {
    v: 1,
    h: fnv1aHex(treeText),
    eng: ENGINE_BASE_PATH.split('/').findLast(Boolean) ?? 'pikafish',
    rows,
    ...(review && { review }),
    ...(pieceBest && { pieceBest }),
    ...(params && { p: params }),
  }
}

/**
 * Gives a tree that was just read from its text its analysis back. A cache that doesn't fit, or any
 * row of which names a move that can't be played, changes nothing.
 */
export function applyAnalysisCache(
  root: AnalysedNode | null | undefined,
  cache: unknown,
  treeText: string,
): boolean {
  if (!root || !isJsonObject(cache) || cache.v !== 1) return false
  if (typeof cache.rows !== 'string' || typeof cache.h !== 'string') return false
  if (!cache.rows || cache.h.toLowerCase() !== fnv1aHex(treeText)) return false

  const nodes = collectNodesPreOrder(root)
  const rows = decodeRows(cache.rows, nodes)
  if (!rows) return false
  for (const row of rows) applyRow(row)
  applySpecialEvidence(nodes, cache.review)
  decodePieceBest(nodes, cache.pieceBest)
  const params = decodeAnalysisParams(cache.p)
  if (params) root.analysisParams = params
  return true
}

function encodeAnalysisParams(params: AnalysisParams | null | undefined): string | null {
  const text = params ? [params.movetime, params.depth, params.nodes].join('|') : ''
  return decodeAnalysisParams(text) && text
}

export function decodeAnalysisParams(text: unknown): AnalysisParams | null {
  if (typeof text !== 'string') return null
  const limits = text.split('|').map(readNumber)
  if (limits.length !== 3 || !limits.every((limit) => limit >= 0 && limit < Infinity)) return null
  const [movetime, depth, nodes] = limits
  return { movetime, depth, nodes }
}

/** The evidence for special moves, with the number of each entry's node. */
interface CachedEvidence {
  v: 1
  entries: (SpecialMoveEvidence & { i: number })[]
}

function encodeEvidence(nodes: readonly AnalysedNode[]): CachedEvidence | null {
  const entries = nodes.flatMap((node, i) => {
    const evidence = node.specialMoveEvidence
    if (!evidence || evidence.fen !== node.getFen()) return []
    const proved = Object.entries(evidence.moves).filter(
      ([, { brilliant, great }]) => brilliant ?? great,
    )
    return proved.length > 0 ? [{ i, fen: evidence.fen, moves: Object.fromEntries(proved) }] : []
  })
  return entries.length > 0 ? { v: 1, entries } : null
}

/** Takes over what fits the tree, move by move, and drops the rest. */
function applySpecialEvidence(nodes: readonly AnalysedNode[], section: unknown): void {
  if (!isJsonObject(section) || section.v !== 1 || !Array.isArray(section.entries)) return
  for (const entry of section.entries) {
    if (!isJsonObject(entry) || !isJsonObject(entry.moves)) continue
    const node = typeof entry.i === 'number' ? nodes[entry.i] : undefined
    const fen = node?.getFen()
    if (!node || !fen || entry.fen !== fen) continue
    const moves = decodeMoves(fen, entry.moves)
    if (Object.keys(moves).length > 0) node.specialMoveEvidence = { fen, moves }
  }
}

function decodeMoves(fen: string, stored: JsonObject): Record<string, MoveEvidence> {
  const moves: Record<string, MoveEvidence> = {}
  for (const move of listLegalMoves(fen)) {
    const evidence = stored[move]
    const known = isJsonObject(evidence) ? decodeMove(fenMovePiece(fen, move), evidence) : null
    if (known) moves[move] = known
  }
  return moves
}

/** A move with one bad part loses the good one too. */
function decodeMove(positionAfter: string, { great, brilliant }: JsonObject): MoveEvidence | null {
  const knownGreat = isPresent(great) ? decodeGreat(great) : undefined
  const knownBrilliant = isPresent(brilliant)
    ? decodeBrilliant(positionAfter, brilliant)
    : undefined
  if (knownGreat === null || knownBrilliant === null) return null
  if (!knownGreat && !knownBrilliant) return null
  return {
    ...(knownGreat && { great: knownGreat }),
    ...(knownBrilliant && { brilliant: knownBrilliant }),
  }
}

function isPresent(value: unknown): boolean {
  return value !== undefined && value !== null
}

function decodeGreat(value: unknown): GreatEvidence | null {
  if (!isJsonObject(value)) return null
  const { shallowDepth, shallowGap, confirmDepth, confirmGap } = value
  if (!isDepth(shallowDepth) || !isGap(shallowGap)) return null
  if (!isPresent(confirmDepth) && !isPresent(confirmGap)) return { shallowDepth, shallowGap }
  if (!isDepth(confirmDepth) || !isGap(confirmGap)) return null
  return { shallowDepth, shallowGap, confirmDepth, confirmGap }
}

function isDepth(value: unknown, least = 1): value is number {
  return isFiniteNumber(value) && Number.isInteger(value) && value >= least
}

function isGap(value: unknown): value is number {
  return isFiniteNumber(value) && Math.abs(value) <= 100
}

function decodeBrilliant(positionAfter: string, value: unknown): BrilliantEvidence | null {
  if (!isJsonObject(value)) return null
  const { reply, piece, loss, acceptedWin, acceptedMate = null, depth, line, regains } = value
  if (!isSacrificePiece(piece) || typeof regains !== 'boolean') return null
  if (!isFiniteNumber(loss) || loss < SPECIAL_REVIEW_LIMITS.sacrificeLoss) return null
  if (!isFiniteNumber(acceptedWin) || acceptedWin < 0 || acceptedWin > 100) return null
  if (acceptedMate !== null && !isDepth(acceptedMate)) return null
  if (!isDepth(depth, SPECIAL_REVIEW_LIMITS.minDepth)) return null
  if (!isLine(line) || line[0] !== reply) return null
  const replayed = replayLine(positionAfter, line).line
  if (replayed.length !== line.length) return null
  return { reply, piece, loss, acceptedWin, acceptedMate, depth, line: replayed, regains }
}

function isLine(value: unknown): value is string[] {
  return Array.isArray(value) && value.length > 0 && value.every((move) => typeof move === 'string')
}

/** Writes the best move of each moved piece as "number:move:score". */
function encodePieceBest(nodes: readonly AnalysedNode[]): string {
  const entries = nodes.flatMap(({ pieceBest }, number) =>
    pieceBest && isMoveText(pieceBest.move)
      ? [`${number}:${pieceBest.move}:${encodeScore(pieceBest.score) ?? ''}`]
      : [],
  )
  return entries.join(';')
}

/** Takes over the entries that fit their node's move and drops the rest. */
function decodePieceBest(nodes: readonly AnalysedNode[], text: unknown): void {
  if (typeof text !== 'string') return
  for (const part of text.split(';')) {
    const [, number, move, code] = /^(\d+):([a-i]\d[a-i]\d):(-?\d+)?$/.exec(part) ?? []
    const node = nodes[Number(number)]
    if (!node?.parent || node.move.slice(0, 2) !== move.slice(0, 2)) continue
    if (!canPlay(node.parent.getFen() ?? '', move)) continue
    node.pieceBest = { move, score: code ? decodeScore(Number(code)) : null }
  }
}

/** All nodes, a node before its children; these in order, or with the main line first. */
export function collectNodesPreOrder(
  root: AnalysedNode,
  options: { defaultFirst?: boolean } = {},
): AnalysedNode[] {
  return [...walkPreOrder(root, options.defaultFirst ? defaultFirst<AnalysedNode> : undefined)]
}

const OFFSET_BASIS = 2_166_136_261
const PRIME = 16_777_619

/** 32-bit FNV-1a over the text's UTF-16 units, low byte first, as 8 hexadecimal digits. */
export function fnv1aHex(text: string): string {
  let hash = OFFSET_BASIS
  for (let index = 0; index < text.length; index++) {
    const unit = text.charCodeAt(index)
    hash = Math.imul(hash ^ (unit & 0xff), PRIME)
    hash = Math.imul(hash ^ (unit >>> 8), PRIME)
  }
  return (hash >>> 0).toString(16).padStart(8, '0')
}
