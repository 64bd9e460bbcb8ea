import { computed, proxyRefs, type Ref } from 'vue'
import { EDIT_BOARD_ASPECT } from '@/board/boardSize'
import type { VisibleBoard } from '@/board/useBoardLook'
import { useClientConfigStore } from '@/stores/clientConfig'
import { useSettingsStore } from '@/stores/settings'
import { useMainLayout } from './layout/useMainLayout'
import { useWorkspaceResize } from './layout/useWorkspaceResize'
import { useViewportSize } from './useViewportSize'

export type ScreenLayout = ReturnType<typeof useScreenLayout>

export interface ScreenLayoutOptions {
  showEdit: Readonly<Ref<boolean>>
  boardVisible: Readonly<Ref<VisibleBoard | null>>
  /** A sheet covers the panels under the board. */
  bottomSheetVisible: Readonly<Ref<boolean>>
  /** Somebody else's game is on the board, and says so above it. */
  isReadonly: () => boolean
  /** So does a list that is read. */
  isReading: () => boolean
}

/** Where everything on the screen has its place, by the window and the user's choices. Not to be taken apart. */
export function useScreenLayout(options: ScreenLayoutOptions) {
  const { uiSettings } = useSettingsStore()
  const { windowWidth, windowHeight } = useViewportSize()
  const clientConfig = useClientConfigStore()
  const notice = computed(() => (uiSettings.displayMode === 'float' ? null : clientConfig.notice))
  const layout = useMainLayout(() => ({
    windowWidth: windowWidth.value,
    windowHeight: windowHeight.value,
    displayMode: uiSettings.displayMode,
    showEdit: options.showEdit.value,
    readonlyBar: options.isReadonly() && uiSettings.displayMode !== 'float',
    readingBar: options.isReading() && uiSettings.displayMode !== 'float',
    noticeBar: notice.value !== null,
    movePanelExtraRaw: uiSettings.movePanelExtraHeight,
    desktopBoardRatio: uiSettings.desktopBoardRatio,
    desktopBoardRatioCustom: uiSettings.desktopBoardRatioCustom,
    desktopLeftRatio: uiSettings.desktopLeftRatio,
    workspacePlacement: uiSettings.workspacePlacement,
    bottomSheetVisible: options.bottomSheetVisible.value,
    editBoardHeightRate: EDIT_BOARD_ASPECT,
    evalBar: uiSettings.showEvalBar,
    boardVisible: options.boardVisible.value,
  }))
  const resize = useWorkspaceResize({ layout, windowWidth })
  return proxyRefs({ ...layout, ...resize, windowWidth, windowHeight, notice })
}
