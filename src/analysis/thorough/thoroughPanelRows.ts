import { getLocalMoveName } from '@/core/board/moveNames'
import type { EngineMove } from '@/core/evaluation/engineMoves'
import { isFiniteNumber } from '@/core/numbers'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'

/** A candidate of a thorough analysis as the engine's panel names it. */
export interface ThoroughPanelRow {
  move: string
  name: string
  /** Win percentage, "--" when it isn't known. */
  win: string
  accepted: boolean
}

export function buildThoroughPanelRows(
  node: MoveTreeNode,
  rows: readonly EngineMove[],
  language: string,
): ThoroughPanelRow[] {
  const fen = node.getFen() ?? ''
  return rows.map(({ move, winPercent, accepted }) => ({
    move,
    name: getLocalMoveName(fen, move, language) || move,
    win: isFiniteNumber(winPercent) ? winPercent.toFixed(1) : '--',
    accepted: accepted !== false,
  }))
}
