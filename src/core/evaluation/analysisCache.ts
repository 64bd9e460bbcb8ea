import { ENGINE_BASE_PATH } from '@/core/engineFolder'
import { readNumber } from '@/core/numbers'
import { isJsonObject } from '@/core/records/jsonValue'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { applySpecialEvidence, encodeEvidence, type CachedEvidence } from './cacheEvidence'
import { decodePieceBest, encodePieceBest } from './cachePieceBest'
import { applyRow, decodeRows, encodeRows } from './cacheRows'
import { fnv1aHex } from './fnv1a'
import type { AnalysisParams } from './nodeAnalysis'
import { collectNodesPreOrder } from './nodeOrder'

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
export function encodeAnalysisCache(root: MoveTreeNode, treeText: string): AnalysisCache | null {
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
  root: MoveTreeNode | null | undefined,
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
