import { type Language, languageFor } from '@/core/languages'

/** Each language under its own name, in the order of the language list. */
export const LANGUAGE_LIST = {
  'zh-CN': { name: '简体中文' },
  'zh-TW': { name: '繁體中文' },
  'vi-VN': { name: 'Tiếng Việt' },
  'en-US': { name: 'English' },
} as const satisfies Record<Language, { name: string }>

export function detectBrowserLanguage(): Language {
  return languageFor(typeof navigator === 'undefined' ? '' : (navigator.language ?? ''))
}
