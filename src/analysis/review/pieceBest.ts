import { listLegalMoves } from '@/core/evaluation/legalMoves'
import { nodeWinPercent, positionWinPercent, winPercentAfter } from '@/core/evaluation/winPercent'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'

/** The best move of the piece that made a move, from the same square. */
export interface PieceResult {
  move: string
  winPercent: number | null
  /** The piece had no other. */
  onlyMove: boolean
}

/**
 * What needs no search of its own, or what an earlier one found. The position's best move comes first: it may be
 * newer than that search, and no move of the same piece can be better.
 */
export function knownPieceBest(node: MoveTreeNode): PieceResult | null {
  return obviousPieceBest(node) ?? pieceBestFromNode(node)
}

function pieceBestFromNode({ parent, pieceBest }: MoveTreeNode): PieceResult | null {
  if (!parent || !pieceBest?.move) return null
  const { move, score } = pieceBest
  const scoreType = parent.scoreInfo?.scoreType
  const winPercent = score && positionWinPercent(parent, { score, scoreType })
  return { move, winPercent, onlyMove: false }
}

function obviousPieceBest(node: MoveTreeNode): PieceResult | null {
  const moves = listPieceMoves(node)
  if (moves.length === 1) {
    return { move: moves[0], winPercent: winPercentAfter(node), onlyMove: true }
  }
  const best = node.parent?.engineMoves?.at(0)?.move
  if (!best || !moves.includes(best)) return null
  return { move: best, winPercent: nodeWinPercent(node.parent), onlyMove: false }
}

/** What else the piece could have done; a check that must be answered counts. */
export function listPieceMoves({ parent, move }: MoveTreeNode): string[] {
  const from = move.slice(0, 2)
  return listLegalMoves(parent?.getFen() ?? '').filter((legal) => legal.startsWith(from))
}
