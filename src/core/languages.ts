/** The languages that the application speaks, everywhere under these codes. */
export const SUPPORTED_LANGUAGES = ['zh-CN', 'zh-TW', 'en-US', 'vi-VN'] as const
export type Language = (typeof SUPPORTED_LANGUAGES)[number]

export const DEFAULT_LANGUAGE: Language = 'zh-CN'

const TRADITIONAL_SUBTAGS = ['TW', 'HK', 'MO', 'Hant']
/** Readers of these languages follow English more easily than Chinese. */
const ENGLISH_READERS = ['en', 'fr', 'de', 'it']

export function isSupportedLanguage(code: unknown): code is Language {
  return SUPPORTED_LANGUAGES.some((language) => language === code)
}

/** The language of the texts under a stored code, which may be one that nobody knows. */
export function textLanguage(code: string): Language {
  return isSupportedLanguage(code) ? code : DEFAULT_LANGUAGE
}

/** The language for somebody whose browser is set to this one. */
export function languageFor(browserLanguage: string): Language {
  if (isSupportedLanguage(browserLanguage)) return browserLanguage

  const [primary = '', ...subtags] = browserLanguage.split('-')
  if (primary === 'zh') {
    return subtags.some((tag) => TRADITIONAL_SUBTAGS.includes(tag)) ? 'zh-TW' : 'zh-CN'
  }
  if (primary === 'vi') return 'vi-VN'
  return ENGLISH_READERS.includes(primary) ? 'en-US' : 'zh-CN'
}
