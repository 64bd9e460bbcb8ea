/*
 * Two watchers pass changes of settings and of language on to the game, the engine and the
 * analysis on the screen. Both can end in renewThinking, which empties the shown thinking before
 * it has the loop analyze anew. The engine's own revision is remembered between runs, so that the
 * two kinds of settings can be told apart.
 */
import { watch } from 'vue'
import { useEngineStore } from '@/engine/engineStore'
import { i18n } from '@/locales'
import { useSettingsStore } from '@/stores/settings'
import type { EngineLoop } from './engine/useEngineLoop'
import type { LiveInfo } from './engine/useLiveInfo'
import type { GameState } from './game/useGameState'

export interface SettingsBridgeOptions {
  state: GameState
  live: Pick<LiveInfo, 'clearThinking'>
  loop: Pick<EngineLoop, 'refreshAnalyze'>
  queryChessDb: () => void
}

/** Has the screen follow the settings, wherever they were changed. */
export function useSettingsBridge({ state, live, loop, queryChessDb }: SettingsBridgeOptions) {
  const settings = useSettingsStore()
  const engine = useEngineStore()
  let engineRevision = settings.engineRevision

  watch(
    () => settings.revision,
    () => {
      if (settings.thinkingSettings.chessdb.query) queryChessDb()
      // A change that leaves engineRevision alone ends here, and the thinking on the screen stays.
      if (engineRevision === settings.engineRevision) return
      engineRevision = settings.engineRevision
      engine.applySettingsChange()
      renewThinking()
    },
  )

  watch(i18n.global.locale, (language) => {
    state.game.language = language
    state.onMoveTreeChange()
    // Its lines name their moves in the language before.
    renewThinking()
  })

  function renewThinking(): void {
    live.clearThinking()
    loop.refreshAnalyze(true)
  }
}
