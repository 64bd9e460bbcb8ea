/*
 * Picks the sentence that explains a special move, as message names with their arguments. The
 * verdict on the node chooses the kind, a hash of position and move chooses the wording, and win
 * percentages decide whether a bold wording would be true. For a brilliant move the continuation
 * in the tree counts too, since the offered piece may have been taken or left alone.
 */
import { topTwoCandidateGap } from '@/core/evaluation/candidateWins'
import { CLASSIFICATION_THRESHOLDS } from '@/core/evaluation/moveClass'
import type { SpecialReview } from '@/core/evaluation/nodeAnalysis'
import { fenPieceMap } from '@/core/evaluation/pieceExchange'
import { SPECIAL_REVIEW_LIMITS } from '@/core/evaluation/specialEvidence'
import { nodeWinPercent, winPercentAfter } from '@/core/evaluation/winPercent'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { defaultChild } from '@/core/tree/treeWalk'

type BrilliantReview = Extract<SpecialReview, { kind: 'brilliant' }>

/** Each kind of sentence has as many wordings. */
const WORDINGS = 3
/** Some kinds have bold wordings. For these, this names the one that is true in any case. */
const MILD_WORDING = { miss: 2, only: 1, declined: 1 }
const EVEN = 50

export interface CoachMessage {
  /** Names of messages. */
  key: string
  tradeKey: string | null
  /** Pieces by their letters. */
  args: { piece?: string; taken?: string; count?: number }
  /**
   * The position after a brilliant move, from which lineMoves start. Null for the other kinds,
   * which show no line.
   */
  lineFen: string | null
  lineMoves: readonly string[]
}

/** What there is to say about a special move. */
export function coachMessage(node: MoveTreeNode): CoachMessage | null {
  const { specialReview: review, parent, move } = node
  const fen = parent?.getFen()
  if (!review || !fen) return null
  const wording = coachVariantIndex(fen + move)
  const keyOf = (kind: string) => `coach_${kind}_${wording}`
  const boldKeyOf = (kind: keyof typeof MILD_WORDING, holds: boolean) =>
    holds ? keyOf(kind) : `coach_${kind}_${MILD_WORDING[kind]}`
  const plain = { tradeKey: null, lineFen: null, lineMoves: [] }

  if (review.kind === 'miss') {
    // The parent's percentage is that of the player about to move: 60 allows any wording, 20 only
    // the mild one. An unknown one counts as 0.
    const hadMoreToGain = (nodeWinPercent(parent) ?? 0) >= EVEN
    return { ...plain, key: boldKeyOf('miss', hadMoreToGain), args: {} }
  }
  if (review.kind === 'great') {
    const lead = topTwoCandidateGap(parent?.engineMoves ?? [], fen) ?? 0
    const areOthersBlunders = lead >= CLASSIFICATION_THRESHOLDS.mistake
    const args = { count: review.legalMoveCount }
    return { ...plain, key: boldKeyOf('only', areOthersBlunders), args }
  }

  const answer = defaultChild(node)
  // Only target squares are compared, so a capture by another piece counts as taking too. Without
  // an answer in the tree the piece doesn't count as left alone.
  const isLeft = answer !== undefined && answer.move.slice(2) !== review.reply.slice(2)
  const taken = isLeft ? undefined : pieceLetterAt(fen, move.slice(2))
  const wasOpen = (winPercentAfter(node) ?? 0) < SPECIAL_REVIEW_LIMITS.winning
  return {
    key:
      isLeft && wasPoisoned(review, answer)
        ? boldKeyOf('declined', wasOpen)
        : keyOf(brilliantCoachKind(review)),
    tradeKey: taken ? 'coachTrade' : null,
    args: { piece: review.piece, taken },
    lineFen: node.getFen(),
    lineMoves: review.line,
  }
}

/** It was wise to leave the piece alone, unless the answer was worse than taking it. */
function wasPoisoned(
  { forcedMate, acceptedMate, acceptedWin }: BrilliantReview,
  answer: MoveTreeNode,
): boolean {
  if (forcedMate) return false
  const isLosing = acceptedMate !== null || acceptedWin >= SPECIAL_REVIEW_LIMITS.winning
  // After the answer, the player who offered the piece is to move, so both figures are that
  // player's. If taking gives 100, an answer that leaves 80 was wise; if taking gives 80, one that
  // leaves 95 was not.
  return isLosing && (nodeWinPercent(answer) ?? 0) <= acceptedWin
}

function brilliantCoachKind(review: BrilliantReview): string {
  // The order is the priority: a line that regains the material is told as such even at 76 %,
  // before the win percentage is looked at.
  const { forcedMate, acceptedMate, acceptedWin, regains } = review
  if (forcedMate) return 'forcedMate'
  if (acceptedMate !== null) return 'acceptedMate'
  if (regains) return 'regain'
  return acceptedWin >= SPECIAL_REVIEW_LIMITS.winning ? 'advantage' : 'compensation'
}

/** The same move in the same position always gets the same wording. */
export function coachVariantIndex(text: string): number {
  let hash = 0
  for (let index = 0; index < text.length; index++) {
    // The shift keeps the hash unsigned; a negative one could give a negative remainder and a key
    // without a wording. For 'ab' it is 97 * 31 + 98 = 3105, so wording 0.
    hash = (Math.imul(hash, 31) + text.charCodeAt(index)) >>> 0
  }
  return hash % WORDINGS
}

function pieceLetterAt(fen: string, square: string): string | undefined {
  return fenPieceMap(fen).get(square)?.toLowerCase()
}
