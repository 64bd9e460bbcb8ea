import type { CSSProperties } from 'vue'
import { BOARD_ASPECT } from '@/board/boardSize'
import { clamp } from '@/core/numbers'
import type { WorkspacePlacement } from '@/stores/settings/defaults'
import {
  type DesktopWorkspace,
  DISPLAY_SHARE,
  GRAPH_GAP,
  GRAPH_ROW,
  type LayoutRoom,
  type PortraitBoard,
  SIDE_COLUMN_MIN,
  solveDesktopWorkspace,
  type WorkspaceRoom,
} from './layoutRoom'
import { DIVIDER_WIDTH, NAVIGATION_HEIGHT, px } from './screenFrame'

const UNDER_COLUMNS = 5
/** From this width on, the panels beside the board stand next to each other's heads without tabs. */
const EXPANDED_WIDTH = 600
/** Height from which move list and move panel stand under each other instead of sharing a place. */
const STACK_HEIGHT = 310
const MOVES_MIN = { left: 90, center: 110 }
const MOVE_PANEL_MIN = 140
const GRAPH_IN_LEFT_HEIGHT = 150
/** Move list, move panel and graph of the left column, with what parts them. */
const LEFT_COLUMN_WITH_GRAPH =
  MOVES_MIN.center + DIVIDER_WIDTH + MOVE_PANEL_MIN + GRAPH_GAP + GRAPH_IN_LEFT_HEIGHT
/** The graph moves there only for a board that is visibly larger. */
const WORTHWHILE = 8
/** Sums of fractions miss a whole pixel by a hair. */
const ROUNDING = 0.01

/** The columns of a wide window: board, panels and the dividers between them. */
export interface WorkspaceLayout {
  isDesktopWorkspace: boolean
  workspacePlacement: WorkspacePlacement
  workspaceExpanded: boolean
  workspaceBoardMin: number
  workspaceGraphVisible: boolean
  workspaceGraphInLeft: boolean
  workspaceGraphLeftHeight: number
  workspaceLeftWidth: number
  workspaceRightWidth: number
  workspaceGridStyle: CSSProperties
  desktopDividerSpan: number
  desktopDividerValue: number
  desktopDividerMin: number
  desktopDividerMax: number
  /** Only with columns on both sides of the board. */
  centerBoundary: CenterBoundary | null
  desktopLeftDividerValue: number
  desktopLeftDividerMin: number
  desktopLeftDividerMax: number
  desktopBoardMinRatio: number
  desktopBoardMaxRatio: number
}

export interface WorkspaceColumns {
  layout: WorkspaceLayout
  /** Board and evaluation bar; 0 in a window without columns. */
  boardWidth: number
}

export function layoutWorkspace(layoutRoom: LayoutRoom, portrait: PortraitBoard): WorkspaceColumns {
  const room = workspaceRoom(layoutRoom, portrait)
  const { graphOutsideBoard } = layoutRoom.input
  const { displayWidth } = room
  const { workspace, graphInLeft } = placeGraph(room, graphOutsideBoard)
  const { isDesktopWorkspace, placement, leftWidth, leftMax, boardWidth } = workspace
  const isCenter = placement === 'center'

  const underBoard = room.boardHeight - (boardWidth / room.boardFactor) * BOARD_ASPECT
  const graphFits = isDesktopWorkspace && !graphOutsideBoard && underBoard >= GRAPH_ROW - ROUNDING
  const dividers = (isCenter ? 2 : 1) * DIVIDER_WIDTH
  const rightWidth = Math.max(0, displayWidth - leftWidth - boardWidth - dividers)
  const share = (width: number) => (displayWidth ? width / displayWidth : 0)

  return {
    boardWidth,
    layout: {
      isDesktopWorkspace,
      workspacePlacement: placement,
      workspaceExpanded: isDesktopWorkspace && (isCenter || rightWidth >= EXPANDED_WIDTH),
      workspaceBoardMin: workspace.boardMin,
      workspaceGraphVisible: graphInLeft || graphFits,
      workspaceGraphInLeft: graphInLeft,
      workspaceGraphLeftHeight: graphInLeft ? GRAPH_IN_LEFT_HEIGHT : 0,
      workspaceLeftWidth: leftWidth,
      workspaceRightWidth: rightWidth,
      workspaceGridStyle: isCenter ? gridStyle(leftWidth, boardWidth, rightWidth) : {},
      ...boardDivider(workspace, displayWidth),
      desktopLeftDividerValue: share(leftWidth),
      desktopLeftDividerMin: share(SIDE_COLUMN_MIN),
      desktopLeftDividerMax: share(leftMax),
      desktopBoardMinRatio: workspace.boardMinRatio,
      desktopBoardMaxRatio: workspace.boardMaxRatio,
    },
  }
}

