import type { MoveQualitySummary } from '@/core/evaluation/gameSummary'
import type { Side } from '@/core/types'
import { PROBLEM_CLASSES } from '../review/moveQuality'
import { kindTitle, type MoveTitle } from '../review/moveTitle'
import { formatWin } from '../review/winPercentText'
import {
  HIGHLIGHT_KINDS,
  type ReviewLists,
  type ReviewRow,
  type ThoroughCoverage,
} from './reviewLists'

export type ResultsTab = 'highlights' | 'problems'
export type ResultsSide = Side | 'all'

/** What the results show of a game: a kind of findings, of one side or both. */
export interface ResultsFilter {
  tab: ResultsTab
  side: ResultsSide
}

/** Mates that took longer come after what went wrong. */
export function listResults(lists: ReviewLists, { tab, side }: ResultsFilter): ReviewRow[] {
  const { highlights, problems, mateDelayed } = lists
  const rows = tab === 'highlights' ? highlights : [...problems, ...mateDelayed]
  return rows.filter((row) => side === 'all' || row.side === side)
}

export function countResults({ highlights, problems, mateDelayed }: ReviewLists) {
  return { highlights: highlights.length, problems: problems.length + mateDelayed.length }
}

/** Why no highlights are to be seen. */
export type HighlightsEmpty = 'none' | 'noneForSide' | 'needThorough'

export function highlightsEmptyState(
  totalCount: number,
  { analyzed }: ThoroughCoverage,
): HighlightsEmpty {
  if (!analyzed) return 'needThorough'
  return totalCount > 0 ? 'noneForSide' : 'none'
}

/** How many moves of one kind a side made, and where they are listed. */
export interface ResultTag extends MoveTitle {
  tab: ResultsTab
  count: number
}

/** How a side played. */
export interface SideResult {
  side: Side
  accuracy: string
  /** Win percentages lost by a move; empty where no move is judged. */
  avgWinDrop: string
  tags: ResultTag[]
  /** All its moves are judged, and none was bad. */
  isFlawless: boolean
}

export function summarizeSides(
  summary: MoveQualitySummary,
  { highlights, hasResult }: Pick<ReviewLists, 'highlights' | 'hasResult'>,
): SideResult[] {
  return (['w', 'b'] as const).map((side) => {
    const { accuracy, avgWinDrop, moveCount, ...counts } = summary[side]
    const found = highlights.filter((row) => row.side === side)
    const special = HIGHLIGHT_KINDS.map((kind): ResultTag => {
      const count = found.filter(({ badgeKind }) => badgeKind === kind).length
      return { ...kindTitle(kind), tab: 'highlights', count }
    })
    const problems = PROBLEM_CLASSES.map((kind): ResultTag => {
      return { ...kindTitle(kind), tab: 'problems', count: counts[kind] }
    })
    return {
      side,
      accuracy: formatWin(accuracy),
      avgWinDrop: moveCount > 0 ? avgWinDrop.toFixed(1) : '',
      tags: [...special, ...problems].filter(({ count }) => count > 0),
      isFlawless: hasResult && moveCount > 0 && problems.every(({ count }) => count === 0),
    }
  })
}
