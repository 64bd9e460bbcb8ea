import type { Search } from '@/core/evaluation/candidateSearch'
import {
  checkGreatShallow,
  confirmGreat,
  greatMoveCandidate,
} from '@/core/evaluation/greatEvidence'
import type { ScoreType } from '@/core/evaluation/score'
import {
  type ClearHash,
  mergeSpecialEvidence,
  withoutEvidence,
} from '@/core/evaluation/specialEvidence'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'

export interface GreatReviewOptions {
  search: Search
  clearHash: ClearHash
  isValid: () => boolean
  scoreType: ScoreType
  depth: number
  /** Milliseconds. */
  movetime: number
  nodes: number
}

interface Candidate {
  node: MoveTreeNode
  fen: string
  move: string
}

/**
 * Looks for great moves once all positions of a game are searched: each test begins with an engine that
 * has forgotten everything, which would slow down the searches in between.
 */
export async function reviewGreatMoves(
  nodes: readonly MoveTreeNode[],
  options: GreatReviewOptions,
): Promise<void> {
  const candidates = nodes.flatMap((node) => findCandidate(node, options.scoreType) ?? [])
  for (const candidate of candidates) {
    if (!options.isValid() || !(await options.clearHash())) return
    if (!(await reviewCandidate(candidate, options))) return
  }
}

/** A position without one loses what an earlier analysis took for a great move. */
function findCandidate(node: MoveTreeNode, scoreType: ScoreType): Candidate | null {
  const fen = node.getFen()
  if (!fen) return null
  const playedMoves = node.next.map(({ move }) => move)
  const { engineMoves: candidates, thoroughDepth: depth } = node
  const move = greatMoveCandidate({ fen, candidates, depth, playedMoves, scoreType })
  if (move) return { node, fen, move }
  if (node.specialMoveEvidence) {
    mergeSpecialEvidence(node, fen, 'great', withoutEvidence(playedMoves))
  }
  return null
}

/** False when the review is over. */
async function reviewCandidate(
  { node, fen, move }: Candidate,
  { search, isValid, scoreType, ...limits }: GreatReviewOptions,
): Promise<boolean> {
  const shallow = await checkGreatShallow({ fen, move, search, scoreType }).catch((error) => {
    console.warn('special move review: obviousness evidence failed', error)
    return null
  })
  if (!isValid()) return false
  if (!shallow) return true
  const confirmed = await confirmGreat({
    fen,
    move,
    search,
    scoreType,
    candidates: node.engineMoves ?? [],
    great: shallow.great,
    reachedDepth: node.thoroughDepth,
    ...limits,
    cancelled: () => !isValid(),
  })
  if (!confirmed || !isValid()) return false
  mergeSpecialEvidence(node, fen, 'great', { [move]: confirmed.great })
  return true
}
