import { computed, proxyRefs, type Ref } from 'vue'
import { useRoute } from 'vue-router'
import { EDIT_BOARD_ASPECT } from '@/board/boardSize'
import type { VisibleBoard } from '@/board/useBoardLook'
import { useClientConfigStore } from '@/stores/clientConfig'
import { useSettingsStore } from '@/stores/settings'
import type { AroundBoard } from './aroundBoard'
import { boardTarget } from './game/boardAddress'
import { useMainLayout } from './layout/useMainLayout'
import { useWorkspaceResize } from './layout/useWorkspaceResize'
import { useViewportSize } from './useViewportSize'

export type ScreenLayout = ReturnType<typeof useScreenLayout>

/** Where everything on the screen has its place, by the window and the user's choices. Not to be taken apart. */
export function useScreenLayout(
  boardVisible: Readonly<Ref<VisibleBoard | null>>,
  around: Readonly<Ref<AroundBoard | null>>,
  /** The visit begins with a game that still has to be loaded. */
  beginsLoading: boolean,
) {
  const { uiSettings } = useSettingsStore()
  const route = useRoute()
  const { windowWidth, windowHeight } = useViewportSize()
  const clientConfig = useClientConfigStore()
  const notice = computed(() => (uiSettings.displayMode === 'float' ? null : clientConfig.notice))

  /** The bar of a game that is on its way has its room already: the board stays where it is when the game comes. */
  const bars = computed(() => {
    if (uiSettings.displayMode === 'float') return { readonlyBar: false, readingBar: false }
    const { isReadonly = false, isReading = false, isLoading = beginsLoading } = around.value ?? {}
    const awaited = isLoading && !isReadonly && !isReading ? boardTarget(route) : null
    return {
      readonlyBar: isReadonly || awaited?.kind === 'shared',
      readingBar: isReading || (awaited?.kind === 'record' && awaited.spec.spec !== null),
    }
  })
  const layout = useMainLayout(() => ({
    windowWidth: windowWidth.value,
    windowHeight: windowHeight.value,
    displayMode: uiSettings.displayMode,
    showEdit: Boolean(around.value?.showEdit),
    ...bars.value,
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
