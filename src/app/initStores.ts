import { useLocalSkinsStore } from '@/board/skins/localSkins'
import { useEngineStore } from '@/engine/engineStore'
import { useSettingsStore } from '@/stores/settings'

let initialised = false

/** Brings the stores to their first state, once a page. */
export function initStores(): void {
  if (initialised) return
  initialised = true
  const settings = useSettingsStore()
  const migrated = settings.load()
  const engine = useEngineStore()
  engine.clampPersistedHash()
  if (migrated) settings.save()
  settings.ensureLanguage()
  engine.checkStartupSentinel()
  for (const type of ['board', 'piece'] as const) void refreshSkin(type)
  void useLocalSkinsStore().start()
}

async function refreshSkin(type: 'board' | 'piece'): Promise<void> {
  const settings = useSettingsStore()
  if (await settings.refreshCurrentSkinInfo(type)) settings.save()
}
