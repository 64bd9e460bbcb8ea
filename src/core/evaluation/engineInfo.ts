import { type EngineMove, NO_MOVE } from './engineMoves'
import type { AnalysedNode } from './nodeAnalysis'
import { ScoreType, type EngineScore, type ScoreInfo, type Wdl } from './score'
import { positionWinPercent } from './winPercent'

/** What an "info" line of the engine says, as far as the evaluation reads it. */
export interface EngineInfo {
  depth?: number
  nodes?: number
  /** Milliseconds. */
  time?: number
  score?: EngineScore
  wdl?: Wdl
  lowerbound?: boolean
  upperbound?: boolean
  /** Moves separated by blanks. */
  pv?: string
}

type ScoredInfo = EngineInfo & { score: EngineScore }

function hasScore(info: EngineInfo | null | undefined): info is ScoredInfo {
  return Boolean(info?.score)
}

function isBound({ lowerbound, upperbound }: EngineInfo): boolean {
  return lowerbound === true || upperbound === true
}

function movesOf({ pv = '' }: EngineInfo): string[] {
  const moves = pv.trim().split(/\s+/)
  return moves[0] === '' || moves[0] === NO_MOVE ? [] : moves
}

export function scoreInfoFromEngineInfo(
  info: ScoredInfo,
  node: AnalysedNode,
  scoreType: ScoreType = ScoreType.ELO,
): ScoreInfo {
  const { score, wdl } = info
  const winPercent = positionWinPercent(node, { score, wdl, scoreType })
  return {
    depth: info.depth ?? 0,
    nodes: info.nodes,
    time: info.time,
    score: { ...score },
    wdl: wdl && [...wdl],
    scoreType,
    winPercent: winPercent ?? undefined,
    ...(isBound(info) && { bound: true }),
  }
}

/** A record gives way to one that is at least as deep. */
export function canReplaceScoreInfo(
  scoreInfo: { depth?: number } | null | undefined,
  depth: number | undefined,
): boolean {
  return scoreInfo?.depth === undefined || scoreInfo.depth <= (depth ?? 0)
}

export function engineMoveFromInfo(info: EngineInfo): EngineMove | null {
  const pv = movesOf(info)
  if (!hasScore(info) || pv.length === 0) return null
  return {
    move: pv[0],
    score: { ...info.score },
    wdl: info.wdl ? [...info.wdl] : null,
    depth: info.depth ?? null,
    pv,
    bound: isBound(info),
  }
}

/**
 * Writes an engine line to the position that it is about, unless a deeper record stands there.
 * Gives the new record.
 */
export function applyEngineInfo(
  node: AnalysedNode | null | undefined,
  info: EngineInfo | null | undefined,
  scoreType: ScoreType = ScoreType.ELO,
  { recordEngineMove = false }: { recordEngineMove?: boolean } = {},
): ScoreInfo | null {
  if (!node || !hasScore(info) || !canReplaceScoreInfo(node.scoreInfo, info.depth)) return null

  const scoreInfo = scoreInfoFromEngineInfo(info, node, scoreType)
  node.scoreInfo = scoreInfo
  const move = movesOf(info).at(0)
  if (recordEngineMove && move) recordBestMove(node, move, scoreInfo)
  return scoreInfo
}

function recordBestMove(node: AnalysedNode, move: string, scoreInfo: ScoreInfo): void {
  const best: EngineMove = { move, score: { ...scoreInfo.score } }
  if (!Number.isFinite(node.thoroughDepth)) {
    node.engineMoves = [best]
    return
  }

  // A thorough list took a search for every row: keep them. A bound is no reason to reorder them.
  if (scoreInfo.bound) return
  const { depth, wdl, winPercent } = scoreInfo
  const others = node.engineMoves?.filter((row) => row.move !== move) ?? []
  node.engineMoves = [{ ...best, depth, accepted: true, wdl, winPercent }, ...others]
}
