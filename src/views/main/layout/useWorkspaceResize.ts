/*
 * Turns divider drags into shares in the shared UI settings. The handlers write at every step and
 * call `markChanged` only at the release. Board drags need the current layout for their
 * conversion, the other values are stored as they come.
 */
import { computed, type Ref } from 'vue'
import { useSettingsStore } from '@/stores/settings'
import { defaultUiSettings } from '@/stores/settings/defaults'
import { DISPLAY_SHARE } from './layoutRoom'
import type { MainLayoutRefs } from './useMainLayout'
import { type DividerChange, solveCenterDivider } from './workspaceLayout'

/**
 * Custom check and reset both walk this list, so a setting that a divider writes must stand here
 * too.
 */
const DIVIDER_SETTINGS = [
  'desktopBoardRatio',
  'desktopBoardRatioCustom',
  'desktopPanelSplit',
  'desktopLeftRatio',
  'desktopLeftPanelSplit',
] as const

export interface WorkspaceResizeOptions {
  layout: Pick<MainLayoutRefs, 'centerBoundary' | 'desktopDividerSpan' | 'desktopDividerValue'>
  windowWidth: Readonly<Ref<number>>
}

/** What the dividers of a wide window move. The screen follows at once, the release keeps the place. */
export function useWorkspaceResize({ layout, windowWidth }: WorkspaceResizeOptions) {
  const settings = useSettingsStore()
  const { uiSettings } = settings

  function onDesktopBoardResize({ value, done }: DividerChange): void {
    // Who only touches the divider keeps a board that grows with the window.
    if (value !== layout.desktopDividerValue.value) resizeBoard(value)
    // Outside the check above, as a release may repeat the value that the drag has already set.
    if (done) settings.markChanged()
  }

  function resizeBoard(value: number): void {
    const boundary = layout.centerBoundary.value
    if (boundary) {
      // With display 1000, left column 200, divider 10 and height limit 400, a value of 0.7 asks
      // for a board of 490. It stops at 400 and the left column widens to 290 if its limits allow,
      // so both ratios change.
      const { boardRatio, leftRatio } = solveCenterDivider(boundary, value)
      uiSettings.desktopBoardRatio = boardRatio
      uiSettings.desktopLeftRatio = leftRatio
    } else {
      // The value is a share of the span, the setting one of `DISPLAY_SHARE` of the window, hence
      // the way through pixels.
      const width = value * layout.desktopDividerSpan.value
      uiSettings.desktopBoardRatio = width / (DISPLAY_SHARE * windowWidth.value)
    }
    // Without this flag `workspaceRoom` passes on 0 instead of the stored ratio.
    uiSettings.desktopBoardRatioCustom = true
  }

  /** A handler for a divider whose value is kept as it is. */
  const keeping =
    (key: 'desktopPanelSplit' | 'desktopLeftRatio' | 'desktopLeftPanelSplit') =>
    ({ value, done }: DividerChange): void => {
      uiSettings[key] = value
      if (done) settings.markChanged()
    }

  const isDesktopLayoutCustom = computed(() => {
    const defaults = defaultUiSettings()
    return DIVIDER_SETTINGS.some((key) => uiSettings[key] !== defaults[key])
  })

  function resetDesktopLayout(): void {
    const defaults = defaultUiSettings()
    for (const key of DIVIDER_SETTINGS) Object.assign(uiSettings, { [key]: defaults[key] })
    settings.markChanged()
  }

  return {
    onDesktopBoardResize,
    onDesktopPanelResize: keeping('desktopPanelSplit'),
    onDesktopLeftResize: keeping('desktopLeftRatio'),
    onDesktopLeftPanelResize: keeping('desktopLeftPanelSplit'),
    isDesktopLayoutCustom,
    resetDesktopLayout,
  }
}
