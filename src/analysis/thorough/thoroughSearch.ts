import {
  type CandidateRow,
  type EngineMove,
  minCandidateDepth,
} from '@/core/evaluation/engineMoves'
import { reviewSpecialMoves, type SpecialFindings } from '@/core/evaluation/reviewSpecialMoves'
import type { ScoreInfo, ScoreType } from '@/core/evaluation/score'
import { type ClearHash, mergeSpecialEvidence } from '@/core/evaluation/specialEvidence'
import { storeThoroughCandidates } from '@/core/evaluation/thoroughResult'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { type CandidateTools, searchCandidates } from './searchCandidates'

/** Who wants to know: the engine's or the move's panel, a study card, or the analysis of the game. */
export type ThoroughReason = 'panel' | 'card' | 'fixCard' | 'game'

export interface ThoroughSearch {
  node: MoveTreeNode
  fen: string
  legalMoves: readonly string[]
  /** The best move, when it needn't be searched again. */
  known: CandidateRow | null
  limits: {
    depth: number
    /** Milliseconds. */
    movetime: number
    nodes: number
  }
  maxMoves: number
  scoreType: ScoreType
  reason?: ThoroughReason
}

export interface ThoroughSearchTools extends CandidateTools {
  clearHash: ClearHash
}

export interface ThoroughFindings {
  moves: EngineMove[]
  special: SpecialFindings | null
}

/** Finds the good moves of a position, and what makes those special that were played there. */
export async function searchThoroughly(
  wanted: ThoroughSearch,
  tools: ThoroughSearchTools,
): Promise<ThoroughFindings | null> {
  const { fen, legalMoves, known, limits, maxMoves, scoreType } = wanted
  const wish = { fen, legalMoves, known, ...limits, maxMoves, scoreType }
  const moves = await searchCandidates(wish, tools, 'thoroughAnalyzeNode failed')
  if (moves.length === 0 || !tools.isCurrent()) return null
  const special = isForCard(wanted) ? null : await searchSpecial(wanted, moves, tools)
  return tools.isCurrent() ? { moves, special } : null
}

/** A card asks what is right to play, not how remarkable it is. */
function isForCard({ reason }: ThoroughSearch): boolean {
  return reason === 'card' || reason === 'fixCard'
}

/** In a whole game, great moves have their turn when all positions are done. */
function searchSpecial(
  { node, fen, limits, scoreType, reason }: ThoroughSearch,
  moves: EngineMove[],
  { search, clearHash, isCurrent }: ThoroughSearchTools,
): Promise<SpecialFindings> {
  return reviewSpecialMoves({
    fen,
    moves,
    playedMoves: node.next.map(({ move }) => move),
    search,
    ...limits,
    scoreType,
    cancelled: () => !isCurrent(),
    checkObviousness: reason !== 'game',
    clearHash,
  })
}

/** Answers the position's new score, unless a deeper one stood there. */
export function storeFindings(
  { node, fen, limits, scoreType }: ThoroughSearch,
  { moves, special }: ThoroughFindings,
): ScoreInfo | null {
  const depth = minCandidateDepth(moves) ?? limits.depth
  const truncated = depth < limits.depth
  const scoreInfo = storeThoroughCandidates(node, moves, depth, scoreType, { truncated })
  mergeSpecialEvidence(node, fen, 'brilliant', special?.brilliant)
  mergeSpecialEvidence(node, fen, 'great', special?.great)
  return scoreInfo
}
