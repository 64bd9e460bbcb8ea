import { SCORE_GRAPH_HEIGHT } from '@/analysis/scoreGraph/graphPlot'
import { clamp } from '@/core/numbers'
import type { WorkspacePlacement } from '@/stores/settings/defaults'

/** Height of a board by its width. */
export const BOARD_HEIGHT_RATE = 1.1
export const DIVIDER_WIDTH = 10
export const SIDE_COLUMN_MIN = 240
/** The score graph under the board, with the gap above it. */
export const GRAPH_ROW = SCORE_GRAPH_HEIGHT + 8

const LEFT_COLUMN_MAX = 420
const LEFT_COLUMN_DEFAULT = 280
const LEFT_COLUMN_DEFAULT_SHARE = 0.27
const BOARD_MIN = 240
const BOARD_MIN_CAP = 320
/** How much of the board another arrangement of the columns may cost. */
const FAIR_BOARD = 0.9

/** What a wide window has for a board between its columns. Widths of boards include the evaluation bar. */
export interface WorkspaceRoom {
  isAnalysis: boolean
  /** For all columns together. */
  displayWidth: number
  columnHeight: number
  /** What navigation and gaps leave of it for the board. */
  boardHeight: number
  /** Width of board and evaluation bar by that of the board. */
  boardFactor: number
  /** The board that the same window shows above its panels. */
  stackedBoardWidth: number
  placement: WorkspacePlacement
  /** Shares of the display's width as the user dragged them; 0 before, then the board is as large as it can be. */
  leftRatio: number
  boardRatio: number
}

export interface DesktopWorkspace {
  /** The window is wide enough for columns. */
  isDesktopWorkspace: boolean
  placement: WorkspacePlacement
  leftWidth: number
  leftMax: number
  boardMin: number
  boardMax: number
  /** The widest board for the height. */
  heightLimit: number
  boardMinRatio: number
  boardMaxRatio: number
  boardWidth: number
}

/** `graphRow` is the height that the score graph needs under the board. */
export function solveDesktopWorkspace(room: WorkspaceRoom, graphRow: number): DesktopWorkspace {
  const { displayWidth, boardHeight, boardFactor } = room
  const widthFor = (height: number) => (Math.max(0, height) / BOARD_HEIGHT_RATE) * boardFactor

  const boardMin = clamp(boardHeight / BOARD_HEIGHT_RATE, BOARD_MIN, BOARD_MIN_CAP) * boardFactor
  const aboveGraph = widthFor(boardHeight - graphRow)
  const heightLimit = aboveGraph < boardMin ? widthFor(boardHeight) : aboveGraph

  const widestBoard = (leftWidth: number, dividers: number) =>
    Math.max(
      0,
      Math.min(displayWidth - leftWidth - SIDE_COLUMN_MIN - dividers * DIVIDER_WIDTH, heightLimit),
    )
  const besideOneColumn = widestBoard(0, 1)
  const fairBoard = Math.max(boardMin, FAIR_BOARD * besideOneColumn)
  const isDesktopWorkspace =
    room.isAnalysis &&
    besideOneColumn >= boardMin &&
    besideOneColumn >= FAIR_BOARD * room.stackedBoardWidth

  const leftMax = Math.min(
    LEFT_COLUMN_MAX,
    displayWidth - fairBoard - SIDE_COLUMN_MIN - 2 * DIVIDER_WIDTH,
  )
  const wishedLeft = clamp(wishedLeftWidth(room), SIDE_COLUMN_MIN, leftMax)
  const isCenter =
    room.placement === 'center' &&
    isDesktopWorkspace &&
    leftMax >= SIDE_COLUMN_MIN &&
    widestBoard(wishedLeft, 2) >= fairBoard

  const leftWidth = isCenter ? wishedLeft : 0
  const boardMax = Math.max(boardMin, widestBoard(leftWidth, isCenter ? 2 : 1))
  const boardMinRatio = displayWidth ? boardMin / displayWidth : 0
  const boardMaxRatio = displayWidth ? Math.max(boardMinRatio, boardMax / displayWidth) : 0
  const boardRatio = clamp(room.boardRatio || boardMaxRatio, boardMinRatio, boardMaxRatio)

  return {
    isDesktopWorkspace,
    placement: isCenter ? 'center' : 'left',
    leftWidth,
    leftMax: Math.max(SIDE_COLUMN_MIN, leftMax),
    boardMin,
    boardMax,
    heightLimit,
    boardMinRatio,
    boardMaxRatio,
    boardWidth: isDesktopWorkspace ? displayWidth * boardRatio : 0,
  }
}

function wishedLeftWidth({ displayWidth, leftRatio }: WorkspaceRoom): number {
  if (leftRatio > 0) return displayWidth * leftRatio
  return Math.min(LEFT_COLUMN_DEFAULT, LEFT_COLUMN_DEFAULT_SHARE * displayWidth)
}
