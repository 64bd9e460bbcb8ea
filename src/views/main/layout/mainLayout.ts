import type { CSSProperties } from 'vue'
import { type BoardPlace, placeBoard, splitBesideEditor } from './boardPlace'
import { percent, px } from './cssLength'
import { DIVIDER_WIDTH } from './desktopWorkspace'
import { EDITOR_PANEL_GAP, EDITOR_PANEL_MIN_HEIGHT, DOCKED_EDITOR } from './editorPlace'
import { EVAL_BAR_WIDTH } from './evalBarReserve'
import { DISPLAY_SHARE, type LayoutRoom, layoutRoom } from './layoutRoom'
import type { MainLayoutInput } from './mainLayoutInput'
import { layoutPlay } from './playLayout'
import { type PortraitBoard, portraitBoard } from './portraitBoard'
import type { ScreenFrame } from './screenFrame'
import { layoutWorkspace, type WorkspaceLayout } from './workspaceLayout'

const SHEET_MIN = 190
const FLOAT_BAR = 30
const EDITOR_HEADER = 52

/** Every size of the analysis screen. Those named "…Style" go onto their elements as they are. */
export interface MainLayout extends ScreenFrame, WorkspaceLayout, PortraitBoard {
  /** Board above, panels under it. */
  stackedAnalysis: boolean
  boardHeightRate: number
  horizontalBoard: { width: number; height: number }
  toolBoardStyle: CSSProperties
  displayAreaPureStyle: CSSProperties
  toolBoardStylePure: CSSProperties
  floatBoardWidth: number
  toolBoardStyleFloat: CSSProperties
  floatBarStyle: CSSProperties
  editPanelHeight: number
  editSideWidth: number
  editSideHeight: number
  /** Free width that the evaluation bar needs left of the board. */
  evalBarSpace: number
  evalBarStyle: CSSProperties | null
  toolbarStyle: CSSProperties
  /** What stands over the board, as wide as that. */
  captionStyle: CSSProperties
  navStyle: CSSProperties
  lowerAreaStyle: CSSProperties
  lowerAreaHeight: number
  movePanelMaxHeight: number
  analysisSheetStyle: CSSProperties
  analysisSheetResizable: boolean
}

export function computeMainLayout(input: MainLayoutInput): MainLayout {
  const room = layoutRoom(input)
  const { frame, isAnalysis, boardHeightRate } = room
  const { isPlayMode, isFloatMode } = frame
  const portrait = portraitBoard(room)
  const columns = layoutWorkspace(room, portrait)
  const { isDesktopWorkspace } = columns.layout
  const board = placeBoard(room, columns, portrait)
  const play = isPlayMode ? layoutPlay(room) : null
  const floatBoardWidth = widestFloatBoard(room)

  const split = splitBesideEditor(room)
  const editorSide = frame.editPanelSide ? (play?.split ?? split) : null
  const boardWidth = play?.boardWidth ?? (isFloatMode ? floatBoardWidth : board.boardWidth)
  const evalBar = placeEvalBar(room, board)
  const isStacked = frame.isVertical || (isAnalysis && !isDesktopWorkspace)

  return {
    ...frame,
    ...columns.layout,
    ...portrait,
    stackedAnalysis: isAnalysis && !isDesktopWorkspace,
    boardHeightRate,
    horizontalBoard: {
      width: split?.boardWidth ?? columns.boardWidth,
      height: split?.boardHeight ?? (columns.boardWidth / room.boardFactor) * boardHeightRate,
    },
    toolBoardStyle: isPlayMode || isFloatMode ? {} : board.toolBoardStyle,
    displayAreaPureStyle: play?.displayAreaPureStyle ?? {},
    toolBoardStylePure: play?.toolBoardStylePure ?? {},
    floatBoardWidth,
    toolBoardStyleFloat: isFloatMode
      ? { width: px(floatBoardWidth), flexShrink: 0, margin: '0 auto' }
      : {},
    floatBarStyle: { width: px(floatBoardWidth) },
    editPanelHeight: dockedEditorHeight(room, boardWidth),
    editSideWidth: editorSide?.panelWidth ?? 0,
    editSideHeight: editorSide?.boardHeight ?? 0,
    ...evalBar,
    ...barStyles(isStacked && !isDesktopWorkspace),
    captionStyle: captionStyle(columns.layout, evalBar.evalBarSpace, boardWidth),
    ...lowerArea(room, columns.layout, board),
    ...bottomSheet(room, isStacked, portrait, board),
  }
}

