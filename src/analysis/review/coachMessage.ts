import type { SpecialReview } from '@/core/evaluation/nodeAnalysis'
import { fenPieceMap } from '@/core/evaluation/pieceExchange'
import { SPECIAL_REVIEW_LIMITS } from '@/core/evaluation/specialEvidence'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { defaultChild } from '@/core/tree/treeWalk'

type BrilliantReview = Extract<SpecialReview, { kind: 'brilliant' }>

/** Each kind of sentence has as many wordings. */
const WORDINGS = 3

export interface CoachMessage {
  /** Names of messages. */
  key: string
  tradeKey: string | null
  /** Pieces by their letters. */
  args: { piece?: string; taken?: string; count?: number }
  lineFen: string | null
  lineMoves: readonly string[]
}

/** What there is to say about a special move. */
export function coachMessage(node: MoveTreeNode): CoachMessage | null {
  const { specialReview: review, move } = node
  const fen = node.parent?.getFen()
  if (!review || !fen) return null
  const keyOf = (kind: string) => `coach_${kind}_${coachVariantIndex(fen + move)}`
  const plain = { tradeKey: null, lineFen: null, lineMoves: [] }
  if (review.kind === 'miss') return { ...plain, key: keyOf('miss'), args: {} }
  if (review.kind === 'great') {
    return { ...plain, key: keyOf('only'), args: { count: review.legalMoveCount } }
  }

  const took = replyTookSacrifice(node, review)
  const taken = took === false ? undefined : pieceLetterAt(fen, move.slice(2))
  return {
    key: keyOf(brilliantCoachKind(review, took)),
    tradeKey: taken ? 'coachTrade' : null,
    args: { piece: review.piece, taken },
    lineFen: node.getFen(),
    lineMoves: review.line,
  }
}

/** Whether the game went on with the capture; nothing when it didn't go on. */
function replyTookSacrifice(node: MoveTreeNode, { reply }: BrilliantReview): boolean | null {
  const answer = defaultChild(node)
  return answer ? answer.move.slice(2) === reply.slice(2) : null
}

function brilliantCoachKind(review: BrilliantReview, took: boolean | null): string {
  const { forcedMate, acceptedMate, acceptedWin, regains } = review
  const isMating = acceptedMate !== null
  const isWinning = acceptedWin >= SPECIAL_REVIEW_LIMITS.winning
  if (forcedMate) return 'forcedMate'
  if (took === false && (isMating || isWinning)) return 'declined'
  if (isMating) return 'acceptedMate'
  if (regains) return 'regain'
  return isWinning ? 'advantage' : 'compensation'
}

/** The same move in the same position always gets the same wording. */
export function coachVariantIndex(text: string): number {
  let hash = 0
  for (let index = 0; index < text.length; index++) {
    hash = (Math.imul(hash, 31) + text.charCodeAt(index)) >>> 0
  }
  return hash % WORDINGS
}

function pieceLetterAt(fen: string, square: string): string | undefined {
  return fenPieceMap(fen).get(square)?.toLowerCase()
}
