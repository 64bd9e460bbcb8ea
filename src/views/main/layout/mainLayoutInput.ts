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

/** The same with a number for every length, whatever was stored or measured. */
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
