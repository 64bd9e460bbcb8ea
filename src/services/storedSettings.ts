import { type JsonObject, isJsonObject } from '@/core/records/jsonValue'
import { readStoredJson } from './keyValueStorage'

export const SETTINGS_KEY = 'pikafish_settings'

/**
 * One group of the settings as it was stored, for whatever runs without their store: that would bring half the
 * application along.
 */
export function readStoredSettings(
  group: 'engine_settings' | 'thinking_settings' | 'ui_settings',
): JsonObject {
  const stored = readStoredJson(SETTINGS_KEY)
  const settings = isJsonObject(stored) ? stored[group] : undefined
  return isJsonObject(settings) ? settings : {}
}