function workspaceRoom(
  { input, frame, isAnalysis, displayWidth, boardFactor }: LayoutRoom,
  { portraitBaseBoardWidth }: PortraitBoard,
): WorkspaceRoom {
  const columnHeight = frame.workspaceHeight - UNDER_COLUMNS - input.boardStrips
  return {
    isAnalysis,
    isVertical: frame.isVertical,
    displayWidth,
    columnHeight,
    boardHeight: columnHeight - NAVIGATION_HEIGHT,
    boardFactor,
    stackedBoardWidth: portraitBaseBoardWidth * DISPLAY_SHARE * boardFactor,
    placement: input.workspacePlacement,
    leftRatio: input.desktopLeftRatio,
    boardRatio: input.desktopBoardRatioCustom ? input.desktopBoardRatio : 0,
  }
}

/** The graph stands under the board, or in the left column where that makes the board larger. */
function placeGraph(room: WorkspaceRoom, graphOutsideBoard: boolean) {
  const plain = solveDesktopWorkspace(room, graphOutsideBoard ? 0 : GRAPH_ROW)
  const fitsInLeft =
    !graphOutsideBoard && room.isAnalysis && room.columnHeight >= LEFT_COLUMN_WITH_GRAPH
  if (!fitsInLeft) return { workspace: plain, graphInLeft: false }

  const withLeftGraph = solveDesktopWorkspace(room, 0)
  const graphInLeft =
    withLeftGraph.placement === 'center' && withLeftGraph.boardMax >= plain.boardMax + WORTHWHILE
  return { workspace: graphInLeft ? withLeftGraph : plain, graphInLeft }
}

function gridStyle(left: number, board: number, right: number): CSSProperties {
  const columns = [
    px(left),
    `${DIVIDER_WIDTH}px`,
    px(board),
    `${DIVIDER_WIDTH}px`,
    `minmax(0, ${px(right)})`,
  ]
  return { gridTemplateColumns: columns.join(' ') }
}

/** Where the board's right edge stands and how far it can be dragged, as shares of the span. */
function boardDivider(workspace: DesktopWorkspace, displayWidth: number) {
  const { leftWidth, boardWidth, boardMin } = workspace
  const centerBoundary = readCenterBoundary(workspace, displayWidth)
  if (!centerBoundary) {
    const span = Math.max(0, displayWidth - leftWidth - DIVIDER_WIDTH)
    const share = (width: number) => (span ? width / span : 0)
    return {
      centerBoundary,
      desktopDividerSpan: span,
      desktopDividerValue: share(boardWidth),
      desktopDividerMin: share(boardMin),
      desktopDividerMax: share(workspace.boardMax),
    }
  }

  const { leftMax, boardHeightLimit } = centerBoundary
  const boardStart = leftWidth + DIVIDER_WIDTH
  const value = (boardStart + boardWidth) / displayWidth
  const furthest = Math.min(
    displayWidth - DIVIDER_WIDTH - SIDE_COLUMN_MIN,
    leftMax + DIVIDER_WIDTH + boardHeightLimit,
  )
  return {
    centerBoundary,
    desktopDividerSpan: displayWidth,
    desktopDividerValue: value,
    desktopDividerMin: (boardStart + boardMin) / displayWidth,
    desktopDividerMax: Math.max(value, furthest / displayWidth),
  }
}

