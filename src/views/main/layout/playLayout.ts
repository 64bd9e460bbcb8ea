import type { CSSProperties } from 'vue'
import { DOCKED_EDITOR, type EditorSplit, splitForEditor } from './editorPlace'
import type { LayoutRoom } from './layoutRoom'
import { NAVIGATION_HEIGHT, px } from './screenFrame'

/** From this shape on, the move table stands beside the board. */
const WIDE_ASPECT = 10 / 11
const MOVE_TABLE_WIDTH = 200 + 8
/** As wide as it gets. */
const WIDEST_MOVE_TABLE = 444
/** A few rows of the move table, with the gap above them. */
const MOVE_TABLE_HEIGHT = 4 + 120
const UNDER_BOARD = 2

/** A game against the engine: the board and the table of moves. */
export interface PlayLayout {
  displayAreaPureStyle: CSSProperties
  toolBoardStylePure: CSSProperties
  boardWidth: number
  /** Board and table stand in the middle of the display. */
  boardStart: number
  /** While the position editor's panel stands beside the board. */
  split: EditorSplit | null
}

export function layoutPlay(room: LayoutRoom): PlayLayout {
  const { input, frame, displayWidth, boardHeightRate } = room
  const { windowWidth, windowHeight, showEdit } = input
  const height = Math.max(0, windowHeight - frame.topChromeHeight)
  const isWide = windowHeight > 0 && windowWidth / windowHeight >= WIDE_ASPECT
  const isRow = isWide && !frame.editPanelDocked

  const width = isWide && !showEdit ? displayWidth - MOVE_TABLE_WIDTH : displayWidth
  const boardHeight = height - underBoard(room, isWide) - UNDER_BOARD
  const split = frame.editPanelSide ? splitForEditor(width, boardHeight, boardHeightRate) : null
  const boardWidth =
    split?.boardWidth ?? Math.max(0, Math.min(width, boardHeight / boardHeightRate))
  const isBesideMoves = isRow && !showEdit
  const free = displayWidth - boardWidth - WIDEST_MOVE_TABLE
  const boardStart = isBesideMoves ? Math.max(0, free / 2) : 0

  return {
    displayAreaPureStyle: {
      height: px(height),
      flexDirection: isRow ? 'row' : 'column',
      alignItems: isRow ? 'stretch' : 'center',
    },
    toolBoardStylePure: {
      width: px(boardWidth),
      flexShrink: 0,
      ...(boardStart > 0 && { marginLeft: px(boardStart) }),
    },
    boardWidth,
    boardStart,
    split,
  }
}

function underBoard({ input, frame }: LayoutRoom, isWide: boolean): number {
  if (frame.editPanelDocked) return DOCKED_EDITOR
  if (input.showEdit) return 0
  return isWide ? NAVIGATION_HEIGHT : NAVIGATION_HEIGHT + MOVE_TABLE_HEIGHT
}
