import { translateMoveName } from '@/core/board/moveNames'
import type { MoveClass } from '@/core/evaluation/moveClass'
import type { MateDelay, SpecialReview } from '@/core/evaluation/nodeAnalysis'
import type { ScoreInfo } from '@/core/evaluation/score'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { lineThroughNode } from '@/core/tree/treeWalk'
import type { MoveCord, Side } from '@/core/types'

/** One entry of a move list: a plain record that may be changed without touching the tree. */
export interface MoveObject {
  moveId: string
  /** The position after the move. */
  fen: string | null
  side: Side | ''
  moveCord: MoveCord
  move: string
  isCapture: boolean
  /** The move's place among its alternatives; null when it has none. */
  variantInfo: { index: number; total: number } | null
  scoreInfo: ScoreInfo | null
  comment: string
  classification: MoveClass | null
  mateDelayed: MateDelay | null
  specialReview: SpecialReview | null
  /** What the engine would have played instead. */
  recommendedMove: string | null
  chn_move_name?: string
}

export function createMoveObject(node: MoveTreeNode): MoveObject {
  const siblings = node.getSiblings()
  return {
    moveId: node.moveId,
    fen: node.getFen(),
    side: node.side,
    moveCord: node.moveCord,
    move: node.move,
    isCapture: node.isCapture,
    variantInfo:
      siblings.length > 1 ? { index: siblings.indexOf(node), total: siblings.length } : null,
    scoreInfo: node.scoreInfo,
    comment: node.comment,
    classification: node.classification,
    mateDelayed: node.mateDelayed,
    specialReview: node.specialReview ?? null,
    recommendedMove: node.parent?.engineMoves?.[0]?.move || null,
  }
}

/** Records from elsewhere may hold moves that can't be played; those keep their own text. */
export function nameMove(node: MoveTreeNode, language: string): string {
  try {
    return translateMoveName(node.getMoveName(), language)
  } catch {
    return node.move
  }
}

/** The moves of the line through a node, named in a language unless that is left out. */
export function listMoves(node: MoveTreeNode, language: string | null): MoveObject[] {
  const [, ...moves] = lineThroughNode(node)
  return moves.map((move) => ({
    ...createMoveObject(move),
    ...(language !== null && { chn_move_name: nameMove(move, language) }),
  }))
}
