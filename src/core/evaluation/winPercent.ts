import { boardField } from '@/core/board/position'
import { clamp, isFiniteNumber } from '@/core/numbers'
import type { EngineMove } from './engineMoves'
import type { AnalysedNode } from './nodeAnalysis'
import { ScoreType, type EngineScore, type ScoreInfo } from './score'

/** Moves are judged by win percentages of at most this value, and of at least 100 minus this value. */
export const MAX_WIN_PERCENT = 100 / (1 + 10 ** (-640 / 400))

/** Hundredths of the engine's own unit in a normalised pawn. */
export const PAWN_NORMALIZED_SCALE = 144

/** What a piece counts towards the material that decides how much a centipawn is worth. */
const MATERIAL: Readonly<Record<string, number>> = { r: 10, n: 5, c: 5, b: 3, a: 2, p: 1 }

export interface WinPercentOptions {
  scoreType?: ScoreType
  /** `countMaterial` of the position; only "Elo" scores can do without. */
  material?: number | null
}

export function cpToWinPercent(cp: number): number {
  return 100 / (1 + 10 ** (-cp / 400))
}

export function capWinPercent(value: number): number
export function capWinPercent(value: number | null): number | null
export function capWinPercent(value: number | null): number | null {
  return value === null ? null : clamp(value, 100 - MAX_WIN_PERCENT, MAX_WIN_PERCENT)
}

export function wdlToWinPercent(wdl: readonly number[] | null | undefined): number | null {
  if (!wdl || wdl.length < 3) return null
  const [win, draw, loss] = wdl
  const sum = win + draw + loss
  return sum > 0 ? clamp((100 * (win + draw / 2)) / sum, 0, 100) : null
}

/** The material of both sides; the full set is 110. */
export function countMaterial(fen: string | null | undefined): number | null {
  if (!fen) return null
  let material = 0
  for (const letter of boardField(fen).toLowerCase()) material += MATERIAL[letter] ?? 0
  return material
}

/** The engine's own model of how a score turns into results, as fractions. */
export function materialWdl(
  cp: number,
  material: number,
): { win: number; draw: number; loss: number } {
  const m = clamp(material, 17, 110) / 65
  const a = ((-73.9382 * m + 337.1737) * m - 538.7418) * m + 714.2578
  const b = ((-10.1338 * m + 39.3117) * m - 32.0326) * m + 81.8859
  const win = 1 / (1 + Math.exp((a - cp) / b))
  const loss = 1 / (1 + Math.exp((a + cp) / b))
  return { win, draw: Math.max(0, 1 - win - loss), loss }
}

/**
 * The win percentage of the side to move, not capped. If the engine gave its own shares of wins and draws, they
 * count, and not the score.
 */
export function scoreToWinPercent(
  score: EngineScore | null | undefined,
  wdl: readonly number[] | null = null,
  { scoreType = ScoreType.ELO, material = null }: WinPercentOptions = {},
): number | null {
  const shared = wdlToWinPercent(wdl)
  if (shared !== null) return shared
  if (!score) return null
  if (score.mate !== undefined) return score.mate > 0 ? 100 : 0
  if (scoreType === ScoreType.ELO) return cpToWinPercent(score.cp)
  if (material === null) return null

  const cp = scoreType === ScoreType.PAWN ? (score.cp * PAWN_NORMALIZED_SCALE) / 100 : score.cp
  const { win, draw } = materialWdl(cp, material)
  return 100 * (win + draw / 2)
}

/** The win percentage that a score means in a node's position. */
export function positionWinPercent(
  node: AnalysedNode,
  { score, wdl, scoreType = ScoreType.ELO }: Pick<ScoreInfo, 'score' | 'wdl' | 'scoreType'>,
): number | null {
  // Most scores need no material, and a long game has thousands of positions to count it in.
  const material = scoreType === ScoreType.ELO ? null : countMaterial(node.getFen())
  return scoreToWinPercent(score, wdl, { scoreType, material })
}

/** The win percentage of the side to move at a node. */
export function nodeWinPercent(node: AnalysedNode | null | undefined): number | null {
  const scoreInfo = node?.scoreInfo
  if (!scoreInfo) return null
  return scoreInfo.winPercent ?? positionWinPercent(node, scoreInfo)
}

/** What a candidate leaves to the side to move at a node. */
export function candidateWinPercent(
  node: AnalysedNode,
  { winPercent, score, wdl }: EngineMove,
  /** For scores that don't name their type. */
  defaultType: ScoreType = ScoreType.ELO,
): number | null {
  if (isFiniteNumber(winPercent)) return winPercent
  if (!score) return null
  const { scoreInfo } = node
  const isOfNode = scoreInfo?.score.cp === score.cp && scoreInfo?.score.mate === score.mate
  // The search that scored the node has named this move, and told more than the candidate keeps.
  if (isOfNode) return nodeWinPercent(node)
  const scoreType = scoreInfo?.scoreType ?? defaultType
  return positionWinPercent(node, { score, wdl: wdl ?? undefined, scoreType })
}

/** The win percentage that a node's move left to the player who made it. */
export function winPercentAfter(node: AnalysedNode): number | null {
  const opponent = nodeWinPercent(node)
  return opponent === null ? null : 100 - opponent
}

/** The win percentages of the player who made a node's move. */
export interface MoveWinPercents {
  before: number
  after: number
  afterUncapped: number
}

export function moveWinPercents(node: AnalysedNode): MoveWinPercents | null {
  const before = nodeWinPercent(node.parent)
  const afterUncapped = winPercentAfter(node)
  if (before === null || afterUncapped === null) return null
  return { before: capWinPercent(before), after: capWinPercent(afterUncapped), afterUncapped }
}

interface ScoredRow {
  score: EngineScore | null
  wdl?: readonly number[] | null
}

/** How much better the first row is than the second, both of the position given. */
export function winPercentDifference(
  rowA: ScoredRow | null | undefined,
  rowB: ScoredRow | null | undefined,
  { scoreType = ScoreType.ELO, fen = null }: { scoreType?: ScoreType; fen?: string | null } = {},
): number | null {
  const options = { scoreType, material: countMaterial(fen) }
  const a = rowA ? capWinPercent(scoreToWinPercent(rowA.score, rowA.wdl, options)) : null
  const b = rowB ? capWinPercent(scoreToWinPercent(rowB.score, rowB.wdl, options)) : null
  return a === null || b === null ? null : a - b
}
