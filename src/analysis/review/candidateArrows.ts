import type { CandidateArrow, ReviewPreview } from '@/board/boardMarks'
import { uciMoveToMoveCord } from '@/core/board/moves'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { candidateRows, starredRowMoves } from './candidateRows'
import type { MovePanelData } from './movePanelData'
import type { MovePanelReview } from './moveReview'

/** More would hide the board. */
const MAX_ARROWS = 8

/** The numbered moves of the panel as arrows. */
export function candidateArrows(
  panel: MovePanelData,
  review: MovePanelReview | null,
  hoveredMove: string,
): CandidateArrow[] {
  const rows = candidateRows(panel, review)
  const starred = starredRowMoves(panel, review, rows)
  const arrows: CandidateArrow[] = []
  for (const row of rows) {
    if (row.kind === 'loading' || row.index === null) continue
    const { kind, index, move } = row
    arrows.push({
      moveCord: uciMoveToMoveCord(move),
      index,
      kind,
      current: kind === 'tree' && row.isCurrent,
      faint: kind === 'engine' && row.accepted === false,
      best: starred.has(move),
      highlighted: move === hoveredMove,
    })
  }
  return arrows.slice(0, MAX_ARROWS)
}

/** The arrow of a better move; none where the move itself was the best. */
export function buildBoardPreview(
  node: MoveTreeNode,
  better: string | undefined,
): ReviewPreview | null {
  if (!better || better === node.move) return null
  const [from, to] = uciMoveToMoveCord(better)
  return { from, to }
}
