import { type Ref, ref, watch } from 'vue'
import { useRoute } from 'vue-router'
import { readCompatibilityIssue } from '@/engine/compatibilityGuard'
import { usePwaInstallStore } from '@/stores/pwaInstall'
import { useSettingsStore } from '@/stores/settings'
import { describeEnd } from '../engine/describeEnd'
import { boardTarget } from '../game/boardAddress'
import type { AnalysisGame } from '../useAnalysisGame'
import { useGreeting } from './useGreeting'

const MAX_MENU_HINTS = 2

export type Welcome = ReturnType<typeof useWelcome>

/** What introduces the screen to the user: by itself, seldom, and whenever the menu is asked for it. */
export function useWelcome(analysis: AnalysisGame, viewInactive: Readonly<Ref<boolean>>) {
  const route = useRoute()
  const settings = useSettingsStore()
  const { uiSettings } = settings
  const install = usePwaInstallStore()
  const { state, record, reading, importing, openedFromFile } = analysis
  const showFirstRunGuide = ref(false)
  const showToolbarTour = ref(false)
  const menuHintVisible = ref(false)
  const showInstallHint = ref(false)

  const isInFront = () =>
    !viewInactive.value && !analysis.editor.showEdit.value && uiSettings.displayMode !== 'float'

  /** Nobody came here to see a certain game. */
  const isPlainBoard = () =>
    boardTarget(route).kind === 'nothing' &&
    !openedFromFile.value &&
    !record.currentRecordId.value &&
    !record.readonlyRecord.value &&
    !reading.readingActive.value
  const beganPlain = isPlainBoard()
  const hasEnded = state.ofTree(() => describeEnd(state.game) !== null)

  useGreeting({
    id: 'firstRunGuide',
    isShown: showFirstRunGuide,
    // It begins with the engine's scores. Some browsers can't run it, and a game that is over has none.
    isDue: () =>
      !uiSettings.tourSeen &&
      beganPlain &&
      isPlainBoard() &&
      !hasEnded.value &&
      readCompatibilityIssue() === null,
    hasPlace: () =>
      isInFront() &&
      uiSettings.displayMode === 'analyze' &&
      !importing.showImportManualDialog.value,
  })
  useGreeting({
    id: 'menuHint',
    isShown: menuHintVisible,
    isDue: () =>
      uiSettings.tourSeen &&
      !uiSettings.drawerUsed &&
      uiSettings.menuHintShows < MAX_MENU_HINTS &&
      !openedFromFile.value,
    hasPlace: isInFront,
  })
  useGreeting({
    id: 'pwaInstall',
    isShown: showInstallHint,
    // Somebody who is here for the first time doesn't know yet what he would install.
    isDue: () => uiSettings.tourSeen && install.shouldSuggestInstall(),
    hasPlace: () => isInFront() && install.offer === 'prompt',
  })

  // Whoever breaks them off finds both in the menu.
  watch(
    () => showFirstRunGuide.value || showToolbarTour.value,
    (isShown) => {
      if (isShown && !uiSettings.tourSeen) note({ tourSeen: true })
    },
  )
  watch(menuHintVisible, (isShown) => {
    if (isShown) note({ menuHintShows: uiSettings.menuHintShows + 1 })
  })
  watch(showInstallHint, (isShown) => {
    if (isShown) install.markHintShown()
  })

  function note(seen: Partial<typeof uiSettings>): void {
    Object.assign(uiSettings, seen)
    settings.save()
  }

  /** It is about the panels, which only this way of using the screen has. */
  function startFirstRunGuide(): void {
    if (uiSettings.displayMode !== 'analyze') {
      uiSettings.displayMode = 'analyze'
      settings.markChanged()
    }
    showFirstRunGuide.value = true
  }

  function noteMenuOpened(): void {
    menuHintVisible.value = false
    if (!uiSettings.drawerUsed) note({ drawerUsed: true })
  }

  return {
    showFirstRunGuide,
    showToolbarTour,
    menuHintVisible,
    showInstallHint,
    startFirstRunGuide,
    noteMenuOpened,
  }
}
