import { isJsonObject } from '@/core/records/jsonValue'
import type { UiSettings } from './defaults'

/** How a window is used just now. Another one stays as it is until it is opened anew. */
export const WINDOW_SETTINGS = [
  'displayMode',
  'lowerPanel',
  'movePanelExtraHeight',
  'desktopBoardRatio',
  'desktopBoardRatioCustom',
  'desktopPanelSplit',
  'desktopLeftRatio',
  'desktopLeftPanelSplit',
] as const satisfies (keyof UiSettings)[]

/** Half of one skin and half of another would be none. */
const WHOLE_SETTINGS: readonly string[] = ['boardSkin', 'pieceSkin'] satisfies (keyof UiSettings)[]

/** Lays what `own` changed since `known` over what others have stored meanwhile. */
export function joinChanges(known: unknown, own: unknown, stored: unknown): unknown {
  if (!isJsonObject(known) || !isJsonObject(own) || !isJsonObject(stored)) {
    return newerOf(known, own, stored)
  }
  const keys = new Set([...Object.keys(own), ...Object.keys(stored)])
  const entries = Array.from(keys, (key) => {
    const join = WHOLE_SETTINGS.includes(key) ? newerOf : joinChanges
    return [key, join(known[key], own[key], stored[key])] as const
  })
  return Object.fromEntries(entries.filter(([, value]) => value !== undefined))
}

function newerOf(known: unknown, own: unknown, stored: unknown): unknown {
  return isSameJson(own, known) ? stored : own
}

export function isSameJson(one: unknown, other: unknown): boolean {
  return JSON.stringify(one) === JSON.stringify(other)
}
