import type { MainLayoutInput } from './mainLayoutInput'

/** A window narrower than this for its height stacks board and panels. */
const VERTICAL_ASPECT = 16 / 15
const MOBILE_ASPECT = 1.6

const TOOLBAR = 52
/** The buttons under the board. */
export const NAVIGATION_HEIGHT = 30
/** The toolbar, and some air under the columns of a wide window. */
const HORIZONTAL_CHROME = 60

const READONLY_BAR = 30
const READING_BAR = 32
const NOTICE_BAR = 32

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
    topChromeHeight: TOOLBAR + bars,
    verticalChromeHeight: TOOLBAR + NAVIGATION_HEIGHT + bars,
    horizontalChromeHeight,
    workspaceHeight: Math.max(0, windowHeight - horizontalChromeHeight),
  }
}
