/*
 * Sums up the line through a node for each side. Class counts and win drops come from the moves,
 * while accuracy comes from the positions' win percentages, turned to red's view first.
 */
import { lineThroughNode } from '@/core/tree/treeWalk'
import type { Side } from '@/core/types'
import { sideAccuracy, type SideAccuracy } from './accuracy'
import type { MoveClass } from './moveClass'
import type { AnalysedNode } from './nodeAnalysis'
import { capWinPercent, moveWinPercents, nodeWinPercent } from './winPercent'

/** How one side played: its moves of each class, and what they lost in win percentages. */
export interface SideSummary extends Record<MoveClass, number> {
  totalWinDrop: number
  moveCount: number
  avgWinDrop: number
  accuracy: number | null
}

export type MoveQualitySummary = Record<Side, SideSummary>

/** What the mover's win percentage lost by a node's move. */
export function winDropOf(node: AnalysedNode): number | null {
  const percents = moveWinPercents(node)
  // A move that gains counts as 0, so it can't make up for an earlier loss.
  return percents && Math.max(0, percents.before - percents.after)
}

export function summarizeGame(node: AnalysedNode | null | undefined): MoveQualitySummary {
  const line = lineThroughNode(node)
  const accuracy = lineAccuracy(line)
  return {
    w: { ...countMoves(line, 'w'), accuracy: accuracy.w },
    b: { ...countMoves(line, 'b'), accuracy: accuracy.b },
  }
}

function countMoves(line: readonly AnalysedNode[], side: Side): Omit<SideSummary, 'accuracy'> {
  const counts = {
    best: 0,
    excellent: 0,
    good: 0,
    inaccuracy: 0,
    mistake: 0,
    blunder: 0,
    missed_win: 0,
  }
  let totalWinDrop = 0
  let moveCount = 0
  for (const node of line) {
    if (node.side !== side || !node.classification) continue
    counts[node.classification] += 1
    const drop = winDropOf(node)
    // Such a move keeps its place in the class counts but stays out of the average, so moveCount
    // can be lower than their sum.
    if (drop === null) continue
    totalWinDrop += drop
    moveCount += 1
  }
  // With no moves this gives 0 rather than the NaN of 0 / 0.
  return { ...counts, totalWinDrop, moveCount, avgWinDrop: moveCount && totalWinDrop / moveCount }
}

function lineAccuracy(line: readonly AnalysedNode[]): SideAccuracy {
  if (line.length < 2) return { w: null, b: null }
  // A node's side is the one that moved to it, so a first node that isn't red's leaves red to
  // move.
  const redStarts = line[0].side !== 'w'
  const redWins = line.map((node, index) => {
    const winPercent = nodeWinPercent(node)
    const isRedToMove = (index % 2 === 0) === redStarts
    // Percentages are for the side to move: 30 with black to move counts as 70 for red. Unknown
    // ones stay null to keep their place in the order.
    return winPercent === null ? null : capWinPercent(isRedToMove ? winPercent : 100 - winPercent)
  })
  return sideAccuracy(redWins, redStarts ? 'w' : 'b')
}
