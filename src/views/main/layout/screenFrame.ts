import type { VisibleBoard } from '@/board/useBoardLook'
import { isFiniteNumber, readNumber } from '@/core/numbers'
import type { WorkspacePlacement } from '@/stores/settings/defaults'
import type { DisplayMode } from '@/stores/settings/displayPresets'

/** All that the places on the analysis screen follow from. Lengths are pixels. */
export interface MainLayoutInput {
  windowWidth: number
  windowHeight: number
  displayMode: DisplayMode
  showEdit: boolean
  /** Bars above the board. */
  readonlyBar: boolean
  readingBar: boolean
  noticeBar: boolean
  /** As the user dragged the bottom sheet. */
  movePanelExtraRaw: number
  desktopBoardRatio: number
  desktopBoardRatioCustom: boolean
  desktopLeftRatio: number
  workspacePlacement: WorkspacePlacement
  bottomSheetVisible: boolean
  /** Height by width of the board with its tray. */
  editBoardHeightRate: number
  evalBar: boolean
  /** Where the board lies in its picture; null before it is drawn. */
  boardVisible: VisibleBoard | null
  /** Height of further rows under the board. */
  boardStrips?: number
  /** Width of further columns beside the board. */
  boardSideColumns?: number
  /** The score graph has a place of its own and needs none here. */
  graphOutsideBoard?: boolean
}

/** The input with a number for every length, whatever was stored or measured. */
export function readLayoutInput(input: MainLayoutInput): Required<MainLayoutInput> {
  return {
    ...input,
    windowWidth: readLength(input.windowWidth),
    windowHeight: readLength(input.windowHeight),
    movePanelExtraRaw: readLength(input.movePanelExtraRaw),
    desktopBoardRatio: readLength(input.desktopBoardRatio),
    desktopLeftRatio: readLength(input.desktopLeftRatio),
    editBoardHeightRate: readLength(input.editBoardHeightRate),
    boardStrips: readLength(input.boardStrips),
    boardSideColumns: readLength(input.boardSideColumns),
    graphOutsideBoard: input.graphOutsideBoard ?? false,
  }
}

function readLength(value: unknown): number {
  const length = readNumber(value)
  return isFiniteNumber(length) ? Math.max(0, length) : 0
}

/** A window narrower than this for its height stacks board and panels. */
const VERTICAL_ASPECT = 16 / 15
const MOBILE_ASPECT = 1.6

export const TOOLBAR_HEIGHT = 52
/** The buttons under the board. */
export const NAVIGATION_HEIGHT = 30
export const FLOAT_BAR_HEIGHT = 30
const READONLY_BAR = 30
const READING_BAR = 32
const NOTICE_BAR = 32
/** The toolbar, and some air under the columns of a wide window. */
const HORIZONTAL_CHROME = 60
export const DIVIDER_WIDTH = 10

/** The fixed lengths for the styles: what has them keeps to them, whatever the size of the text. */
export const frameVariables = {
  '--toolbar-height': `${TOOLBAR_HEIGHT}px`,
  '--navigation-height': `${NAVIGATION_HEIGHT}px`,
  '--float-bar-height': `${FLOAT_BAR_HEIGHT}px`,
  '--readonly-bar-height': `${READONLY_BAR}px`,
  '--reading-bar-height': `${READING_BAR}px`,
  '--notice-bar-height': `${NOTICE_BAR}px`,
  '--divider-width': `${DIVIDER_WIDTH}px`,
}

/** The window's shape, what the screen is used for, and the heights around the board. */
export interface ScreenFrame {
  isMobile: boolean
  isVertical: boolean
  isPlayMode: boolean
  isFloatMode: boolean
  /** The position editor's panel stands under the board. */
  editPanelDocked: boolean
  /** The position editor's panel stands beside the board. */
  editPanelSide: boolean
  readonlyBarHeight: number
  readingBarHeight: number
  noticeBarHeight: number
  topChromeHeight: number
  verticalChromeHeight: number
  horizontalChromeHeight: number
  /** What a wide window leaves for its columns. */
  workspaceHeight: number
}

export function screenFrame(input: MainLayoutInput): ScreenFrame {
  const { windowWidth, windowHeight, displayMode, showEdit } = input
  const aspect = windowHeight ? windowWidth / windowHeight : 0
  const isVertical = aspect < VERTICAL_ASPECT
  const isFloatMode = displayMode === 'float'

  const readonlyBarHeight = input.readonlyBar ? READONLY_BAR : 0
  const readingBarHeight = input.readingBar ? READING_BAR : 0
  const noticeBarHeight = input.noticeBar ? NOTICE_BAR : 0
  const bars = readonlyBarHeight + readingBarHeight + noticeBarHeight
  const horizontalChromeHeight = HORIZONTAL_CHROME + bars

  return {
    isMobile: aspect < MOBILE_ASPECT,
    isVertical,
    isPlayMode: displayMode === 'play',
    isFloatMode,
    editPanelDocked: showEdit && isVertical,
    editPanelSide: showEdit && !isVertical && !isFloatMode,
    readonlyBarHeight,
    readingBarHeight,
    noticeBarHeight,
    topChromeHeight: TOOLBAR_HEIGHT + bars,
    verticalChromeHeight: TOOLBAR_HEIGHT + NAVIGATION_HEIGHT + bars,
    horizontalChromeHeight,
    workspaceHeight: Math.max(0, windowHeight - horizontalChromeHeight),
  }
}

export const px = (length: number) => `${length.toFixed(2)}px`

export const percent = (share: number, decimals = 2) => `${(share * 100).toFixed(decimals)}%`
