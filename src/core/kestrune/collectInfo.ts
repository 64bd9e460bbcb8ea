import { kestruneInfoKeys, type KestruneInfo, type KestruneInfoKey } from './info'
import { stripTags } from './values'

/** Gathers the fields that a source has a value for, without markup. */
export function collectInfo(valueOf: (key: KestruneInfoKey) => string | undefined): KestruneInfo {
  const info: KestruneInfo = {}
  for (const key of kestruneInfoKeys) {
    const value = stripTags(valueOf(key) ?? '')
    if (value) info[key] = value
  }
  return info
}
