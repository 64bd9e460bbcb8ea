/*
 * Turns one MainLayoutInput into the sizes and styles of the analysis, play and float screens.
 * computeMainLayout derives the room first, then the portrait board, the columns and the place of
 * the board, as later steps need the results of earlier ones. Play and float mode put their own
 * board width in place of the usual one, and the caption and the docked editor follow it. No state
 * is kept between calls.
 */
import type { CSSProperties } from 'vue'
import {
  DOCKED_EDITOR,
  EDITOR_PANEL_GAP,
  EDITOR_PANEL_MIN_HEIGHT,
  type EditorSplit,
  splitForEditor,
  widthOfSplit,
} from './editorPlace'
import {
  DISPLAY_SHARE,
  EVAL_BAR_WIDTH,
  type LayoutRoom,
  layoutRoom,
  type PortraitBoard,
  portraitBoard,
} from './layoutRoom'
import { layoutPlay } from './playLayout'
import {
  DIVIDER_WIDTH,
  FLOAT_BAR_HEIGHT,
  type MainLayoutInput,
  type ScreenFrame,
  TOOLBAR_HEIGHT,
  percent,
  px,
} from './screenFrame'
import { layoutWorkspace, type WorkspaceColumns, type WorkspaceLayout } from './workspaceLayout'

const SHEET_MIN = 190

/** Every size of the analysis screen. Those named "…Style" go onto their elements as they are. */
export interface MainLayout extends ScreenFrame, WorkspaceLayout, PortraitBoard {
  /** Board above, panels under it. */
  stackedAnalysis: boolean
  boardHeightRate: number
  /**
   * The width includes the evaluation bar, while the height follows from the board alone; with the
   * editor beside the board, its split gives both.
   */
  horizontalBoard: { width: number; height: number }
  toolBoardStyle: CSSProperties
  displayAreaPureStyle: CSSProperties
  /** Where the board begins in a wide window with a game against the engine. */
  playBoardStart: number
  toolBoardStylePure: CSSProperties
  floatBoardWidth: number
  toolBoardStyleFloat: CSSProperties
  floatBarStyle: CSSProperties
  editPanelHeight: number
  editSideWidth: number
  editSideHeight: number
  /** Free width that the evaluation bar needs left of the board. */
  evalBarSpace: number
  /**
   * Null without the bar, and while the board has no width.
   */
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

/**
 * In the returned object a later key replaces an earlier one: the editor's toolbarStyle has to be
 * spread after barStyles, or the general width would win.
 */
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
  // The split can also exist in float mode, so the side panel's sizes depend on editPanelSide as
  // well. Play mode measures a split of its own, which goes first.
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
    ...(editorSide && { toolbarStyle: { width: px(widthOfSplit(editorSide)), padding: 0 } }),
    playBoardStart: play?.boardStart ?? 0,
    captionStyle: play?.boardStart
      ? captionAt(play.boardStart, boardWidth)
      : captionStyle(columns.layout, evalBar.evalBarSpace, boardWidth),
    ...lowerArea(room, columns.layout, board),
    ...bottomSheet(room, isStacked, portrait, board),
  }
}

function widestFloatBoard({ input, frame, boardHeightRate }: LayoutRoom): number {
  const { windowWidth, windowHeight, showEdit } = input
  // A docked editor takes the bars and its own block off the height; an editor elsewhere takes the
  // toolbar's height.
  const editorTop = frame.editPanelDocked ? frame.topChromeHeight + DOCKED_EDITOR : TOOLBAR_HEIGHT
  const height = windowHeight - (showEdit ? editorTop : FLOAT_BAR_HEIGHT)
  // The tighter of width and height wins: at a rate of 1.1, a window of 1000 × 580 without the
  // editor gives (580 - 30) / 1.1 = 500. A window lower than what is taken off gives 0.
  return Math.max(0, Math.min(windowWidth, height / boardHeightRate))
}

function dockedEditorHeight(
  { input, frame, boardHeightRate }: LayoutRoom,
  boardWidth: number,
): number {
  if (!frame.editPanelDocked) return 0
  const taken = frame.topChromeHeight + boardWidth * boardHeightRate + EDITOR_PANEL_GAP
  // Rounded down so that a fraction of a pixel does not pass the window's lower edge. The minimum
  // wins where the board leaves less.
  return Math.max(EDITOR_PANEL_MIN_HEIGHT, Math.floor(input.windowHeight - taken))
}

