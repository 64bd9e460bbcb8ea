import { checkEngineSupport } from '@/core/board/engineSupport'
import { oppositeSide } from '@/core/board/pieces'
import { winDropOf } from '@/core/evaluation/gameSummary'
import { isTerminalScoreInfo } from '@/core/evaluation/score'
import { SPECIAL_REVIEW_LIMITS } from '@/core/evaluation/specialEvidence'
import { isKingCapturable } from '@/core/game/rules'
import { isFiniteNumber } from '@/core/numbers'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import type { Side } from '@/core/types'
import { translate } from '@/locales'
import { roundNumber } from '../moveEntry'
import { type BadgeKind, badgeKindOf, isBadMove } from '../review/moveQuality'
import { kindTitle, type MoveTitle } from '../review/moveTitle'

/** Special verdicts that are worth showing around, the rarest first. */
export const HIGHLIGHT_KINDS = ['brilliant', 'great'] as const

/** A move of the line that has something to show. */
export interface ReviewRow {
  moveId: string
  side: Side
  round: number
  /** Its place in the line; the start position is 0. */
  ply: number
  name: string
  badgeKind: BadgeKind
  title: MoveTitle
  /** In figures, what the move cost. */
  cost: string
}

export interface ReviewLists {
  highlights: readonly ReviewRow[]
  problems: readonly ReviewRow[]
  mateDelayed: readonly ReviewRow[]
  /** Every position of the line that the engine takes has a score, and the moves have their classes. */
  hasResult: boolean
}

/** The remarkable moves of a line from the root on. */
export function buildReviewLists(
  line: readonly MoveTreeNode[],
  nameOf: (node: MoveTreeNode) => string,
): ReviewLists {
  const highlights: ReviewRow[] = []
  const problems: ReviewRow[] = []
  const mateDelayed: ReviewRow[] = []
  for (const [ply, node] of line.entries()) {
    const { moveId, parent, side } = node
    const badgeKind = badgeKindOf(node)
    if (!parent || !side || !badgeKind) continue
    const round = roundNumber(ply - 1, line[1].side)
    const title = kindTitle(badgeKind)
    const row = {
      moveId,
      side,
      round,
      ply,
      name: nameOf(node),
      badgeKind,
      title,
      cost: costOf(node),
    }
    if (HIGHLIGHT_KINDS.some((kind) => kind === badgeKind)) highlights.push(row)
    else if (isBadMove(node)) problems.push(row)
    else mateDelayed.push(row)
  }
  const isClassified = line.some(({ classification }) => classification !== null)
  const hasResult = isClassified && line.every((node) => node.scoreInfo || !canHaveScore(node))
  return { highlights, problems, mateDelayed, hasResult }
}

/** Some records go on until a king is taken. The engine refuses that position, however often it is asked. */
function canHaveScore({ board, side }: MoveTreeNode): boolean {
  if (!board || checkEngineSupport(board)) return false
  return !isKingCapturable(board, oppositeSide(side || 'b'))
}

/** Nothing where the verdict tells more than figures would: a mate let go may leave all chances. */
function costOf(node: MoveTreeNode): string {
  const { mateDelayed } = node
  if (isBadMove(node)) {
    const value = (winDropOf(node) ?? 0).toFixed(1)
    return Number(value) > 0 ? translate('gui.analysisResults.winDrop', { value }) : ''
  }
  return mateDelayed ? translate('gui.analysisResults.mateDelayed', { ...mateDelayed }) : ''
}

/** Whether brilliant and great moves could have been found, and in how many positions they couldn't. */
export interface ThoroughCoverage {
  analyzed: boolean
  shallow: number
}

export function thoroughCoverage(line: readonly MoveTreeNode[]): ThoroughCoverage {
  const positions = line.slice(0, -1)
  const isSearched = ({ thoroughDepth }: MoveTreeNode) => isFiniteNumber(thoroughDepth)
  const searched = positions.filter(isSearched)
  const isWhole = positions.every((node) => isSearched(node) || !canHaveCandidates(node))
  const analyzed = searched.length > 0 && isWhole
  return { analyzed, shallow: analyzed ? searched.filter(isShallow).length : 0 }
}

/** A record may go on where the rules have ended the game. */
function canHaveCandidates(node: MoveTreeNode): boolean {
  return !isTerminalScoreInfo(node.scoreInfo) && canHaveScore(node)
}

function isShallow({ thoroughDepth, engineMoves }: MoveTreeNode): boolean {
  const isDeep = isFiniteNumber(thoroughDepth) && thoroughDepth >= SPECIAL_REVIEW_LIMITS.minDepth
  return !isDeep || (engineMoves ?? []).some(({ bound }) => bound)
}
