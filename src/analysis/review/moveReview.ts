import { FigureNames, getLocalMoveName, translateMoveName } from '@/core/board/moveNames'
import type { MateDelay, SpecialReview } from '@/core/evaluation/nodeAnalysis'
import { fenPieceMap } from '@/core/evaluation/pieceExchange'
import { nodeWinPercent } from '@/core/evaluation/winPercent'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { type CoachText, coachTextFor } from './coachText'
import { badgeKindOf, isBadMove } from './moveQuality'
import { kindTitle } from './moveTitle'
import { knownPieceBest } from './pieceBest'

/** The best move, of all pieces or of the one that moved. */
export type ReviewSegment = 'global' | 'piece'

export interface RecommendedMove {
  move: string
  name: string
  winPercent: number | null
}

/** The judgement on a remarkable move. */
export interface MovePanelReview {
  kind: SpecialReview['kind'] | null
  coach: CoachText | null
  title: string
  titleColor: string
  segment: ReviewSegment
  pieceLabel: string
  pieceLoading: boolean
  engineReady: boolean
  hasPieceResult: boolean
  /** The piece had no other move. */
  pieceOnlyMove: boolean
  /** The square that the piece left. */
  pieceFrom: string
  mateDelayed: MateDelay | null
  /** Of the segment that is shown. */
  recommended: RecommendedMove | null
}

export interface MoveReviewContext extends Pick<
  MovePanelReview,
  'segment' | 'pieceLoading' | 'engineReady'
> {
  language: string
}

/** Nothing is said about a move that is neither bad nor special. */
export function buildMoveReview(
  node: MoveTreeNode,
  { language, segment, ...search }: MoveReviewContext,
): MovePanelReview | null {
  const { parent, move, specialReview, mateDelayed } = node
  const badgeKind = badgeKindOf(node)
  if (!parent || !badgeKind) return null

  const fen = parent.getFen() ?? ''
  const { text, color } = kindTitle(badgeKind)
  const pieceBest = knownPieceBest(node)
  const best = segment === 'piece' ? pieceBest : globalBest(parent)
  return {
    ...search,
    segment,
    kind: specialReview?.kind ?? null,
    coach: coachTextFor(node),
    title: text,
    titleColor: color,
    pieceLabel: pieceName(fen, move, language),
    hasPieceResult: pieceBest !== null,
    pieceOnlyMove: pieceBest?.onlyMove ?? false,
    pieceFrom: move.slice(0, 2),
    mateDelayed: isBadMove(node) ? null : mateDelayed,
    recommended: best && {
      move: best.move,
      name: getLocalMoveName(fen, best.move, language),
      winPercent: best.winPercent,
    },
  }
}

function globalBest(position: MoveTreeNode): Omit<RecommendedMove, 'name'> | null {
  const move = position.engineMoves?.at(0)?.move
  return move ? { move, winPercent: nodeWinPercent(position) } : null
}

/** The character on the piece itself: a move's name may begin with its place or its file instead. */
function pieceName(fen: string, move: string, language: string): string {
  const letter = fenPieceMap(fen).get(move.slice(0, 2)) ?? ''
  return translateMoveName(FigureNames[letter] ?? '', language)
}