function readCenterBoundary(
  workspace: DesktopWorkspace,
  displayWidth: number,
): CenterBoundary | null {
  if (workspace.placement !== 'center') return null
  return {
    displayWidth,
    left: workspace.leftWidth,
    leftMin: SIDE_COLUMN_MIN,
    leftMax: workspace.leftMax,
    boardMin: workspace.boardMin,
    boardHeightLimit: Math.max(workspace.boardMin, workspace.heightLimit),
    divider: DIVIDER_WIDTH,
    rightMin: SIDE_COLUMN_MIN,
  }
}

/** `done` comes with the release, when the place is to be kept. */
export interface DividerChange {
  value: number
  done: boolean
}

/** How far the columns around a board in the middle can give way; all in pixels. */
export interface CenterBoundary {
  displayWidth: number
  left: number
  leftMin: number
  leftMax: number
  boardMin: number
  boardHeightLimit: number
  divider: number
  rightMin: number
}

export interface CenterColumns {
  boardWidth: number
  leftWidth: number
  /** Both widths as shares of the display's, as the settings keep them. */
  boardRatio: number
  leftRatio: number
}

/**
 * Columns for a board whose right edge is dragged to a share of the display's width. Once the board is
 * as high as its place it grows no more, and widens the left column instead.
 */
export function solveCenterDivider(boundary: CenterBoundary, value: number): CenterColumns {
  const { displayWidth, leftMin, leftMax, boardMin, boardHeightLimit, divider, rightMin } = boundary
  const target = value * displayWidth
  const boardLimit = (left: number) =>
    Math.min(boardHeightLimit, displayWidth - left - 2 * divider - rightMin)

  let leftWidth = boundary.left
  let boardWidth = target - leftWidth - divider
  if (boardWidth > boardLimit(leftWidth)) {
    boardWidth = clamp(boardWidth, boardMin, boardHeightLimit)
    leftWidth = clamp(target - divider - boardWidth, leftMin, leftMax)
    boardWidth = Math.min(boardWidth, boardLimit(leftWidth))
  }
  boardWidth = Math.max(boardMin, boardWidth)
  return {
    boardWidth,
    leftWidth,
    boardRatio: boardWidth / displayWidth,
    leftRatio: leftWidth / displayWidth,
  }
}

export interface LeftColumnInput {
  placement: WorkspacePlacement
  expanded: boolean
  hasInspector: boolean
  workspaceHeight: number
  graphHeight: number
  /** Shares of the height: of the upper panels, and of the move list above the move panel. */
  split: number
  leftSplit: number
}

/** The column of the move list: what stands in it, and where the divider in it can go. */
export interface LeftColumn {
  /** Move list and move panel under each other in a narrow column. */
  stackedTop: boolean
  /** Null where nothing can be dragged. */
  divider: { value: number; min: number; max: number; span: number } | null
  /** The score graph with the gap above it; 0 without it. */
  graphRow: number
}

export function leftColumn(input: LeftColumnInput): LeftColumn {
  const { expanded, hasInspector, workspaceHeight, graphHeight, split, leftSplit } = input
  const isCenter = input.placement === 'center'
  const stackedTop =
    !isCenter && !expanded && hasInspector && workspaceHeight * split >= STACK_HEIGHT
  const graphRow = isCenter && graphHeight > 0 ? graphHeight + GRAPH_GAP : 0
  if (!stackedTop && !(isCenter && expanded && hasInspector)) {
    return { stackedTop, divider: null, graphRow }
  }

  const span = isCenter ? Math.max(1, workspaceHeight - graphRow) : workspaceHeight * split
  return {
    stackedTop,
    divider: {
      value: leftSplit > 0 ? leftSplit : isCenter ? 0.55 : 0.3,
      min: Math.max(0.25, MOVES_MIN[input.placement] / span),
      max: Math.min(0.75, 1 - MOVE_PANEL_MIN / span),
      span,
    },
    graphRow,
  }
}
