import type { CSSProperties } from 'vue'
import type { WorkspacePlacement } from '@/stores/settings/defaults'
import type { CenterBoundary } from './centerDivider'
import {
  BOARD_HEIGHT_RATE,
  type DesktopWorkspace,
  DIVIDER_WIDTH,
  GRAPH_ROW,
  SIDE_COLUMN_MIN,
  solveDesktopWorkspace,
  type WorkspaceRoom,
} from './desktopWorkspace'
import { px } from './cssLength'
import { DISPLAY_SHARE, type LayoutRoom } from './layoutRoom'
import type { PortraitBoard } from './portraitBoard'
import { NAVIGATION_HEIGHT } from './screenFrame'

const UNDER_COLUMNS = 5
/** From this width on, the panels beside the board stand next to each other's heads without tabs. */
const EXPANDED_WIDTH = 600
const GRAPH_IN_LEFT_HEIGHT = 150
/** Move list, move panel and graph of the left column, with what parts them. */
const LEFT_COLUMN_WITH_GRAPH = 110 + 10 + 140 + 8 + GRAPH_IN_LEFT_HEIGHT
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

  const underBoard = room.boardHeight - (boardWidth / room.boardFactor) * BOARD_HEIGHT_RATE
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
