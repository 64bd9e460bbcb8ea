import { Locale } from 'vant'
import enUS from 'vant/es/locale/lang/en-US'
import viVN from 'vant/es/locale/lang/vi-VN'
import zhCN from 'vant/es/locale/lang/zh-CN'
import zhTW from 'vant/es/locale/lang/zh-TW'
import { markRaw } from 'vue'
import { createI18n } from 'vue-i18n'
import {
  DEFAULT_LANGUAGE,
  type Language,
  SUPPORTED_LANGUAGES,
  textLanguage,
} from '@/core/languages'
import { type LanguageTexts, fetchTexts } from './fetchTexts'
import { includedTexts } from './languageFiles'
import type { MessageTexts } from './rows'

const controlTexts = {
  'zh-CN': zhCN,
  'zh-TW': zhTW,
  'en-US': enUS,
  // Vant says "Hủy bỏ", but all our buttons say "Hủy".
  'vi-VN': { ...viVN, cancel: 'Hủy' },
}

// Any text can be looked up: for a stored language that we don't have, the default one is shown.
const messages: Record<string, MessageTexts> = includedTexts

export const i18n = createI18n({
  legacy: false,
  locale: DEFAULT_LANGUAGE,
  fallbackLocale: DEFAULT_LANGUAGE,
  messages,
})

export function translate(key: string, named: Record<string, unknown> = {}): string {
  return i18n.global.t(key, named)
}

const hasTexts = (language: Language) => language in i18n.global.messages.value

export function addTexts({ language, texts }: LanguageTexts): void {
  // As it is: nobody changes a text, and a proxy around each would take time.
  i18n.global.setLocaleMessage(language, markRaw(texts))
}

/** From then on a change of the language happens at once. */
export async function loadAllLanguages(): Promise<void> {
  for (const language of SUPPORTED_LANGUAGES) {
    if (!hasTexts(language)) addTexts(await fetchTexts(language))
  }
}

/** The code that was applied last. */
let wantedCode: string = DEFAULT_LANGUAGE

/** Changes the language of our texts, of Vant's controls and of the document. */
export function applyLocale(code: string): void {
  wantedCode = code
  const language = textLanguage(code)
  if (hasTexts(language)) showLocale(code, language)
  else void showOnceLoaded(code, language)
}

function showLocale(code: string, language: Language): void {
  i18n.global.locale.value = code
  Locale.use(language, controlTexts[language])
  if (typeof document !== 'undefined') document.documentElement.lang = language
}

async function showOnceLoaded(code: string, language: Language): Promise<void> {
  try {
    addTexts(await fetchTexts(language))
    if (code === wantedCode) showLocale(code, language)
  } catch (payload) {
    // As the bundler tells of a script that doesn't come.
    const failure = new Event('vite:preloadError', { cancelable: true })
    window.dispatchEvent(Object.assign(failure, { payload }))
  }
}
