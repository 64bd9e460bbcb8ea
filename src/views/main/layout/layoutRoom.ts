import { SCORE_GRAPH_HEIGHT } from '@/analysis/scoreGraph/graphPlot'
import { BOARD_ASPECT } from '@/board/boardSize'
import type { FractionRect } from '@/board/fractionRect'
import { clamp, isFiniteNumber } from '@/core/numbers'
import type { WorkspacePlacement } from '@/stores/settings/defaults'
import {
  DIVIDER_WIDTH,
  type MainLayoutInput,
  type ScreenFrame,
  readLayoutInput,
  screenFrame,
} from './screenFrame'

/** Share of the window's width that shows anything. */
export const DISPLAY_SHARE = 0.98

/** What every part of the layout starts from. */
export interface LayoutRoom {
  input: Required<MainLayoutInput>
  frame: ScreenFrame
  /** Board and panels to analyse with: no game against the engine, floating window or position editor. */
  isAnalysis: boolean
  displayWidth: number
  /** Height by width of what the board shows. */
  boardHeightRate: number
  evalBar: EvalBarReservation | null
  /** Width of board and evaluation bar by that of the board. */
  boardFactor: number
}

export function layoutRoom(given: MainLayoutInput): LayoutRoom {
  const input = readLayoutInput(given)
  const { showEdit, boardVisible, editBoardHeightRate } = input
  const frame = screenFrame(input)
  const isAnalysis = !frame.isPlayMode && !frame.isFloatMode && !showEdit
  const evalBar =
    isAnalysis && input.evalBar ? evalBarReserve(boardVisible, boardVisible?.pieceLeft) : null
  return {
    input,
    frame,
    isAnalysis,
    displayWidth: DISPLAY_SHARE * input.windowWidth,
    boardHeightRate: (showEdit && editBoardHeightRate) || BOARD_ASPECT,
    evalBar,
    boardFactor: 1 + (evalBar?.reserve ?? 0),
  }
}

/** Width of the bar as a share of the board's. */
export const EVAL_BAR_WIDTH = 0.025

const WHOLE_PICTURE: FractionRect = { x0: 0, y0: 0, x1: 1, y1: 1 }

/** Where the bar stands beside the board; all in shares of the board's picture. */
export interface EvalBarReservation {
  /** The picture's own empty edge has room for the bar. */
  inside: boolean
  /** What must be kept free beside the picture. */
  reserve: number
  left: number
  top: number
  height: number
}

export function evalBarReserve(
  box: FractionRect | null,
  pieceLeft: number | undefined,
): EvalBarReservation {
  const { x0, y0, y1 } = box && isDrawn(box) ? box : WHOLE_PICTURE
  const boardLeft = clamp(x0, 0, 1)
  const contentLeft = isFiniteNumber(pieceLeft)
    ? Math.min(boardLeft, Math.max(0, pieceLeft))
    : boardLeft
  const inside = contentLeft >= EVAL_BAR_WIDTH
  const top = Math.max(0, y0)
  return {
    inside,
    reserve: inside ? 0 : EVAL_BAR_WIDTH - contentLeft,
    left: contentLeft - EVAL_BAR_WIDTH,
    top,
    height: Math.min(1, y1) - top,
  }
}

function isDrawn({ x0, y0, x1, y1 }: FractionRect): boolean {
  return [x0, y0, x1, y1].every(isFiniteNumber) && x1 > x0 && y1 > y0
}

/** Least height for the panels and the move list under the board. */
const LOWER_RESERVE = 206
/** Share of the window's width that the board keeps when the sheet over the panels is dragged up. */
const SMALLEST_BOARD = 0.55

/** The board above its panels, and the height that the user has taken from it for the bottom sheet. */
export interface PortraitBoard {
  portraitBaseBoardWidth: number
  portraitLowerReserve: number
  movePanelExtraMax: number
  movePanelExtraHeight: number
}

export function portraitBoard({ input, frame, boardHeightRate }: LayoutRoom): PortraitBoard {
  const { windowWidth, windowHeight, boardStrips, boardSideColumns } = input
  const widest = windowWidth - boardSideColumns / DISPLAY_SHARE
  const room = windowHeight - frame.verticalChromeHeight - boardStrips
  const base = Math.max(0, Math.min(widest, (room - LOWER_RESERVE) / boardHeightRate))
  const spare = (base - SMALLEST_BOARD * windowWidth) * boardHeightRate
  const movePanelExtraMax = Math.max(0, Math.floor(spare))
  const movePanelExtraHeight = Math.min(Math.round(input.movePanelExtraRaw), movePanelExtraMax)
  const isSheetOpen = frame.isVertical && input.bottomSheetVisible
  // In a tall window the board leaves more than the least: a drag starts from there.
  const free = Math.max(LOWER_RESERVE, room - base * boardHeightRate)
  return {
    portraitBaseBoardWidth: base,
    portraitLowerReserve: isSheetOpen ? free + movePanelExtraHeight : LOWER_RESERVE,
    movePanelExtraMax,
    movePanelExtraHeight,
  }
}

export const SIDE_COLUMN_MIN = 240
/** Above the score graph. */
export const GRAPH_GAP = 8
/** The score graph under the board. */
export const GRAPH_ROW = SCORE_GRAPH_HEIGHT + GRAPH_GAP

const LEFT_COLUMN_MAX = 420
const LEFT_COLUMN_DEFAULT = 280
const LEFT_COLUMN_DEFAULT_SHARE = 0.27
const BOARD_MIN_CAP = 320
/** How much of the board another arrangement of the columns may cost. */
const FAIR_BOARD = 0.9

/** What a wide window has for a board between its columns. Widths of boards include the evaluation bar. */
export interface WorkspaceRoom {
  isAnalysis: boolean
  isVertical: boolean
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
  const widthFor = (height: number) => (Math.max(0, height) / BOARD_ASPECT) * boardFactor

  const besidePanels = Math.max(0, displayWidth - SIDE_COLUMN_MIN - DIVIDER_WIDTH)
  const usualMin = Math.min(widthFor(boardHeight), BOARD_MIN_CAP * boardFactor)
  const boardMin = Math.min(usualMin, besidePanels)
  const aboveGraph = widthFor(boardHeight - graphRow)
  const heightLimit = aboveGraph < boardMin ? widthFor(boardHeight) : aboveGraph

  const widestBoard = (leftWidth: number, dividers: number) =>
    Math.max(
      0,
      Math.min(displayWidth - leftWidth - SIDE_COLUMN_MIN - dividers * DIVIDER_WIDTH, heightLimit),
    )
  const besideOneColumn = widestBoard(0, 1)
  const fairBoard = Math.max(boardMin, FAIR_BOARD * besideOneColumn)
  // In a low window, as that of a zoomed laptop, both are small and the larger one wins. An upright phone gets that
  // low only while its keyboard is open, and keeps its panels where they are.
  const isFair =
    besideOneColumn < usualMin
      ? !room.isVertical && besideOneColumn >= room.stackedBoardWidth
      : besideOneColumn >= FAIR_BOARD * room.stackedBoardWidth
  const isDesktopWorkspace = room.isAnalysis && besideOneColumn > 0 && isFair

  const leftMax = Math.min(
    LEFT_COLUMN_MAX,
    displayWidth - fairBoard - SIDE_COLUMN_MIN - 2 * DIVIDER_WIDTH,
  )
  const wishedLeft = clamp(wishedLeftWidth(room), SIDE_COLUMN_MIN, leftMax)
  const isCenter = room.placement === 'center' && isDesktopWorkspace && leftMax >= SIDE_COLUMN_MIN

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
