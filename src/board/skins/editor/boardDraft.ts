import type { GridEdges } from '@/core/grid/detectBoardGrid'
import { roundTo } from '@/core/numbers'
import { REFERENCE_BOARD_HEIGHT, REFERENCE_BOARD_WIDTH, boardLayout } from '../../geometry'
import { gridFromParams, paramsFromCorners } from '../images/boardFrame'
import type { BoardImage } from '../images/skinImageOperations'
import { NEW_BOARD_PARAMS, type SkinDraft, withMeta, withParams, withPicture } from './skinDraft'

/** A board's picture and the places of its lines, which belong together. */

export const MAX_CORNERS: Readonly<GridEdges> = {
  left: REFERENCE_BOARD_WIDTH,
  top: REFERENCE_BOARD_HEIGHT,
  right: REFERENCE_BOARD_WIDTH,
  bottom: REFERENCE_BOARD_HEIGHT,
}

export const cornersOf = ({ meta }: SkinDraft): GridEdges =>
  gridFromParams(boardLayout(meta, null, 100))

/** Lines that the user has placed need no second look. */
export function withCorners(draft: SkinDraft, changed: Partial<GridEdges>): SkinDraft {
  const corners = { ...cornersOf(draft), ...changed }
  const params = paramsFromCorners(corners, draft.meta.params ?? {})
  return withMeta(draft, { params, gridConfidence: 1 })
}

export function withBoardPicture(draft: SkinDraft, board: BoardImage): SkinDraft {
  const { blob, params, confidence, sourceWidth: width, sourceHeight: height } = board
  const placed = withMeta(withParams(draft, params), {
    gridConfidence: roundTo(confidence, 3),
    sourceSize: { width, height },
  })
  return withPicture(withoutPlainBoard(placed), 'board', blob)
}

/** The default picture shows again, with its own lines. */
export function withoutBoardPicture(draft: SkinDraft): SkinDraft {
  const placed = withMeta(withParams(draft, NEW_BOARD_PARAMS), {
    gridConfidence: undefined,
    sourceSize: undefined,
  })
  return withPicture(withoutPlainBoard(placed), 'board', null)
}

/** Animations would go on with the previous board. */
const withoutPlainBoard = (draft: SkinDraft) => withPicture(draft, 'board_plain', null)
