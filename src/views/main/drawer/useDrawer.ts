/*
 * Joins the stores and the analysis screen into what the drawer shows and what a tap on it does.
 * The shown values follow their sources by themselves, while a chosen item is looked up in one
 * table of actions. Opening and closing is left to the owner of the returned flag.
 */
import { computed, ref } from 'vue'
import { translate } from '@/locales'
import { usePwaInstallStore } from '@/stores/pwaInstall'
import { useSettingsStore } from '@/stores/settings'
import { useStartupPromptsStore } from '@/stores/startupPrompts'
import { confirmed } from '@/ui/popups/confirmed'
import type { AnalysisGame } from '../useAnalysisGame'
import type { DrawerItem } from './drawerItem'

/** These open elsewhere over the screen. */
type OpenedElsewhere = 'displayMode' | 'share' | 'firstGuide' | 'tour' | 'feedback'

export interface DrawerOptions {
  analysis: AnalysisGame
  open: Record<OpenedElsewhere, () => void>
}

/** The menu of the analysis screen: what it offers for the game on the board, and what its rows do. */
export function useDrawer({ analysis, open }: DrawerOptions) {
  const { uiSettings } = useSettingsStore()
  const install = usePwaInstallStore()
  const startupPrompts = useStartupPromptsStore()
  const { reading, importing, gameAnalysis, state } = analysis
  const showAppDrawer = ref(false)

  // Empty strings stand for nothing to offer. The FEN is written only while the drawer is open.
  const drawerProps = computed(() => ({
    readingSource: reading.readingReturnLocation.value ? reading.recordsMenuText.value : '',
    gameAnalysis: gameAnalysis.isAvailable.value && uiSettings.displayMode === 'analyze',
    localBook: importing.cblSession.value !== null,
    marks: startupPrompts.badges,
    installOffer: install.offer !== '',
    fen: showAppDrawer.value ? state.game.getFen() : '',
  }))

  // The handlers passed in and those made here have no key in common, so the order of the spread
  // changes nothing.
  const actions: Partial<Record<DrawerItem, () => unknown>> = {
    ...open,
    readingSource: reading.goReadingSource,
    localBook: () => (importing.showCblDialog.value = true),
    gameAnalysis: gameAnalysis.wholeGame.onAutoAnalyzeChipClick,
    import: () => (importing.showImportManualDialog.value = true),
    install: installToHomeScreen,
  }

  async function installToHomeScreen(): Promise<void> {
    // Only this offer can bring up the browser's own prompt; with any other, the user gets written
    // instructions.
    if (install.offer === 'prompt') {
      await install.promptInstall()
      return
    }
    await confirmed({
      title: translate('gui.drawer.install'),
      message: translate('gui.drawer.installGuideIos'),
      confirmText: translate('gui.notice.ok'),
      notice: true,
    })
  }

  return { showAppDrawer, drawerProps, onDrawerSelect: (item: DrawerItem) => actions[item]?.() }
}
