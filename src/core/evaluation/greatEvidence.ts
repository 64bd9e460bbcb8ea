import { isFiniteNumber, roundToTenth } from '@/core/numbers'
import type { Search, SearchRequest, SearchRows } from './candidateSearch'
import {
  candidateWinPercents,
  isCriticalGap,
  topTwoCandidateGap,
  type CandidateList,
} from './candidateWins'
import { minCandidateDepth, type EngineMove } from './engineMoves'
import type { GreatEvidence } from './nodeAnalysis'
import type { ScoreType } from './score'
import {
  SPECIAL_REVIEW_LIMITS,
  withoutEvidence,
  type ClearHash,
  type EvidenceMap,
  type EvidenceOptions,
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
  const gap = topTwoCandidateGap(rows, fen, scoreType)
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

/** A small lead over the second candidate may vanish when the engine looks further. */
export function needsGreatConfirmation(lead: number | null): boolean {
  return lead !== null && lead < SPECIAL_REVIEW_LIMITS.confirmBelow
}

/** The two best moves of one iteration. */
interface TopTwo {
  move: string
  /** How far it leads the other one. */
  gap: number
  depth: number
}

/** What becomes of a great move once a deeper search has been asked; "none" when it didn't answer. */
export function greatConfirmVerdict(
  move: string,
  lead: number | null,
  deeper: TopTwo | null,
): 'unneeded' | 'none' | 'keep' | 'drop' {
  if (!needsGreatConfirmation(lead)) return 'unneeded'
  if (!deeper) return 'none'
  return deeper.move === move && isCriticalGap(deeper.gap) ? 'keep' : 'drop'
}

/** Searches deeper where the lead isn't clear. Gives nothing when it was cancelled. */
export async function confirmGreat(options: ConfirmOptions): Promise<GreatFinding | null> {
  const { fen, move, great, scoreType, cancelled } = options
  const lead = topTwoCandidateGap(options.candidates, fen, scoreType)
  const baseDepth = options.depth && options.depth > 0 ? options.depth : options.reachedDepth
  if (!great || !needsGreatConfirmation(lead) || !isFiniteNumber(baseDepth)) return { great }

  if (cancelled?.()) return null
  const depth = baseDepth + EXTRA_DEPTH
  const rows = await searchAgain(options, depth)
  if (cancelled?.()) return null

  const deeper = deepestTopTwo(rows, depth, fen, scoreType)
  const verdict = greatConfirmVerdict(move, lead, deeper)
  if (verdict === 'drop') return { great: null }
  if (verdict !== 'keep' || !deeper) return { great }
  return { great: { ...great, confirmDepth: deeper.depth, confirmGap: roundToTenth(deeper.gap) } }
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

/** How far the best line leads the second; nothing unless both came to the same depth. */
export function topTwoGap(rows: SearchRows, fen: string, scoreType?: ScoreType): number | null {
  const [first, second] = rows
  const areComparable = first?.depth === second?.depth && first?.move !== second?.move
  return areComparable ? topTwoCandidateGap(rows, fen, scoreType) : null
}

/** The deepest iteration in which both lines came as far as was asked for. */
function deepestTopTwo(
  rows: SearchRows,
  leastDepth: number,
  fen: string,
  scoreType?: ScoreType,
): TopTwo | null {
  const iterations = rows.iterations ?? [{ rows }]
  for (const { rows: lines } of iterations.toReversed()) {
    const { move, depth } = lines.at(0) ?? {}
    const gap = topTwoGap(lines, fen, scoreType)
    if (gap !== null && move && depth && depth >= leastDepth) return { move, gap, depth }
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
