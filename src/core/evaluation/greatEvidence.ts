import { isFiniteNumber, roundToTenth } from '@/core/numbers'
import type { Search, SearchRequest, SearchRows } from './candidateSearch'
import { candidateWinPercents, isCriticalGap, topTwoGap, type CandidateList } from './candidateWins'
import { minCandidateDepth, type EngineMove } from './engineMoves'
import type { ClearHash, EvidenceOptions } from './evidenceOptions'
import type { ScoreType } from './score'
import {
  SPECIAL_REVIEW_LIMITS,
  withoutEvidence,
  type EvidenceMap,
  type GreatEvidence,
} from './specialEvidence'

/** How much further than the analysis a confirmation goes. */
const EXTRA_DEPTH = 2
const EXTRA_MOVETIME = 1500
const EXTRA_NODES = 1_200_000

/** The answer of a search about a great move; no evidence when it isn't one. */
export interface GreatFinding {
  great: GreatEvidence | null
}

/** The best move, when it was played and the second one is far behind. */
export function greatMoveCandidate({
  playedMoves,
  ...list
}: CandidateList & { playedMoves: readonly string[] }): string | null {
  const wins = candidateWinPercents(list)
  const move = list.candidates?.at(0)?.move
  if (!wins || !move || !playedMoves.includes(move)) return null
  return isCriticalGap(wins[0] - wins[1]) ? move : null
}

interface ShallowOptions {
  fen: string
  move: string
  search: Search
  scoreType?: ScoreType
}

/** A move that a glance finds, and finds far ahead, is obvious and no great one. */
export async function checkGreatShallow({
  fen,
  move,
  search,
  scoreType,
}: ShallowOptions): Promise<GreatFinding | null> {
  const { shallowDepth } = SPECIAL_REVIEW_LIMITS
  const rows = await search({ fen, depth: shallowDepth, multiPv: 2 })
  const gap = topTwoGap(rows, fen, scoreType)
  if (gap === null) return null
  const shallowGap = roundToTenth(gap)
  const isObvious = rows[0]?.move === move && isCriticalGap(shallowGap)
  return { great: isObvious ? null : { shallowDepth, shallowGap } }
}

interface ConfirmOptions extends ShallowOptions {
  candidates: readonly EngineMove[]
  great: GreatEvidence | null
  /** The depth that was asked for; 0 when time or nodes set the limit. */
  depth?: number
  /** The depth that the candidates reached. */
  reachedDepth: number | null | undefined
  movetime?: number
  nodes?: number
  cancelled?: () => boolean
}

/** Searches deeper where the lead isn't clear. Gives nothing when it was cancelled. */
export async function confirmGreat(options: ConfirmOptions): Promise<GreatFinding | null> {
  const { fen, move, great, scoreType, cancelled } = options
  const lead = topTwoGap(options.candidates, fen, scoreType)
  if (!great || lead === null || lead >= SPECIAL_REVIEW_LIMITS.confirmBelow) return { great }

  const baseDepth = options.depth && options.depth > 0 ? options.depth : options.reachedDepth
  if (!isFiniteNumber(baseDepth)) return { great }
  if (cancelled?.()) return null
  const depth = baseDepth + EXTRA_DEPTH
  const rows = await searchAgain(options, depth)
  if (cancelled?.()) return null

  const reached = deepestComparison(rows, depth, fen, scoreType)
  if (!reached) return { great }
  if (reached.move !== move || !isCriticalGap(reached.gap)) return { great: null }
  return { great: { ...great, confirmDepth: reached.depth, confirmGap: roundToTenth(reached.gap) } }
}

function confirmSearchRequest(
  { fen, movetime = 0, nodes = 0 }: ConfirmOptions,
  depth: number,
): SearchRequest {
  return {
    fen,
    depth,
    movetime: movetime > 0 ? movetime + EXTRA_MOVETIME : 0,
    nodes: nodes > 0 ? nodes + EXTRA_NODES : 0,
    multiPv: 2,
  }
}

async function searchAgain(options: ConfirmOptions, depth: number): Promise<SearchRows> {
  try {
    return await options.search(confirmSearchRequest(options, depth))
  } catch (error) {
    console.warn('special move review: great confirmation failed', error)
    return []
  }
}

/** The deepest iteration in which both lines came as far as was asked for. */
function deepestComparison(
  rows: SearchRows,
  leastDepth: number,
  fen: string,
  scoreType?: ScoreType,
): { move: string; gap: number; depth: number } | null {
  const iterations = rows.iterations ?? [{ depth: rows.at(0)?.depth ?? 0, rows }]
  for (const { depth, rows: lines } of iterations.toReversed()) {
    const [first, second] = lines
    const isWhole = first?.depth === depth && second?.depth === depth && first.move !== second.move
    const gap = isWhole && depth >= leastDepth ? topTwoGap(lines, fen, scoreType) : null
    if (gap !== null && first?.move) return { move: first.move, gap, depth }
  }
  return null
}

/**
 * Looks for evidence that the best move was hard to find. Needs an engine that has forgotten the
 * position, so it gives nothing when its hash table can't be cleared, as when it was cancelled.
 */
export async function collectGreatEvidence(
  options: EvidenceOptions & { clearHash: ClearHash },
): Promise<EvidenceMap<GreatEvidence> | null> {
  const { fen, moves, playedMoves = [], search, scoreType, cancelled, clearHash } = options
  if (cancelled?.()) return null
  const evidence: EvidenceMap<GreatEvidence> = withoutEvidence(playedMoves)
  const reachedDepth = minCandidateDepth(moves)
  const list = { fen, candidates: moves, depth: reachedDepth, scoreType }
  const move = greatMoveCandidate({ ...list, playedMoves: Object.keys(evidence) })
  if (!move || !search) return evidence

  if (!(await clearHash()) || cancelled?.()) return null
  const shallow = await checkGreatShallow({ fen, move, search, scoreType })
  if (cancelled?.()) return null
  const great = shallow?.great ?? null
  const finding = await confirmGreat({
    ...options,
    search,
    move,
    candidates: moves,
    great,
    reachedDepth,
  })
  return finding && { ...evidence, [move]: finding.great }
}
