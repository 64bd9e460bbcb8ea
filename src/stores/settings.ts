import { showToast } from 'vant'
import { defineStore } from 'pinia'
import { reactive, ref, watch } from 'vue'
import { cloneJson, isJsonObject } from '@/core/records/jsonValue'
import { applyLocale, i18n, translate } from '@/locales'
import { readStoredJson, watchOtherPages, writeStoredJson } from '@/services/keyValueStorage'
import {
  type SkinDescriptor,
  type SkinType,
  isLocalSkinBase,
  skinSettingKey,
  toSkinDescriptor,
} from '@/services/skinRecord'
import { skinsApi } from '@/services/skinsApi'
import { SETTINGS_KEY } from '@/services/storedSettings'
import {
  type AnalyzeScope,
  type EngineSettings,
  defaultBoardSkin,
  defaultEngineSettings,
  defaultPieceSkin,
  defaultThinkingSettings,
  defaultUiSettings,
} from './settings/defaults'
import { WINDOW_SETTINGS, isSameJson, joinChanges } from './settings/joinChanges'
import { detectBrowserLanguage } from './settings/languages'
import { type PersistedSettings, readPersistedSettings } from './settings/persistedSettings'

/** Every preference of the user. Screens change the three objects in place and then call `markChanged`. */
export const useSettingsStore = defineStore('settings', () => {
  const engineSettings = reactive(defaultEngineSettings())
  const thinkingSettings = reactive(defaultThinkingSettings())
  const uiSettings = reactive(defaultUiSettings())
  const autoAnalyzeScope = ref<AnalyzeScope>('mainline')
  const revision = ref(0)
  const engineRevision = ref(0)
  /** The user's own values, while an analysis has the engine on others. */
  let heldEngineSettings: Partial<EngineSettings> | null = null
  /** As this page has read or stored them last: whatever differs was changed here. */
  let known: PersistedSettings | null = null
  /** The user's own values as the engine was given them last. */
  let engineKnows = defaultEngineSettings()
  watchOtherPages(follow)
  // The texts of a language may come some time after it was chosen.
  watch(i18n.global.locale, nameDefaultSkins, { flush: 'sync' })

  function persisted(): PersistedSettings {
    return {
      engine_settings: { ...engineSettings, ...heldEngineSettings },
      thinking_settings: thinkingSettings,
      ui_settings: uiSettings,
      auto_analyze_scope: autoAnalyzeScope.value,
    }
  }

  /** Whoever changes engine settings for a while names the user's own, which go on being saved; null ends it. */
  function holdEngineSettings(own: Partial<EngineSettings> | null): void {
    heldEngineSettings = own
    if (!own) follow()
  }

  /**
   * Stores what was changed here and leaves what other pages have changed. On its own it is for what the application
   * notes by itself; after a choice of the user's, call `markChanged`.
   */
  function save(): void {
    const own = cloneJson(persisted())
    const stored = readStored(own)
    if (writeStoredJson(SETTINGS_KEY, stored ? joinChanges(known, own, stored) : own)) known = own
  }

  function readStored(own: PersistedSettings): PersistedSettings | null {
    const stored = readStoredJson(SETTINGS_KEY)
    return isJsonObject(stored) ? readPersistedSettings(stored, own).settings : null
  }

  /** Takes over what another page has changed, but for what somebody is changing here at the moment. */
  function follow(): void {
    const own = cloneJson(persisted())
    const stored = readStored(own)
    if (!stored || !known || heldEngineSettings) return
    const { ui_settings: ofWindow } = known
    for (const key of WINDOW_SETTINGS) Object.assign(stored.ui_settings, { [key]: ofWindow[key] })
    const { settings } = readPersistedSettings(joinChanges(known, own, stored), own)
    known = stored
    if (isSameJson(settings, own)) return
    adopt(settings)
    updateEngine()
    if (settings.ui_settings.language !== own.ui_settings.language) ensureLanguage()
    revision.value += 1
  }

  /** Answers whether the stored form was migrated, so that the caller should save. */
  function load(): boolean {
    const { settings, droppedEngineKeys, changed } = readPersistedSettings(
      readStoredJson(SETTINGS_KEY),
      persisted(),
    )
    if (droppedEngineKeys.length > 0) {
      console.warn(`[settings] 丢弃无效的持久化引擎设置键: ${droppedEngineKeys.join(', ')}`)
    }
    adopt(settings)
    known = cloneJson(persisted())
    noteEngineUpdated()
    return changed
  }

  /** Screens hold the groups of settings themselves, so these stay the objects that they are. */
  function adopt(settings: PersistedSettings): void {
    const { chessdb, book, ...thinking } = settings.thinking_settings
    assignChanged(engineSettings, settings.engine_settings)
    assignChanged(thinkingSettings, thinking)
    assignChanged(thinkingSettings.chessdb, chessdb)
    assignChanged(thinkingSettings.book, book)
    assignChanged(uiSettings, settings.ui_settings)
    autoAnalyzeScope.value = settings.auto_analyze_scope
  }

  /** Stores what the user changed and has the screens follow it, and the engine if its own settings changed. */
  function markChanged(): void {
    const { chessdb } = thinkingSettings
    if (chessdb.auto_move && !chessdb.query) {
      chessdb.auto_move = false
      showToast(translate('gui.autoMoveNeedsChessDb'))
    }
    save()
    updateEngine()
    revision.value += 1
  }

  function updateEngine(): void {
    if (isSameJson(persisted().engine_settings, engineKnows)) return
    engineRevision.value += 1
    noteEngineUpdated()
  }

  /** For an engine that has just got all settings by itself, as at its start. */
  function noteEngineUpdated(): void {
    engineKnows = cloneJson(persisted().engine_settings)
  }

  /** Answers whether the record of untrimmed boards changed; the caller then marks the change. */
  function setBoardCrop(skin: Pick<SkinDescriptor, 'name'> | null, mode: string): boolean {
    const key = boardCropKey(skin)
    if (!key) return false

    if (!isJsonObject(uiSettings.boardCrop)) uiSettings.boardCrop = {}
    const isOriginal = uiSettings.boardCrop[key] === 'original'
    if (isOriginal === (mode === 'original')) return false

    if (isOriginal) delete uiSettings.boardCrop[key]
    else uiSettings.boardCrop[key] = 'original'
    return true
  }

  function ensureLanguage(): void {
    if (uiSettings.language !== null) {
      applyLocale(uiSettings.language)
      nameDefaultSkins()
      return
    }
    setLanguage(detectBrowserLanguage())
    save()
  }

  function setLanguage(code: string): void {
    uiSettings.language = code
    applyLocale(code)
    nameDefaultSkins()
  }

  /** The built-in skins are called by their names in the user's language. */
  function nameDefaultSkins(): void {
    if (uiSettings.boardSkin.name === 'default') uiSettings.boardSkin.text = defaultBoardSkin().text
    if (uiSettings.pieceSkin.name === 'default') uiSettings.pieceSkin.text = defaultPieceSkin().text
  }

  /** Takes over what the server now says about the chosen skin; answers whether anything changed. */
  async function refreshCurrentSkinInfo(type: SkinType): Promise<boolean> {
    const key = skinSettingKey(type)
    const skin = uiSettings[key]
    if (!isServerSkin(skin)) return false

    const language = i18n.global.locale.value
    try {
      const { data: reply } = await skinsApi.detail({ type, name: skin.name })
      if (reply.code !== 0 || !reply.data) return false
      // The user may have chosen another skin or language meanwhile.
      if (uiSettings[key].name !== skin.name || i18n.global.locale.value !== language) return false

      const { name } = skin
      const fresh = toSkinDescriptor({ ...reply.data, name, text: reply.data.title })
      if (JSON.stringify(fresh) === JSON.stringify(uiSettings[key])) return false
      uiSettings[key] = fresh
      return true
    } catch (error) {
      console.warn('refresh skin info failed', type, error)
      return false
    }
  }

  return {
    engineSettings,
    thinkingSettings,
    uiSettings,
    autoAnalyzeScope,
    revision,
    engineRevision,
    holdEngineSettings,
    save,
    load,
    markChanged,
    noteEngineUpdated,
    setBoardCrop,
    ensureLanguage,
    setLanguage,
    refreshCurrentSkinInfo,
  }
})

/** A skin that is assigned anew has the boards load their pictures again, also when it is the same. */
function assignChanged<Settings extends object>(target: Settings, source: Partial<Settings>): void {
  const changed = Object.entries(source).filter(
    ([key, value]) => !isSameJson(value, Reflect.get(target, key)),
  )
  Object.assign(target, Object.fromEntries(changed))
}

export function boardCropKey(skin: Pick<SkinDescriptor, 'name'> | null): string {
  return skin?.name ? String(skin.name) : ''
}

function isServerSkin(skin: SkinDescriptor | null): skin is SkinDescriptor {
  return Boolean(
    skin?.name && skin.name !== 'default' && !skin.local && !isLocalSkinBase(skin.base),
  )
}