function placeEvalBar(
  { evalBar }: LayoutRoom,
  { areaWidth, boardWidth }: BoardPlace,
): Pick<MainLayout, 'evalBarSpace' | 'evalBarStyle'> {
  if (!evalBar) return { evalBarSpace: 0, evalBarStyle: null }
  const evalBarSpace = areaWidth - boardWidth
  if (boardWidth <= 0) return { evalBarSpace, evalBarStyle: null }
  // evalBar.left is a share of the board's width, negative where the bar stands beside the
  // picture. With a board of 400 in an area of 410, -0.025 gives 10 - 10 = 0. The clamp keeps the
  // bar from starting before the area.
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
  // Half the parent less half of 98vw centres the navigation on a narrower parent: in a window of
  // 400, a parent of 300 gives 150 - 196 = -46, and the 392 pixels reach 46 beyond it on both
  // sides.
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
  if (!isDesktopWorkspace) return { width: px(boardWidth), marginLeft: px(evalBarSpace) }
  // A left width of 0 stays 0 through `&&`, as there is no divider to add without that column; 280
  // becomes 290.
  const columnBefore = workspaceLeftWidth && workspaceLeftWidth + DIVIDER_WIDTH
  return captionAt(columnBefore + evalBarSpace, boardWidth)
}

/** From the left edge of the display. */
function captionAt(start: number, boardWidth: number): CSSProperties {
  // Half of what the display leaves free lies before its left edge. With flex-start the margin
  // counts from the left and does not shift a centred caption.
  const aroundDisplay = percent((1 - DISPLAY_SHARE) / 2)
  return {
    width: px(boardWidth),
    alignSelf: 'flex-start',
    marginLeft: `calc(${aroundDisplay} + ${px(start)})`,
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
  // BoardPlace does not describe the board of these two modes, so no sheet height is taken from
  // it.
  const hasBoard = !frame.isPlayMode && !frame.isFloatMode
  if (!isStacked || !hasBoard) {
    return {
      movePanelMaxHeight: 0,
      analysisSheetStyle: { height: '45vh' },
      analysisSheetResizable: isStacked && movePanelExtraMax > 0,
    }
  }
  // topChromeHeight leaves out the buttons under the board, so the sheet has their height too: in
  // a window of 844 with a chrome of 52 and a board 418 high it gets 374, where lowerArea gets
  // 344.
  const aboveIt = frame.topChromeHeight + boardWidth * boardHeightRate + input.boardStrips
  const movePanelMaxHeight = Math.max(SHEET_MIN, Math.round(input.windowHeight - aboveIt))
  return {
    movePanelMaxHeight,
    analysisSheetStyle: { height: px(movePanelMaxHeight) },
    analysisSheetResizable: movePanelExtraMax > 0,
  }
}

/** The board outside play and float mode. */
interface BoardPlace {
  toolBoardStyle: CSSProperties
  /** Board and evaluation bar. */
  areaWidth: number
  boardWidth: number
}

/**
 * The wide workspace fixes the width in pixels, an editor beside the board sets it by its split,
 * and otherwise the largest board that fits both ways is taken. The width from layoutWorkspace
 * includes the evaluation bar, hence the name areaWidth.
 */
function placeBoard(
  room: LayoutRoom,
  { layout, boardWidth: areaWidth }: WorkspaceColumns,
  { portraitLowerReserve }: PortraitBoard,
): BoardPlace {
  const { input, frame, displayWidth, boardHeightRate, boardFactor } = room
  if (layout.isDesktopWorkspace) {
    return {
      toolBoardStyle: { width: px(areaWidth) },
      areaWidth,
      boardWidth: areaWidth / boardFactor,
    }
  }

  const split = splitBesideEditor(room)
  if (split) return placeByShare(room, displayWidth ? split.boardWidth / displayWidth : 0)

  const { windowWidth, windowHeight, boardStrips, boardSideColumns } = input
  // portraitLowerReserve grows as the open sheet is dragged up, which is how the drag shrinks the
  // board.
  const height = frame.editPanelDocked
    ? windowHeight - frame.topChromeHeight - DOCKED_EDITOR
    : windowHeight - frame.verticalChromeHeight - portraitLowerReserve - boardStrips
  const widest = (displayWidth - boardSideColumns) / boardFactor
  const board = Math.max(0, Math.min(height / boardHeightRate, widest))
  // The factor adds the evaluation bar's part, which grows with the board; the side columns are a
  // fixed length and stay outside it.
  const area = board * boardFactor + boardSideColumns
  return placeByShare(room, windowWidth ? area / windowWidth : 0)
}

/** The board with the position editor's panel beside it; null where the panel stands elsewhere. */
function splitBesideEditor(room: LayoutRoom): EditorSplit | null {
  const { input, frame, displayWidth, boardHeightRate } = room
  if (!input.showEdit || frame.isVertical) return null
  const height = input.windowHeight - frame.horizontalChromeHeight
  return splitForEditor(displayWidth, height, boardHeightRate)
}

/** `share` is that of the display's width. */
function placeByShare({ input, boardFactor }: LayoutRoom, share: number): BoardPlace {
  // The share covers the side columns too, so they come off before the factor is divided out.
  // Three decimals keep the style's width to steps of 0.02 pixels on a display of 2000.
  const areaWidth = DISPLAY_SHARE * input.windowWidth * share - input.boardSideColumns
  return {
    toolBoardStyle: { width: percent(share, 3) },
    areaWidth,
    boardWidth: areaWidth / boardFactor,
  }
}
