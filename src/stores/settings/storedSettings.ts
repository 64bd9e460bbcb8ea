import { readNumber } from '@/core/numbers'
import { type JsonObject, isJsonObject } from '@/core/records/jsonValue'
import { normalizeTextScale } from '@/services/textScale'
import {
  type AnalyzeScope,
  type BoardCrop,
  DEFAULT_BOARD_RATIO,
  type EngineSettings,
  type ThinkingSettings,
  type UiSettings,
} from './defaults'
import { isDisplayMode, normalizeHaloSpeed } from './displayPresets'

export const SETTINGS_KEY = 'pikafish_settings'

/** The old switch between playing and analysing, from before there were display modes. */
export const LEGACY_PURE_MODE_KEY = 'pureMode'
const MAX_CROP_KEY_LENGTH = 200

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

/** Lays what was stored over the defaults, migrates older forms and repairs what no screen could show. */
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
  if (!isJsonObject(stored)) return defaults
  return {
    ...withDefaults(stored, defaults),
    chessdb: withDefaults(stored.chessdb, defaults.chessdb),
    book: withDefaults(stored.book, defaults.book),
  }
}

/** A value of another type than the default's is nobody's choice, and could stop the start of the page. */
function withDefaults<Group extends object>(stored: unknown, defaults: Group): Group {
  if (!isJsonObject(stored)) return defaults
  const known = Object.entries(defaults).map(([key, fallback]) => [
    key,
    inTypeOf(fallback, stored[key]),
  ])
  return { ...defaults, ...stored, ...Object.fromEntries(known) }
}

/** A default of null stands for a text or a number that nobody has chosen yet. */
function inTypeOf(fallback: unknown, value: unknown): unknown {
  if (typeof fallback === 'number') {
    const number = readNumber(value)
    return Number.isFinite(number) ? number : fallback
  }
  const isUsable =
    fallback === null
      ? typeof value === 'string' || typeof value === 'number'
      : typeof value === typeof fallback && value !== null
  return isUsable ? value : fallback
}

function readUiSettings(
  stored: unknown,
  defaults: UiSettings,
  hintsEnabled: boolean,
): { settings: UiSettings; changed: boolean } {
  if (!isJsonObject(stored)) {
    return {
      settings: repairUiSettings({ ...defaults, ...engineAutoFlags(null) }, defaults),
      changed: false,
    }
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
  return {
    settings: repairUiSettings(
      {
        ...withDefaults(kept, defaults),
        // Either "auto" or a number.
        textScale: normalizeTextScale(kept.textScale),
        ...migrations,
        ...flags,
      },
      defaults,
    ),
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

function repairUiSettings(ui: UiSettings, defaults: UiSettings): UiSettings {
  const placed = ui.workspacePlacementCustom && ui.workspacePlacement === 'left'
  const leftRatio = readNumber(ui.desktopLeftRatio)
  const leftSplit = readNumber(ui.desktopLeftPanelSplit)
  return {
    ...ui,
    language: typeof ui.language === 'string' ? ui.language : null,
    displayMode: isDisplayMode(ui.displayMode) ? ui.displayMode : 'analyze',
    workspacePlacement: placed ? 'left' : 'center',
    lastMoveMarker: ui.lastMoveMarker === 'skin' ? 'skin' : 'halo',
    selectionStyle: ui.selectionStyle === 'box' ? 'box' : 'lift',
    // Without a size the board would stand without pieces.
    pieceScaleRate: readNumber(ui.pieceScaleRate) > 0 ? ui.pieceScaleRate : defaults.pieceScaleRate,
    haloSpeed: normalizeHaloSpeed(ui.haloSpeed),
    boardCrop: sanitizeBoardCrop(ui.boardCrop),
    boardSkin: isJsonObject(ui.boardSkin) ? ui.boardSkin : defaults.boardSkin,
    pieceSkin: isJsonObject(ui.pieceSkin) ? ui.pieceSkin : defaults.pieceSkin,
    desktopBoardRatioCustom: ui.desktopBoardRatioCustom === true,
    desktopLeftRatio: Number.isFinite(leftRatio) && leftRatio > 0 ? leftRatio : 0,
    desktopLeftPanelSplit: leftSplit >= 0.25 && leftSplit <= 0.75 ? leftSplit : 0,
  }
}

export function sanitizeBoardCrop(value: unknown): BoardCrop {
  if (!isJsonObject(value)) return {}
  const crop: BoardCrop = {}
  for (const [key, mode] of Object.entries(value)) {
    if (key && key.length <= MAX_CROP_KEY_LENGTH && mode === 'original') crop[key] = mode
  }
  return crop
}
