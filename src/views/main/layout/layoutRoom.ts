import { BOARD_HEIGHT_RATE } from './desktopWorkspace'
import { type EvalBarReservation, evalBarReserve } from './evalBarReserve'
import { type MainLayoutInput, readLayoutInput } from './mainLayoutInput'
import { type ScreenFrame, screenFrame } from './screenFrame'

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
    boardHeightRate: (showEdit && editBoardHeightRate) || BOARD_HEIGHT_RATE,
    evalBar,
    boardFactor: 1 + (evalBar?.reserve ?? 0),
  }
}
