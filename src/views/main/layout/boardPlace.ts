/*
 * Finds how wide the board is drawn. Desktop columns have settled the width already, and it is
 * passed on in pixels. Elsewhere the width becomes a percentage: from the split with the editor's
 * panel if that stands beside the board, else from the largest board that fits both height and
 * width.
 */
import type { CSSProperties } from 'vue'
import { percent, px } from './cssLength'
import { DOCKED_EDITOR, type EditorSplit, splitForEditor } from './editorPlace'
import { DISPLAY_SHARE, type LayoutRoom } from './layoutRoom'
import type { PortraitBoard } from './portraitBoard'
import type { WorkspaceColumns } from './workspaceLayout'

/** The board outside play and float mode. */
export interface BoardPlace {
  toolBoardStyle: CSSProperties
  /** Board and evaluation bar. */
  areaWidth: number
  boardWidth: number
}

export function placeBoard(
  room: LayoutRoom,
  { layout, boardWidth: areaWidth }: WorkspaceColumns,
  { portraitLowerReserve }: PortraitBoard,
): BoardPlace {
  const { input, frame, displayWidth, boardHeightRate, boardFactor } = room
  if (layout.isDesktopWorkspace) {
    // The area includes the evaluation bar: at a factor of 1.025, an area of 615 holds a board of
    // 600.
    return {
      toolBoardStyle: { width: px(areaWidth) },
      areaWidth,
      boardWidth: areaWidth / boardFactor,
    }
  }

  const split = splitBesideEditor(room)
  // A display without width gets share 0 instead of a division by zero.
  if (split) return placeByShare(room, displayWidth ? split.boardWidth / displayWidth : 0)

  const { windowWidth, windowHeight, boardStrips, boardSideColumns } = input
  const height = frame.editPanelDocked
    ? windowHeight - frame.topChromeHeight - DOCKED_EDITOR
    : windowHeight - frame.verticalChromeHeight - portraitLowerReserve - boardStrips
  const widest = (displayWidth - boardSideColumns) / boardFactor
  // The tighter limit wins: a height of 660 at rate 1.1 allows 600, but a widest of 500 makes it
  // 500. Chrome taller than the window gives 0, not a negative width.
  const board = Math.max(0, Math.min(height / boardHeightRate, widest))
  const area = board * boardFactor + boardSideColumns
  return placeByShare(room, windowWidth ? area / windowWidth : 0)
}

/** The board with the position editor's panel beside it; null where the panel stands elsewhere. */
export function splitBesideEditor(room: LayoutRoom): EditorSplit | null {
  const { input, frame, displayWidth, boardHeightRate } = room
  if (!input.showEdit || frame.isVertical) return null
  const height = input.windowHeight - frame.horizontalChromeHeight
  return splitForEditor(displayWidth, height, boardHeightRate)
}

/** `share` is that of the display's width. */
function placeByShare({ input, boardFactor }: LayoutRoom, share: number): BoardPlace {
  // A window of 1000 with share 0.5 and side columns of 40 gives 0.98 × 1000 × 0.5 − 40 = 450.
  const areaWidth = DISPLAY_SHARE * input.windowWidth * share - input.boardSideColumns
  return {
    toolBoardStyle: { width: percent(share, 3) },
    areaWidth,
    boardWidth: areaWidth / boardFactor,
  }
}
