import { computed, proxyRefs, type Ref } from 'vue'
import { EDIT_BOARD_ASPECT } from '@/board/boardSize'
import type { VisibleBoard } from '@/board/useBoardLook'
import { useClientConfigStore } from '@/stores/clientConfig'
import { useSettingsStore } from '@/stores/settings'
import type { AroundBoard } from './aroundBoard'
import { useMainLayout } from './layout/useMainLayout'
import { useWorkspaceResize } from './layout/useWorkspaceResize'
import { useViewportSize } from './useViewportSize'

export type ScreenLayout = ReturnType<typeof useScreenLayout>

/** Where everything on the screen has its place, by the window and the user's choices. Not to be taken apart. */
export function useScreenLayout(
  boardVisible: Readonly<Ref<VisibleBoard | null>>,
  around: Readonly<Ref<AroundBoard | null>>,
) {
  const { uiSettings } = useSettingsStore()
  const { windowWidth, windowHeight } = useViewportSize()
  const clientConfig = useClientConfigStore()
  const notice = computed(() => (uiSettings.displayMode === 'float' ? null : clientConfig.notice))
  const layout = useMainLayout(() => ({
    windowWidth: windowWidth.value,
    windowHeight: windowHeight.value,
    displayMode: uiSettings.displayMode,
    showEdit: Boolean(around.value?.showEdit),
    readonlyBar: Boolean(around.value?.isReadonly) && uiSettings.displayMode !== 'float',
    readingBar: Boolean(around.value?.isReading) && uiSettings.displayMode !== 'float',
    noticeBar: notice.value !== null,
    movePanelExtraRaw: uiSettings.movePanelExtraHeight,
    desktopBoardRatio: uiSettings.desktopBoardRatio,
    desktopBoardRatioCustom: uiSettings.desktopBoardRatioCustom,
    desktopLeftRatio: uiSettings.desktopLeftRatio,
    workspacePlacement: uiSettings.workspacePlacement,
    bottomSheetVisible: Boolean(around.value?.isSheetOpen),
    editBoardHeightRate: EDIT_BOARD_ASPECT,
    evalBar: uiSettings.showEvalBar,
    boardVisible: boardVisible.value,
  }))
  const resize = useWorkspaceResize({ layout, windowWidth })
  return proxyRefs({ ...layout, ...resize, windowWidth, windowHeight, notice })
}
