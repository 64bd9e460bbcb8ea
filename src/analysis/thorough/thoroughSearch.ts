import {
  analyzeCandidates,
  type CandidateProgress,
  type SearchRequest,
  type SearchRows,
} from '@/core/evaluation/candidateSearch'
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

export interface ThoroughSearchTools {
  search: (request: SearchRequest) => Promise<SearchRows>
  clearHash: ClearHash
  /** False once a newer search has taken the engine. */
  isCurrent: () => boolean
  onProgress: (part: Partial<CandidateProgress>) => void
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
  const moves = await searchCandidates(wanted, tools)
  if (moves.length === 0 || !tools.isCurrent()) return null
  const special = isForCard(wanted) ? null : await searchSpecial(wanted, moves, tools)
  return tools.isCurrent() ? { moves, special } : null
}

/** A card asks what is right to play, not how remarkable it is. */
function isForCard({ reason }: ThoroughSearch): boolean {
  return reason === 'card' || reason === 'fixCard'
}

/** A list that breaks off because the engine is gone would pass for a whole one, so it counts for nothing. */
async function searchCandidates(
  { fen, legalMoves, known, limits, maxMoves, scoreType }: ThoroughSearch,
  { search, isCurrent, onProgress }: ThoroughSearchTools,
): Promise<EngineMove[]> {
  try {
    return await analyzeCandidates({
      fen,
      legalMoves,
      ...limits,
      maxMoves,
      scoreType,
      known: known && legalMoves.includes(known.move) ? known : null,
      async search(request) {
        const rows = await search(request)
        if (rows.length === 0 && isCurrent()) throw new Error('The engine gave no answer')
        return rows
      },
      onProgress(part) {
        if (isCurrent()) onProgress(part)
      },
    })
  } catch (error) {
    console.warn('thoroughAnalyzeNode failed', error)
    return []
  }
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
