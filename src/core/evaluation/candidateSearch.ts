import { readWhole } from '@/core/numbers'
import {
  normalizeCandidateRows,
  type CandidateInput,
  type CandidateRow,
  type EngineMove,
} from './engineMoves'
import { CLASSIFICATION_THRESHOLDS } from './moveClass'
import { scoreSortKey, type ScoreType } from './score'
import { readMaxMoves } from './thoroughLimits'
import { capWinPercent, countMaterial, scoreToWinPercent } from './winPercent'

export const DEFAULT_CANDIDATE_DEPTH = 16

/** Milliseconds. */
export const DEFAULT_CANDIDATE_MOVETIME = 2000

/** A candidate is good enough while it loses less than this to the best one. */
export const CANDIDATE_ACCEPT_GAP = CLASSIFICATION_THRESHOLDS.good

export interface SearchRequest {
  fen: string
  depth: number
  /** Milliseconds. */
  movetime?: number
  nodes?: number
  multiPv: number
  /** Nothing searches all moves. */
  searchMoves?: string[] | null
}

/** What one search found, best first. */
export type SearchRow = CandidateInput & { pv?: readonly string[] | null }
export type SearchRows = readonly (SearchRow | null | undefined)[] & {
  /** The rows as they stood at each depth, where the search kept them. */
  readonly iterations?: readonly SearchIteration[]
}
export interface SearchIteration {
  depth: number
  rows: readonly (SearchRow | null | undefined)[]
}
export type Search = (request: SearchRequest) => SearchRows | Promise<SearchRows>

export interface CandidateProgress {
  /** Counts the searches from 1. */
  round: number
  completed: number
  maxMoves: number
  move: string
  depth: number | null
  targetDepth: number
}

export interface CandidateSearchOptions {
  fen: string
  /** Without them only the best move is looked for. */
  legalMoves?: readonly string[]
  depth?: number
  /** Milliseconds for each search. */
  movetime?: number
  nodes?: number
  /** How many good candidates to look for. */
  maxMoves?: number
  threshold?: number
  scoreType?: ScoreType
  /** The best move, when it is known already: it saves the first search. */
  known?: CandidateInput | null
  search?: Search
  onProgress?: (progress: Partial<CandidateProgress>) => void
}

/**
 * Looks for the good moves of a position one search at a time, each without the moves that are
 * already known, so that every candidate gets the full limit. It ends when there are enough, or with
 * the first one that falls clearly behind the best; that one stays in the list as rejected.
 */
export async function analyzeCandidates(options: CandidateSearchOptions): Promise<EngineMove[]> {
  const { fen, search, onProgress } = options
  if (!search) return []
  const limits = readLimits(options)
  const maxMoves = readMaxMoves(options.maxMoves)
  const legalMoves = (options.legalMoves ?? []).filter(Boolean)
  const candidates: EngineMove[] = []
  const isKnown = (move: string) => candidates.some((candidate) => candidate.move === move)
  let round = 0

  const searchBest = async (searchMoves: string[] | null) => {
    round += 1
    onProgress?.({
      round,
      completed: candidates.length,
      maxMoves,
      move: '',
      depth: null,
      targetDepth: limits.depth,
    })
    return normalizeCandidateRows(await search({ fen, ...limits, multiPv: 1, searchMoves })).at(0)
  }

  let best = normalizeCandidateRows([options.known]).at(0) ?? (await searchBest(null))
  while (best && !isKnown(best.move)) {
    const candidate = judge(best, candidates.at(0), options)
    candidates.push({ ...candidate, depth: best.depth ?? limits.depth })
    onProgress?.({ completed: candidates.length })
    if (!candidate.accepted || candidates.length >= maxMoves) break

    const unseen = legalMoves.filter((move) => !isKnown(move))
    if (unseen.length === 0) break
    best = await searchBest(unseen)
  }
  return candidates.toSorted((a, b) => scoreSortKey(b.score) - scoreSortKey(a.score))
}

function readLimits({
  depth = DEFAULT_CANDIDATE_DEPTH,
  movetime = DEFAULT_CANDIDATE_MOVETIME,
  nodes = 0,
}: CandidateSearchOptions): { depth: number; movetime: number; nodes: number } {
  const limits = { depth: readWhole(depth), movetime: readWhole(movetime), nodes: readWhole(nodes) }
  if (limits.depth || limits.movetime || limits.nodes) return limits
  throw new Error('Analysis requires a limit')
}

/** The first candidate is the measure for those after it. */
function judge(
  { move, score, wdl, bound }: CandidateRow,
  first: EngineMove | undefined,
  { fen, scoreType, threshold = CANDIDATE_ACCEPT_GAP }: CandidateSearchOptions,
): EngineMove {
  const winPercent = scoreToWinPercent(score, wdl, { scoreType, material: countMaterial(fen) })
  return {
    move,
    score,
    winPercent,
    accepted: !first || isWithin(threshold, first.winPercent, winPercent),
    ...(bound && { bound }),
    ...(wdl && { wdl }),
  }
}

function isWithin(gap: number, best: number | null | undefined, other: number | null): boolean {
  if (typeof best !== 'number' || other === null) return false
  return capWinPercent(best) - capWinPercent(other) < gap
}
