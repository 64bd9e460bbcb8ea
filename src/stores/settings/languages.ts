export const SUPPORTED_LANGUAGES = ['zh-CN', 'zh-TW', 'en-US', 'vi-VN'] as const
export type Language = (typeof SUPPORTED_LANGUAGES)[number]

/** Each language under its own name, in the order of the language list. */
export const LANGUAGE_LIST = {
  'zh-CN': { name: '简体中文' },
  'zh-TW': { name: '繁體中文' },
  'vi-VN': { name: 'Tiếng Việt' },
  'en-US': { name: 'English' },
} as const satisfies Record<Language, { name: string }>

const TRADITIONAL_SUBTAGS = ['TW', 'HK', 'MO', 'Hant']
/** Readers of these languages follow English more easily than Chinese. */
const ENGLISH_READERS = ['en', 'fr', 'de', 'it']

export function isSupportedLanguage(code: unknown): code is Language {
  return SUPPORTED_LANGUAGES.some((language) => language === code)
}

export function detectBrowserLanguage(
  text = typeof navigator === 'undefined' ? '' : (navigator.language ?? ''),
): Language {
  if (isSupportedLanguage(text)) return text

  const [primary = '', ...subtags] = text.split('-')
  if (primary === 'zh') {
    return subtags.some((tag) => TRADITIONAL_SUBTAGS.includes(tag)) ? 'zh-TW' : 'zh-CN'
  }
  if (primary === 'vi') return 'vi-VN'
  return ENGLISH_READERS.includes(primary) ? 'en-US' : 'zh-CN'
}
