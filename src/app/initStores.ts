/*
 * Loads the settings, prepares the engine store on top of them, and starts the skins. Slow work is
 * left running, so the caller doesn't wait for it.
 */
import { watch } from 'vue'
import { useLocalSkinsStore } from '@/board/skins/localSkins'
import { useEngineStore } from '@/engine/engineStore'
import { i18n } from '@/locales'
import { useSettingsStore } from '@/stores/settings'

let initialised = false

/** Brings the stores to their first state, once a page. */
export function initStores(): void {
  if (initialised) return
  // Set before the work begins, so a second call returns at once even if the first one threw.
  initialised = true
  const settings = useSettingsStore()
  const migrated = settings.load()
  const engine = useEngineStore()
  engine.clampPersistedHash()
  if (migrated) settings.save()
  settings.ensureLanguage()
  engine.checkStartupSentinel()
  // The server names its skins in the user's language.
  watch(i18n.global.locale, refreshSkins, { immediate: true })
  void useLocalSkinsStore().start()
}

function refreshSkins(): void {
  // Board and piece are refreshed side by side, and each saves for itself if its refresh answers
  // with a change.
  for (const type of ['board', 'piece'] as const) void refreshSkin(type)
}

async function refreshSkin(type: 'board' | 'piece'): Promise<void> {
  const settings = useSettingsStore()
  if (await settings.refreshCurrentSkinInfo(type)) settings.save()
}
