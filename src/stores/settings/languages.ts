import { type Language, languageFor, textLanguage } from '@/core/languages'
import { readStoredSettings } from '@/services/storedSettings'

/** Each language under its own name, in the order of the language list. */
export const LANGUAGE_LIST = {
  'zh-CN': { name: '简体中文' },
  'zh-TW': { name: '繁體中文' },
  'vi-VN': { name: 'Tiếng Việt' },
  'en-US': { name: 'English' },
} as const satisfies Record<Language, { name: string }>

/** The one in which the application will come up, for whoever can't wait for the settings. */
export function firstLanguage(): Language {
  const { language } = readStoredSettings('ui_settings')
  return typeof language === 'string' ? textLanguage(language) : detectBrowserLanguage()
}

export function detectBrowserLanguage(): Language {
  return languageFor(typeof navigator === 'undefined' ? '' : (navigator.language ?? ''))
}
