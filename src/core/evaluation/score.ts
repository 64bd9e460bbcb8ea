import { isFiniteNumber } from '@/core/numbers'
import type { Side } from '@/core/types'

/** The kind of centipawn score that the engine reports; the values are those of its option "ScoreType". */
export const ScoreType = {
  ELO: 'Elo',
  PAWN: 'PawnValueNormalized',
  RAW: 'Raw',
} as const
export type ScoreType = (typeof ScoreType)[keyof typeof ScoreType]

/**
 * A score from the side to move's view. A positive mate is the number of moves in which that side
 * mates, a negative one the number in which it is mated; mate 0 stands for a position without a
 * legal move.
 */
export type EngineScore = { cp: number; mate?: undefined } | { mate: number; cp?: undefined }

/** A score as an engine line or a stored text may give it, whole or not. */
export interface LooseScore {
  cp?: number | null
  mate?: number | null
}

/** Per mille, for the side to move. */
export type Wdl = [win: number, draw: number, loss: number]

/** The evaluation of a position, for its side to move. */
export interface ScoreInfo {
  depth: number
  nodes?: number
  /** Milliseconds. */
  time?: number
  score: EngineScore
  wdl?: Wdl
  /** Missing in scores that were read from comments. They count as "Elo". */
  scoreType?: ScoreType
  /** 0 to 100, not capped. */
  winPercent?: number
  /** The engine reported only a lower or upper bound. */
  bound?: true
}

/** Larger than any score in centipawns, so that every mate comes before or after all of those. */
const MATE_KEY = 1e9

export function normalizeScore(score: LooseScore | null | undefined): EngineScore | null {
  if (isFiniteNumber(score?.mate)) return { mate: score.mate }
  if (isFiniteNumber(score?.cp)) return { cp: score.cp }
  return null
}

/** The better a score is for the side to move, the larger the key. */
export function scoreSortKey(score: LooseScore | null | undefined): number {
  const known = normalizeScore(score)
  if (!known) return Number.NEGATIVE_INFINITY
  if (known.mate === undefined) return known.cp
  return known.mate >= 0 ? MATE_KEY - known.mate : -MATE_KEY - known.mate
}

/** Turns a score of the side to move into the view of the side at the bottom of the board. */
export function orientScore(score: EngineScore, side: Side, flipped: boolean): EngineScore {
  const isOwn = (side === 'w') !== flipped
  // Subtracting keeps 0 from becoming -0.
  const orient = (value: number) => (isOwn ? value : 0 - value)
  return score.mate === undefined ? { cp: orient(score.cp) } : { mate: orient(score.mate) }
}

/** The record of a position without a legal move: whoever is to move there has lost. */
export function terminalScoreInfo(scoreType: ScoreType = ScoreType.ELO): ScoreInfo {
  return { depth: 0, score: { mate: 0 }, scoreType, winPercent: 0 }
}

export function isTerminalScoreInfo(scoreInfo: ScoreInfo | null | undefined): boolean {
  return scoreInfo?.score.mate === 0
}
