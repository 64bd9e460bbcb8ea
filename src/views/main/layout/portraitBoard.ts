import { DISPLAY_SHARE, type LayoutRoom } from './layoutRoom'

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
