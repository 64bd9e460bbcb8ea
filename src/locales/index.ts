import { Locale } from 'vant'
import enUS from 'vant/es/locale/lang/en-US'
import viVN from 'vant/es/locale/lang/vi-VN'
import zhCN from 'vant/es/locale/lang/zh-CN'
import zhTW from 'vant/es/locale/lang/zh-TW'
import { createI18n } from 'vue-i18n'
import { isSupportedLanguage } from '@/core/languages'
import { catalogue } from './catalogue'
import type { MessageTexts } from './rows'

const DEFAULT_LOCALE = 'zh-CN'

const controlTexts = {
  'zh-CN': zhCN,
  'zh-TW': zhTW,
  'en-US': enUS,
  // Vant says "Hủy bỏ", but all our buttons say "Hủy".
  'vi-VN': { ...viVN, cancel: 'Hủy' },
}

// Any text can be looked up: for a stored language that we don't have, the default one is shown.
const messages: Record<string, MessageTexts> = catalogue

export const i18n = createI18n({
  legacy: false,
  locale: DEFAULT_LOCALE,
  fallbackLocale: DEFAULT_LOCALE,
  messages,
})

export function translate(key: string, named: Record<string, unknown> = {}): string {
  return i18n.global.t(key, named)
}

/** Changes the language of our texts, of Vant's controls and of the document. */
export function applyLocale(code: string): void {
  i18n.global.locale.value = code
  const controls = isSupportedLanguage(code) ? code : DEFAULT_LOCALE
  Locale.use(controls, controlTexts[controls])
  if (typeof document !== 'undefined') document.documentElement.lang = controls
}
