import { getMoveClassGlyph } from '@/board/quality/moveClassStyle'
import { CLASSIFICATION_THRESHOLDS } from '@/core/evaluation/moveClass'
import { isFiniteNumber } from '@/core/numbers'
import { translate } from '@/locales'
import type { MovePanelData, RecordedMove, SuggestedMove } from './movePanelData'
import type { MovePanelReview } from './moveReview'

export interface TreeRow extends RecordedMove {
  kind: 'tree'
  key: string
  scoreText: ''
}

export interface EngineRow extends Omit<SuggestedMove, 'accepted'> {
  kind: 'engine'
  key: string
  /** Null for the one that isn't among the position's candidates. */
  index: number | null
  accepted?: boolean
}

export interface LoadingRow {
  kind: 'loading'
  key: string
}

/** Something that could be played in place of a move. */
export type CandidateRow = TreeRow | EngineRow | LoadingRow
type MoveRow = TreeRow | EngineRow

/** So that figures of one decimal compare as they read. */
const WIN_TOLERANCE = 1e-9

/** Whether the best move of the moved piece is worth asking for. */
export function showsPieceSegment(review: MovePanelReview | null): boolean {
  if (!review || review.pieceOnlyMove || !review.pieceLabel) return false
  return review.kind !== 'brilliant' && review.kind !== 'great'
}

/** The moves of the tree, then the engine's. With the moved piece chosen, its moves alone. */
export function candidateRows(
  { variants, engineMoves }: MovePanelData,
  review: MovePanelReview | null,
): CandidateRow[] {
  const rows: MoveRow[] = [
    ...variants.map((variant): TreeRow => ({
      ...variant,
      kind: 'tree',
      key: `v:${variant.moveId}`,
      scoreText: '',
    })),
    ...engineMoves.map((suggestion, place): EngineRow => ({
      ...suggestion,
      kind: 'engine',
      key: `e:${suggestion.move}`,
      index: variants.length + place + 1,
    })),
  ]
  return review && isPieceSegment(review) ? pieceRows(rows, review) : rows
}

export function isPieceSegment(review: MovePanelReview): boolean {
  return showsPieceSegment(review) && review.segment === 'piece'
}

function pieceRows(
  rows: readonly MoveRow[],
  { pieceFrom, pieceLoading, recommended }: MovePanelReview,
): CandidateRow[] {
  const ownRows = rows.filter(({ move }) => move.startsWith(pieceFrom))
  if (recommended && !ownRows.some(({ move }) => move === recommended.move)) {
    const key = `p:${recommended.move}`
    return [...ownRows, { ...recommended, kind: 'engine', key, index: null, scoreText: '' }]
  }
  return recommended || !pieceLoading
    ? ownRows
    : [...ownRows, { kind: 'loading', key: 'p:loading' }]
}

/** The moves that are marked as best: the best one, and those as good as it. */
export function starredRowMoves(
  panel: MovePanelData,
  review: MovePanelReview | null,
  rows: readonly CandidateRow[],
): ReadonlySet<string> {
  if (!review || !isPieceSegment(review)) return starredMoves(rows, panel.bestMove)
  return starredMoves(rows, review.recommended?.move, review.recommended?.winPercent)
}

export function starredMoves(
  rows: readonly CandidateRow[],
  bestMove: string | null | undefined,
  bestWinPercent?: number | null,
): ReadonlySet<string> {
  if (!bestMove) return new Set()
  const moves = rows.filter((row) => row.kind !== 'loading')
  const best = isFiniteNumber(bestWinPercent)
    ? bestWinPercent
    : moves.find(({ move }) => move === bestMove)?.winPercent
  if (!isFiniteNumber(best)) return new Set([bestMove])
  const least = best - CLASSIFICATION_THRESHOLDS.best - WIN_TOLERANCE
  const asGood = moves.filter(({ winPercent }) => isFiniteNumber(winPercent) && winPercent >= least)
  return new Set([bestMove, ...asGood.map(({ move }) => move)])
}

/** The kind of mark that a row shows, if any. */
export function rowIconKind(row: CandidateRow, starred: ReadonlySet<string>): string | null {
  if (row.kind === 'loading') return null
  const own = row.kind === 'tree' ? row.badgeKind : null
  if (getMoveClassGlyph(own)) return own
  return starred.has(row.move) ? 'best' : null
}

/** What else is known about a move of the tree, in a few words each. */
export function rowMeta({ role, variantCount, commentCount }: TreeRow): string[] {
  const tags: string[] = []
  if (role === 'played' || role === 'both') tags.push(translate('gui.movePanel.rolePlayed'))
  if (role === 'best' || role === 'both') tags.push(translate('gui.movePanel.roleBest'))
  if (variantCount > 0) tags.push(translate('gui.moveTags.variantCount', { n: variantCount }))
  if (commentCount > 0) tags.push(translate('gui.moveTags.commentCount', { n: commentCount }))
  return tags
}