function widestFloatBoard({ input, frame, boardHeightRate }: LayoutRoom): number {
  const { windowWidth, windowHeight, showEdit } = input
  const editorTop = frame.editPanelDocked ? frame.topChromeHeight + DOCKED_EDITOR : EDITOR_HEADER
  const height = windowHeight - (showEdit ? editorTop : FLOAT_BAR)
  return Math.max(0, Math.min(windowWidth, height / boardHeightRate))
}

function dockedEditorHeight(
  { input, frame, boardHeightRate }: LayoutRoom,
  boardWidth: number,
): number {
  if (!frame.editPanelDocked) return 0
  const taken = frame.topChromeHeight + boardWidth * boardHeightRate + EDITOR_PANEL_GAP
  return Math.max(EDITOR_PANEL_MIN_HEIGHT, Math.floor(input.windowHeight - taken))
}

function placeEvalBar(
  { evalBar }: LayoutRoom,
  { areaWidth, boardWidth }: BoardPlace,
): Pick<MainLayout, 'evalBarSpace' | 'evalBarStyle'> {
  if (!evalBar) return { evalBarSpace: 0, evalBarStyle: null }
  const evalBarSpace = areaWidth - boardWidth
  if (boardWidth <= 0) return { evalBarSpace, evalBarStyle: null }
  const evalBarStyle = {
    left: px(Math.max(0, evalBarSpace + evalBar.left * boardWidth)),
    width: px(EVAL_BAR_WIDTH * boardWidth),
    top: percent(evalBar.top),
    height: percent(evalBar.height),
  }
  return { evalBarSpace, evalBarStyle }
}

/** Toolbar and navigation reach over the page, or keep to the column that holds them. */
function barStyles(acrossPage: boolean): Pick<MainLayout, 'toolbarStyle' | 'navStyle'> {
  if (!acrossPage) return { toolbarStyle: { width: '98%' }, navStyle: { width: '100%' } }
  return {
    toolbarStyle: { width: '98vw' },
    navStyle: { width: '98vw', marginLeft: 'calc(50% - 49vw)' },
  }
}

function captionStyle(
  { isDesktopWorkspace, workspaceLeftWidth }: WorkspaceLayout,
  evalBarSpace: number,
  boardWidth: number,
): CSSProperties {
  const width = px(boardWidth)
  if (!isDesktopWorkspace) return { width, marginLeft: px(evalBarSpace) }
  const columnBefore = workspaceLeftWidth && workspaceLeftWidth + DIVIDER_WIDTH
  const aroundDisplay = percent((1 - DISPLAY_SHARE) / 2)
  return {
    width,
    alignSelf: 'flex-start',
    marginLeft: `calc(${aroundDisplay} + ${px(columnBefore + evalBarSpace)})`,
  }
}

function lowerArea(
  { input, frame, isAnalysis, boardHeightRate }: LayoutRoom,
  { isDesktopWorkspace, workspaceRightWidth }: WorkspaceLayout,
  { boardWidth }: BoardPlace,
): Pick<MainLayout, 'lowerAreaStyle' | 'lowerAreaHeight'> {
  if (!isAnalysis) return { lowerAreaStyle: {}, lowerAreaHeight: 0 }
  if (isDesktopWorkspace) {
    const { workspaceHeight } = frame
    const lowerAreaStyle = { height: px(workspaceHeight), width: px(workspaceRightWidth) }
    return { lowerAreaStyle, lowerAreaHeight: workspaceHeight }
  }
  const aboveIt = frame.verticalChromeHeight + boardWidth * boardHeightRate + input.boardStrips
  const lowerAreaHeight = Math.max(0, input.windowHeight - aboveIt)
  return { lowerAreaStyle: { height: px(lowerAreaHeight), width: '100%' }, lowerAreaHeight }
}

/** The sheet that covers the panels under a board. */
function bottomSheet(
  { input, frame, boardHeightRate }: LayoutRoom,
  isStacked: boolean,
  { movePanelExtraMax }: PortraitBoard,
  { boardWidth }: BoardPlace,
): Pick<MainLayout, 'movePanelMaxHeight' | 'analysisSheetStyle' | 'analysisSheetResizable'> {
  const hasBoard = !frame.isPlayMode && !frame.isFloatMode
  if (!isStacked || !hasBoard) {
    return {
      movePanelMaxHeight: 0,
      analysisSheetStyle: { height: '45vh' },
      analysisSheetResizable: isStacked && movePanelExtraMax > 0,
    }
  }
  const aboveIt = frame.topChromeHeight + boardWidth * boardHeightRate + input.boardStrips
  const movePanelMaxHeight = Math.max(SHEET_MIN, Math.round(input.windowHeight - aboveIt))
  return {
    movePanelMaxHeight,
    analysisSheetStyle: { height: px(movePanelMaxHeight) },
    analysisSheetResizable: movePanelExtraMax > 0,
  }
}
