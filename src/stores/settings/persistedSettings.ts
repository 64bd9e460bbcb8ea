import { readNumber } from '@/core/numbers'
import { type JsonObject, isJsonObject } from '@/core/records/jsonValue'
import {
  type AnalyzeScope,
  BOOK_SETTINGS,
  CLOUD_SETTINGS,
  DEFAULT_BOARD_RATIO,
  type EngineSettings,
  THINKING_SETTINGS,
  type ThinkingSettings,
  UI_SETTINGS,
  type UiSettings,
} from './defaults'
import { readValues } from './settingKinds'

/** The old switch between playing and analysing, from before there were display modes. */
export const LEGACY_PURE_MODE_KEY = 'pureMode'

/** The stored form. Pages beside the application read it too: the login page, the entry guard, the engine page. */
export interface PersistedSettings {
  engine_settings: EngineSettings
  thinking_settings: ThinkingSettings
  ui_settings: UiSettings
  auto_analyze_scope: AnalyzeScope
}

export interface LoadedSettings {
  settings: PersistedSettings
  /** Engine options that were stored but can't be used. */
  droppedEngineKeys: string[]
  /** The stored form was migrated and should be written back. */
  changed: boolean
}

/** Lays what was stored over the defaults and brings older forms up to date. */
export function readPersistedSettings(
  stored: unknown,
  defaults: PersistedSettings,
): LoadedSettings {
  const sections = isJsonObject(stored) ? stored : {}
  const engine = readEngineSettings(sections.engine_settings, defaults.engine_settings)
  const thinking = readThinkingSettings(sections.thinking_settings, defaults.thinking_settings)
  const ui = readUiSettings(sections.ui_settings, defaults.ui_settings, thinking.enable_hint)

  return {
    settings: {
      engine_settings: engine.settings,
      thinking_settings: thinking,
      ui_settings: ui.settings,
      auto_analyze_scope: sections.auto_analyze_scope === 'all' ? 'all' : 'mainline',
    },
    droppedEngineKeys: engine.dropped,
    changed: engine.dropped.length > 0 || ui.changed,
  }
}

function readEngineSettings(
  stored: unknown,
  defaults: EngineSettings,
): { settings: EngineSettings; dropped: string[] } {
  const known = new Map<string, unknown>(Object.entries(defaults))
  const usable: JsonObject = {}
  const dropped: string[] = []
  for (const [key, value] of Object.entries(isJsonObject(stored) ? stored : {})) {
    const usableValue = coerceEngineSetting(value, known.get(key))
    if (usableValue === undefined) dropped.push(key)
    else usable[key] = usableValue
  }
  return { settings: { ...defaults, ...usable }, dropped }
}

/** The stored value in the type of the default; undefined when it can't be read that way. */
export function coerceEngineSetting(value: unknown, fallback: unknown): unknown {
  if (value === null || value === undefined) return undefined
  if (typeof fallback === 'number') {
    const number = Number.parseInt(String(value), 10)
    return Number.isFinite(number) ? number : undefined
  }
  return typeof value === typeof fallback ? value : undefined
}

function readThinkingSettings(stored: unknown, defaults: ThinkingSettings): ThinkingSettings {
  const { chessdb, book } = isJsonObject(stored) ? stored : {}
  const cloud = readValues(CLOUD_SETTINGS, chessdb, defaults.chessdb)
  return {
    ...readValues(THINKING_SETTINGS, stored, defaults),
    // Without the lookup, the engine would wait in vain for moves of the database.
    chessdb: { ...cloud, auto_move: cloud.auto_move && cloud.query },
    book: readValues(BOOK_SETTINGS, book, defaults.book),
  }
}

function readUiSettings(
  stored: unknown,
  defaults: UiSettings,
  hintsEnabled: boolean,
): { settings: UiSettings; changed: boolean } {
  if (!isJsonObject(stored)) {
    return { settings: { ...defaults, ...engineAutoFlags(null) }, changed: false }
  }
  const { [LEGACY_PURE_MODE_KEY]: pureMode, analysisSpeed, ...kept } = stored
  const migrations: Partial<UiSettings> = {}
  if (!('desktopBoardRatioCustom' in kept)) {
    const ratio = readNumber(kept.desktopBoardRatio)
    migrations.desktopBoardRatioCustom = Number.isFinite(ratio) && ratio !== DEFAULT_BOARD_RATIO
  }
  if (!('workspacePlacementCustom' in kept)) {
    migrations.workspacePlacementCustom = kept.workspacePlacement === 'center'
  }
  if (pureMode !== undefined) {
    const withoutAnalysis = hintsEnabled ? 'float' : 'play'
    migrations.displayMode = pureMode ? withoutAnalysis : 'analyze'
  }
  const flags = engineAutoFlags(kept)
  const settings = { ...readValues(UI_SETTINGS, kept, defaults), ...migrations, ...flags }
  // Only a place that the user has chosen is kept.
  if (!settings.workspacePlacementCustom) settings.workspacePlacement = 'center'
  return {
    settings,
    changed:
      Object.keys(migrations).length > 0 ||
      analysisSpeed !== undefined ||
      flags.hashAuto !== kept.hashAuto,
  }
}

/**
 * Whether "Hash" follows "Threads", and whether the next engine start chooses the thread count. Only somebody who
 * has never stored settings gets a thread count chosen: others keep what they have.
 */
export function engineAutoFlags(
  storedUi: JsonObject | null,
): Pick<UiSettings, 'hashAuto' | 'threadsInit'> {
  if (!storedUi) return { hashAuto: true, threadsInit: true }

  const { hashAuto, threadsInit } = storedUi
  if (typeof hashAuto !== 'boolean' && hashAuto !== null) {
    return { hashAuto: true, threadsInit: false }
  }
  return { hashAuto, threadsInit: threadsInit === true }
}
