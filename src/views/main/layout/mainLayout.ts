import type { VisibleBoard } from '@/board/useBoardLook'
import type { DisplayMode } from '@/stores/settings/displayPresets'
import type { WorkspacePlacement } from '@/stores/settings/defaults'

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
}

export interface MainLayout {
  isPlayMode: boolean
  isFloatMode: boolean
  isDesktopWorkspace: boolean
  stackedAnalysis: boolean
}

export function computeMainLayout({ displayMode, showEdit }: MainLayoutInput): MainLayout {
  const isPlayMode = displayMode === 'play'
  const isFloatMode = displayMode === 'float'
  return {
    isPlayMode,
    isFloatMode,
    isDesktopWorkspace: false,
    stackedAnalysis: !isPlayMode && !isFloatMode && !showEdit,
  }
}
