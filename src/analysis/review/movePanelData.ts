import { valueText } from '@/analysis/thinking/thinkingRowText'
import { getLocalMoveName } from '@/core/board/moveNames'
import { fenToTurn } from '@/core/board/position'
import type { EngineMove } from '@/core/evaluation/engineMoves'
import type { ScoreType } from '@/core/evaluation/score'
import { candidateWinPercent, nodeWinPercent, winPercentAfter } from '@/core/evaluation/winPercent'
import type { RecordMeta } from '@/core/records/gameRecord'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { defaultChild } from '@/core/tree/treeWalk'
import type { Side } from '@/core/types'
import { readAcceptedMoves } from '../study/studyCard'
import { type BadgeKind, badgeKindOf } from './moveQuality'

/** One move and what else could have been played. Win percentages are those of the player who made it. */
export interface MovePanelData {
  moveId: string
  name: string
  side: Side
  badgeKind: BadgeKind | null
  winBefore: number | null
  winAfter: number | null
  bestMove: string | null
  /** Nothing is left to find out about the position's candidates. */
  thoroughDone: boolean
  canSaveCard: boolean
  /** The moves of the tree from the same position, in their order. */
  variants: RecordedMove[]
  /** What the engine thought of and nobody has tried. */
  engineMoves: SuggestedMove[]
}

export interface RecordedMove {
  moveId: string
  move: string
  /** Counts from 1. */
  index: number
  name: string
  winPercent: number | null
  /** Against the solution of a study card. */
  role?: 'played' | 'best' | 'both'
  isCurrent: boolean
  /** The first one, which the arrow keys follow. */
  isMainline: boolean
  badgeKind: BadgeKind | null
  hasComment: boolean
  /** Counted in the moves that follow. */
  variantCount: number
  commentCount: number
}

export interface SuggestedMove {
  move: string
  name: string
  winPercent: number | null
  scoreText: string
  accepted: boolean
}

export interface MovePanelContext {
  language: string
  /** For scores that don't name their type. */
  scoreType: ScoreType
  isThoroughDone: (position: MoveTreeNode) => boolean
  /** What the study card on the board asks for. */
  openedCard?: RecordMeta | null
}

/** The start position has nothing to tell. */
export function buildMovePanelData(
  node: MoveTreeNode,
  context: MovePanelContext,
): MovePanelData | null {
  const { parent } = node
  if (!parent) return null
  const fen = parent.getFen() ?? ''
  // A damaged game can hold the same move thousands of times.
  const names = new Map<string, string>()
  const nameOf = (move: string) => {
    const name = names.get(move) ?? getLocalMoveName(fen, move, context.language)
    names.set(move, name)
    return name
  }
  const winOf = (candidate: EngineMove) => candidateWinPercent(parent, candidate, context.scoreType)
  const candidates = uniqueMoves(parent.engineMoves ?? [])
  const best = candidates.at(0)
  const askedCard = parent.parent ? null : (context.openedCard ?? null)

  return {
    moveId: node.moveId,
    name: nameOf(node.move),
    side: fenToTurn(fen),
    badgeKind: badgeKindOf(node),
    winBefore: nodeWinPercent(parent),
    winAfter: winPercentAfter(node),
    bestMove: best && winOf(best) !== null ? best.move : null,
    thoroughDone: context.isThoroughDone(parent),
    canSaveCard: askedCard === null,
    variants: parent.next.map((child, place) => {
      const candidate = candidates.find(({ move }) => move === child.move)
      const { variants, comments } = child.countSubtreeStats()
      return {
        moveId: child.moveId,
        move: child.move,
        index: place + 1,
        name: nameOf(child.move),
        winPercent: candidate ? winOf(candidate) : winPercentAfter(child),
        role: askedCard ? roleOf(child.move, askedCard) : undefined,
        isCurrent: child === node,
        isMainline: place === 0 && child === defaultChild(parent),
        badgeKind: badgeKindOf(child),
        hasComment: child.comment !== '',
        variantCount: variants,
        commentCount: comments - (child.comment ? 1 : 0),
      }
    }),
    engineMoves: candidates
      .filter(({ move }) => !parent.isMoveExists(move))
      .map((candidate) => ({
        move: candidate.move,
        name: nameOf(candidate.move),
        winPercent: winOf(candidate),
        scoreText: valueText(candidate.score, fenToTurn(fen)),
        accepted: candidate.accepted !== false,
      })),
  }
}

function roleOf(move: string, card: RecordMeta): RecordedMove['role'] {
  const isPlayed = move === card.played_move
  const isBest = move === card.best_move || readAcceptedMoves(card).includes(move)
  if (isPlayed && isBest) return 'both'
  if (isPlayed) return 'played'
  return isBest ? 'best' : undefined
}

function uniqueMoves(candidates: readonly EngineMove[]): EngineMove[] {
  const byMove = new Map<string, EngineMove>()
  for (const candidate of candidates) {
    if (candidate.move && !byMove.has(candidate.move)) byMove.set(candidate.move, candidate)
  }
  return [...byMove.values()]
}
